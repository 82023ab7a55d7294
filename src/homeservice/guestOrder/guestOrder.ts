/*
 * Shows a success dialog to a guest whose order has just been created, and tells the caller
 * whether to go on to that order. The store's success record decides whether the dialog appears.
 * Either button has the store clear the guest order status before the promise resolves.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { useAppStore } from '@/backend/store/appStore'
import { usePlusPayStore } from '@/backend/store/plusPay'
import PictureDialog from '@/shell/dialogs/PictureDialog.vue'
import { showOverlay } from '@/shell/dialogs/showOverlay'
import { openPage } from '@/shell/router/views'
import { t } from './texts'

/** Congratulates a guest on this order. Resolves to false if they go to their member data instead. */
export async function guestPurchaseRedirectCheck(orderId: string) {
  const store = useAppStore()
  const { status, orderId: created, serviceId } = store.guestPurchase.orderSuccess
  // Both ids are compared as numbers, so '501' matches 501. An id that isn't numeric becomes NaN,
  // which equals nothing, and the dialog is skipped.
  if (!status || Number(created) !== Number(orderId) || usePlusPayStore().PlusPayOpen) return true

  // Starts as true, so a dialog that closes without a button still leads to the order.
  const answer = { seesOrder: true }
  function choose(button: string, seesOrder: boolean) {
    void $firebaseLogEvent('Alert_訂單建立完成_訪客', `button_${button}_${serviceId}`)
    store.clearGeustPurchaseOrderStatus()
    answer.seesOrder = seesOrder
  }
  await showOverlay(PictureDialog, {
    picture: 'static/img/order/order-success.png',
    title: t('ServiceOrderDetail.OrderSuccessTitle'),
    text: [t('ServiceOrderDetail.OrderSuccessContent')],
    actions: [
      { text: t('ServiceOrderDetail.OrderSuccessButtonText'), run: () => choose('查看訂單詳情', true) },
      { text: t('ServiceOrderDetail.OrderSuccessButtonText2'), run: () => choose('設定會員資料', false) },
    ],
  }).closed
  if (!answer.seesOrder) void openPage('profile')
  return answer.seesOrder
}
