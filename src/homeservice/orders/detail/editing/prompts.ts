/*
 * Tells the buyer that a change has to go through the customer service, and calls `goLineAdd` once
 * the buyer agrees.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { goLineAdd } from '../../../lineAccounts'
import { $confirm } from '@/shell/dialogs/dialogs'
import { t } from './texts'

// Items, time and payment can only be changed by the customer service.

const withoutServiceTime = 9

export async function editOrderAlert({ service_time_type_id }: { service_time_type_id: number }) {
  void $firebaseLogEvent('訂單詳情頁', 'button_更改_預約項目')
  // Type 9 leads to `OrderEdit.EditServiceDetailAlertText` and other types to
  // `OrderEdit.EditServiceTimeAndDetailAlertText`. These names are put together here, so searching
  // for one in full doesn't find its use.
  const key = service_time_type_id === withoutServiceTime ? 'EditServiceDetail' : 'EditServiceTimeAndDetail'
  const confirmText = t(`OrderEdit.${key}AlertText`)
  if (await $confirm({ confirmTitle: '', confirmText, confirmButton: t('OrderEdit.Contact') })) goLineAdd()
}

export async function editPaymentType() {
  const confirmText = t('OrderEdit.EditPaymentAlertText')
  if (await $confirm({ confirmText, confirmButton: t('OrderEdit.Contact') })) goLineAdd()
}
