import { listOf } from '@/base/data'
import type { OrderDetail } from '@/backend/records/orders'
import type { OrderData } from '../../../parts/orderDraft'
import { orderContact } from '../orderContact'

/** The people of an old order, for the forms of a new one. */
export function repeatContacts(order: OrderDetail): Pick<OrderData, 'formerReceiver' | 'order_contacts'> {
  const { name, phone, tel, post_id, city, area, address } = orderContact(order)
  const receiver = { Name: name, Phone: phone || tel, PostNumber: post_id, City: city, Area: area, Address: address }
  return {
    formerReceiver: { Id: 0, IsDefault: 0, ...receiver },
    // Their address is one text, which the form takes apart once the city and district have been chosen.
    order_contacts: listOf(order.CustomerOrders.order_contacts).map((recipient) => ({
      name: recipient.name,
      phone: recipient.phone || recipient.tel,
      post_id: '',
      city: '',
      area: '',
      address: recipient.address,
    })),
  }
}
