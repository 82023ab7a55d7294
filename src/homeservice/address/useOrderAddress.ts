import { $firebaseLogEvent } from '@/base/analytics'
import { joinTexts } from '@/base/data'
import { orderGetOrderDetailsInfo, orderUpdateOrderAddressByConsumer } from '@/backend/endpoints/orders'
import { dataOf } from '@/backend/http'
import type { OrderCheck } from '@/backend/records/orders'
import type { Service } from '@/backend/records/services'
import type { SavedAddress } from '@/backend/store/session'
import { writeOnce } from '@/backend/writeOnce'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { useAgreement } from '@/shell/page/useAgreement'
import { coversArea } from '../coverage/coverage'
import { findOrderAddress } from '../orders/detail/editing/orderAddress'
import { orderContact } from '../orders/detail/orderContact'
import { alertOutOfRegion } from './alertOutOfRegion'
import { t } from './texts'

interface EditedOrder {
  orderId: string
  introData: Pick<Service, 'CityAreaList'>
  matchStatus: number | null
  /** Where the service took place when the editor opened. */
  before: OrderCheck
  /** Reads from the host where it takes place now. */
  readNow: () => Promise<OrderCheck>
}

type Place = Pick<SavedAddress, 'Name' | 'Phone' | 'PostNumber' | 'City' | 'Area' | 'Address'>

/** One field: its parts only make sense together. */
const ofOrder = ({ name, phone, tel, post_id, city, area, address }: OrderCheck): { place: Place } => ({
  place: { Name: name, Phone: phone || tel, PostNumber: post_id, City: city, Area: area, Address: address },
})
const ofBook = ({ Name, Phone, PostNumber, City, Area, Address }: SavedAddress): { place: Place } => ({
  place: { Name, Phone, PostNumber, City, Area, Address },
})
const placeFacts = ({ place: { Name, Phone, City, Area, Address } }: { place: Place }) => [
  { label: t('AddressSelect.ServicePlace'), value: joinTexts([Name, Phone, City + Area + Address]) },
]

const areaOf = ({ city, area }: OrderCheck) => ({
  CityAreaList: [{ MainName: city, AreaList: [{ ParentName: area }] }],
})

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
    (orderId: string, { Name, Phone, City, Area, Address }: SavedAddress) =>
      orderUpdateOrderAddressByConsumer({ OrderId: orderId, Name, Phone, City, Area, Address }),
    async (orderId, address) => {
      const contact = orderContact(dataOf(await orderGetOrderDetailsInfo({ orderId })))
      return findOrderAddress([{ ...address, PostNumber: contact.post_id }], contact) ?? false
    },
  )

  const { withChanges } = useAgreement({ read: async () => ofOrder(await order().readNow()), facts: placeFacts })

  async function changeAddress(address: SavedAddress) {
    const { orderId, introData, matchStatus, before } = order()
    void $firebaseLogEvent('更改服務位置', 'button_確定')
    const restartsMatching = openMatchStatuses.includes(matchStatus ?? 0)
    if (restartsMatching && !(await $confirm(t('AddressSelect.ConfirmMatchResultReset')))) return undefined
    // Some services come to a few communities only, and list no areas.
    const isServed = [introData, areaOf(before)].some((areas) => coversArea(areas, address.City, address.Area))
    if (!isServed) return alertOutOfRegion
    const { place } = await withChanges(ofOrder(before), ofBook(address))
    await whileWaiting(save(orderId, { ...address, ...place }))
    return () => onChanged(restartsMatching)
  }

  return useAction(changeAddress, { errors: { default: () => $showToast(t('OrderEdit.EditFailed')) } }).run
}
