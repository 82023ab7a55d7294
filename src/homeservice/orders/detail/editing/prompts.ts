import { $firebaseLogEvent } from '@/base/analytics'
import { goLineAdd } from '../../../lineAccounts'
import { $confirm } from '@/shell/dialogs/dialogs'
import { t } from './texts'

// Items, time and payment can only be changed by the customer service.

const withoutServiceTime = 9

export function editOrderAlert({ service_time_type_id }: { service_time_type_id: number }) {
  void $firebaseLogEvent('訂單詳情頁', 'button_更改_預約項目')
  const key = service_time_type_id === withoutServiceTime ? 'EditServiceDetail' : 'EditServiceTimeAndDetail'
  const confirmText = t(`OrderEdit.${key}AlertText`)
  void $confirm({ confirmTitle: '', confirmText, confirmButton: t('OrderEdit.Contact') }, () => goLineAdd())
}

export function editPaymentType() {
  const confirmText = t('OrderEdit.EditPaymentAlertText')
  void $confirm({ confirmText, confirmButton: t('OrderEdit.Contact') }, () => goLineAdd())
}
