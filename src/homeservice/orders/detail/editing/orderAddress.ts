import type { OrderCheck } from '@/backend/records/orders'
import type { SavedAddress } from '@/backend/store/session'

/** The entry of the address book that the order was placed with. */
export const findOrderAddress = (book: SavedAddress[], order: OrderCheck) =>
  book.find(
    ({ PostNumber, City, Area, Address, Name, Phone }) =>
      PostNumber + City + Area + Address === order.post_id + order.city + order.area + order.address &&
      (Phone === order.phone || Phone === order.tel) &&
      Name === order.name,
  )
