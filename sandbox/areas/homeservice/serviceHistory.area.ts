/*
 * Keeps a member's favourite services and answers what the member has done before: orders,
 * consultations and gifts taken. The stores hold the entries of different members together, so
 * reads of the history go through historyOf, which narrows them to the member that memberOf finds
 * on the device. Only setFavourite writes, and it has to leave other members' entries in place.
 */
import type { Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { platformConsultationsIn, vendorConsultationsIn } from '../../world/consultations.ts'
import { serviceHistoryIn } from '../../world/serviceHistory.ts'
import { picturePath } from '../../world/servicePictures.ts'
import { findService } from '../../world/services.ts'

/** These calls carry only the device's token, so the member is whoever is signed in on it. */
function memberOf({ device }: Request) {
  if (!device.member) throw new Refusal(403000, '請先登入會員')
  return device.member
}

/**
 * Consultations that are over don't count: vendor ones drop out at stage 3, platform ones once
 * isEnded is set. The appointment check relies on the first rule and retainCondition on the
 * second.
 */
function historyOf(request: Request) {
  const id = memberOf(request)
  const own = <Entry extends { member: string }>(entries: Entry[]) => entries.filter(({ member }) => member === id)
  const all = serviceHistoryIn(request.world)
  return {
    favourites: own(all.favourites),
    earlierOrders: own(all.earlierOrders),
    vendorConsultations: own(vendorConsultationsIn(request.world)).filter(({ stage }) => stage !== 3),
    platformConsultations: own(platformConsultationsIn(request.world)).filter(({ isEnded }) => !isEnded),
  }
}

/**
 * Favourites store only the service's id, so title, summary and picture are looked up at each
 * call. A closed service stays in the list, with IsCheck false.
 */
const listFavourites = (request: Request) =>
  historyOf(request).favourites.map(({ serviceId }) => {
    const { title, summary, drawing, isClosed } = findService(serviceId)
    const ImageFile = request.fileUrl(picturePath(drawing))
    return { ServiceId: serviceId, ServiceTitle: title, ServiceDesc: summary, ImageFile, IsCheck: !isClosed }
  })

/**
 * Removes the entry first and then adds it at the front, so a favourite that is set twice appears
 * once, as the newest. With IsCheck off only the removal remains, which changes nothing if there
 * was no entry.
 */
function setFavourite(request: Request) {
  const member = memberOf(request)
  const serviceId = findService(request.number('ServiceId')).id
  const history = serviceHistoryIn(request.world)
  history.favourites = history.favourites.filter((entry) => entry.member !== member || entry.serviceId !== serviceId)
  if (request.value('IsCheck')) history.favourites.unshift({ member, serviceId })
}

/**
 * Compares types, not services: an earlier order for another service of the same type counts too.
 * Of the consultations, only platform ones that are still running matter.
 */
function retainCondition(request: Request) {
  const { earlierOrders, platformConsultations } = historyOf(request)
  const isOfType = ({ serviceId }: { serviceId: number }) =>
    findService(serviceId).type === request.number('ServiceTypeId')
  return {
    ServiceTypeHasOrder: earlierOrders.some(isOfType),
    ServiceTypeByPlatformConsultation: platformConsultations.some(isOfType),
  }
}

const scheme = 'DeviceToken'

export default {
  title: '到府服務：收藏與紀錄',
  routes: {
    ecommerce: [
      { method: 'GET', path: '/v2/Account/GetAccountFavoriteService', scheme, answer: listFavourites },
      {
        method: 'POST',
        path: '/v2/Account/UpdateAccountFavoriteService',
        scheme,
        body: { ServiceId: 'id', IsCheck: 'flag' },
        answer: setFavourite,
      },
      {
        method: 'GET',
        path: '/HarvoAccount/GetServiceAccountRetainCondition',
        scheme,
        query: { ServiceTypeId: 'number' },
        answer: retainCondition,
      },
      {
        method: 'GET',
        path: '/Gift/CheckServiceAccountHasSpecifyGift',
        scheme,
        query: { GiftGuid: 'text' },
        // The answer is true or null, never false. For an unknown GiftGuid the optional chain
        // stops before memberOf runs, so even a device without a member gets null instead of a
        // refusal.
        answer(request) {
          const gift = request.world.gifts.find(({ guid }) => guid === request.text('GiftGuid'))
          return gift?.takenBy.includes(memberOf(request)) ? true : null
        },
      },
      {
        method: 'GET',
        path: '/v2/Order/CanMakeAnAppointment/{serviceId}',
        scheme,
        // Returns nothing when an appointment can be made. A running consultation with the vendor
        // blocks only the service it is about.
        answer(request) {
          if (historyOf(request).vendorConsultations.some(({ serviceId }) => serviceId === request.number('serviceId')))
            throw new Refusal(400000, '此服務尚有未結束的諮詢單')
        },
      },
    ],
  },
} satisfies Area
