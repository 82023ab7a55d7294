import { $confirm } from '@/shell/dialogs/dialogs'
import { goWebOrder } from '../orderLinks'
import { t } from '../texts'
import { useOrder } from '../useOrderDetail'

/** The app cancels an order as a whole; the web shop can cancel single parcels. */
export function useCancelling() {
  const { order, flags, openPopup } = useOrder()

  function goCancel() {
    if (!flags.value.isMultiplePackageOrder) return openPopup('cancelOrder')
    void $confirm(
      {
        confirmTitle: t('ServiceOrderDetail.CancelOrderMultiContactTitle'),
        confirmText: t('ServiceOrderDetail.CancelOrderMultiContactTips'),
      },
      () => openPopup('cancelOrder'),
      () => goWebOrder(order.value),
    )
  }

  return { goCancel }
}
