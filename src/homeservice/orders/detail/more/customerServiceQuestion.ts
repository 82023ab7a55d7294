import { storeText } from '@/base/storage'
import { showChoices } from '@/device/dialogs/dialogs'
import type { OrderDetail } from '@/backend/records/orders'
import { goLineAdd } from '../../../lineAccounts'
import { t } from './texts'

const key = 'customerServicePopup'

/** Asked once in a run of the app, after an order has ended, until the member never wants to see it again. */
export async function checkCustomerServicePopup({ process_order }: OrderDetail['CustomerOrders']) {
  if (process_order !== '已完成' && process_order !== '已取消') return
  if (localStorage.getItem(key) || sessionStorage.getItem(key)) return
  const contact = t('ServiceOrderDetail.CustomerServicePopupConfirm')
  const never = t('ServiceOrderDetail.CustomerServicePopupNeverShow')
  const choice = await showChoices({
    title: t('ServiceOrderDetail.CustomerServicePopupTitle'),
    message: t('ServiceOrderDetail.CustomerServicePopupText'),
    buttons: [never, t('ServiceOrderDetail.CustomerServicePopupCancel'), contact],
  })
  if (choice === null) return
  if (choice === never) storeText(key, 'true')
  else sessionStorage.setItem(key, 'true')
  if (choice === contact) goLineAdd()
}
