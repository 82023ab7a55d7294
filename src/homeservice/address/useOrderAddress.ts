import { $firebaseLogEvent } from '@/base/analytics'
import { orderGetOrderDetailsInfo, orderUpdateOrderAddressByConsumer } from '@/backend/endpoints/orders'
import { dataOf, requireSuccess } from '@/backend/http'
import type { Service } from '@/backend/records/services'
import type { SavedAddress } from '@/backend/store/session'
import { writeOnce } from '@/backend/writeOnce'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { coversArea } from '../coverage/coverage'
import { findOrderAddress } from '../orders/detail/editing/orderAddress'
import { orderContact } from '../orders/detail/orderContact'
import { alertOutOfRegion } from './alertOutOfRegion'
import { t } from './texts'

interface EditedOrder {
  orderId: string
  introData: Pick<Service, 'CityAreaList'>
  matchStatus: number | null
}

/** Searching, results offered, nobody found. */
const openMatchStatuses = [1, 2, 6]

/**
 * Returns the `submit` handler of `AddressSelect` for an existing order. `onChanged` is told whether the change has
 * restarted vendor matching; the server then needs about a second before the order can be read again.
 */
export function useOrderAddress(order: () => EditedOrder, onChanged: (restartsMatching: boolean) => unknown) {
  /** After a lost response, the matching must still restart if the address has changed. */
  const save = writeOnce(
    (orderId, address) => `address of order ${orderId} ${JSON.stringify(address)}`,
    async (orderId: string, { Name, Phone, City, Area, Address }: SavedAddress) =>
      requireSuccess(await orderUpdateOrderAddressByConsumer({ OrderId: orderId, Name, Phone, City, Area, Address })),
    async (orderId, address) => {
      const contact = orderContact(dataOf(await orderGetOrderDetailsInfo({ orderId })))
      return findOrderAddress([{ ...address, PostNumber: contact.post_id }], contact) ?? false
    },
  )

  async function changeAddress(address: SavedAddress) {
    const { orderId, introData, matchStatus } = order()
    void $firebaseLogEvent('更改服務位置', 'button_確定')
    const restartsMatching = openMatchStatuses.includes(matchStatus ?? 0)
    if (restartsMatching && !(await $confirm(t('AddressSelect.ConfirmMatchResultReset')))) return undefined
    if (!coversArea(introData, address.City, address.Area)) return alertOutOfRegion
    await whileWaiting(save(orderId, address))
    return () => onChanged(restartsMatching)
  }

  return useAction(changeAddress, { errors: { default: () => $showToast(t('OrderEdit.EditFailed')) } }).run
}
