/*
 * Starts a cancellation: the sheet opens at once for a simple order, while an order with several
 * packages asks first.
 */
import { showChoices } from '@/device/dialogs/dialogs'
import { t as shared } from '@/i18n/messages'
import { goWebOrder } from '../orderLinks'
import { t } from '../texts'
import { useOrder } from '../useOrderDetail'

/** The app cancels an order as a whole; the web shop can cancel single parcels. */
export function useCancelling() {
  const { order, flags, openPopup } = useOrder()

  async function goCancel() {
    if (!flags.value.isMultiplePackageOrder) return openPopup('cancelOrder')
    const [single, whole] = [shared('General.Cancel'), shared('General.Ok')]
    // The answer is compared with the button labels, so the two must differ. The button labelled
    // Cancel leads to the web order, and any other answer does nothing.
    const choice = await showChoices({
      title: t('ServiceOrderDetail.CancelOrderMultiContactTitle'),
      message: t('ServiceOrderDetail.CancelOrderMultiContactTips'),
      buttons: [single, whole],
    })
    if (choice === whole) openPopup('cancelOrder')
    if (choice === single) void goWebOrder(order.value)
  }

  return { goCancel }
}
