import { listOf } from '@/base/data'
import { formalName } from '@/base/formats'
import { regionsGetAreaList, regionsGetCityList } from '@/backend/endpoints/cities'
import type { OrderDetail } from '@/backend/records/orders'
import { useAppStore } from '@/backend/store/appStore'
import { officialPlace } from '../../../contact/contactRules'
import type { OrderData, Recipient } from '../../../parts/orderDraft'
import { orderContact } from '../orderContact'

/** An order keeps a recipient's city, district and street as one text. Without a known district, the user chooses it. */
async function withDistrict(recipient: Recipient): Promise<Recipient> {
  const beginsWith = (place: string) => formalName(recipient.address).startsWith(formalName(place))
  const city = (await regionsGetCityList()).find(({ region_name }) => beginsWith(region_name))
  if (!city) return recipient
  const areas = await regionsGetAreaList({ region_id: city.region_id })
  const area = areas.find(({ region_name }) => beginsWith(city.region_name + region_name))
  if (!area) return recipient
  const place = { city: city.region_name, area: area.region_name }
  return { ...recipient, post_id: area.region_post, ...officialPlace({ ...recipient, ...place }) }
}

/** The people of an old order, for the forms of a new one. */
export async function repeatContacts(
  order: OrderDetail,
): Promise<Pick<OrderData, 'formerReceiver' | 'order_contacts'>> {
  const { name, phone, tel, post_id, city, area, address } = orderContact(order)
  const buyer = useAppStore().personalInfo
  /** An order for somebody with a landline has it in `tel`, and the buyer's own number in `phone`. */
  const isForLandline = phone === buyer?.Phone && name !== buyer.Name
  const numbers = isForLandline ? [tel, phone] : [phone, tel]
  const receiver = {
    Name: name,
    Phone: (numbers.find(Boolean) ?? '').replaceAll('-', ''),
    PostNumber: post_id,
    City: city,
    Area: area,
    Address: address,
  }
  const recipients = listOf(order.CustomerOrders.order_contacts).map((recipient) => ({
    name: recipient.name,
    phone: recipient.phone || recipient.tel,
    post_id: '',
    city: '',
    area: '',
    address: recipient.address,
  }))
  return {
    formerReceiver: { Id: 0, IsDefault: 0, ...receiver },
    order_contacts: await Promise.all(recipients.map((each) => withDistrict(each).catch(() => each))),
  }
}
