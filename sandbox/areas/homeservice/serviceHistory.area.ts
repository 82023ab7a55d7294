import type { Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { serviceHistoryIn, type Consultation } from '../../world/serviceHistory.ts'
import { picturePath } from '../../world/servicePictures.ts'
import { findService } from '../../world/services.ts'

/** These calls carry only the device's token, so the member is whoever is signed in on it. */
function memberOf({ device }: Request) {
  if (!device.member) throw new Refusal(403000, '請先登入會員')
  return device.member
}

function historyOf(request: Request) {
  const id = memberOf(request)
  const own = <Entry extends { member: string }>(entries: Entry[]) => entries.filter(({ member }) => member === id)
  const all = serviceHistoryIn(request.world)
  return {
    favourites: own(all.favourites),
    earlierOrders: own(all.earlierOrders),
    vendorConsultations: own(all.vendorConsultations),
    platformConsultations: own(all.platformConsultations),
  }
}

const listFavourites = (request: Request) =>
  historyOf(request).favourites.map(({ serviceId }) => {
    const { title, summary, drawing, isClosed } = findService(serviceId)
    const ImageFile = request.fileUrl(picturePath(drawing))
    return { ServiceId: serviceId, ServiceTitle: title, ServiceDesc: summary, ImageFile, IsCheck: !isClosed }
  })

function setFavourite(request: Request) {
  const member = memberOf(request)
  const serviceId = findService(request.number('ServiceId')).id
  const history = serviceHistoryIn(request.world)
  history.favourites = history.favourites.filter((entry) => entry.member !== member || entry.serviceId !== serviceId)
  if (request.value('IsCheck')) history.favourites.unshift({ member, serviceId })
}

function retainCondition(request: Request) {
  const { earlierOrders, platformConsultations } = historyOf(request)
  const isOfType = ({ serviceId }: { serviceId: number }) =>
    findService(serviceId).type === request.number('ServiceTypeId')
  return {
    ServiceTypeHasOrder: earlierOrders.some(isOfType),
    ServiceTypeByPlatformConsultation: platformConsultations.some(isOfType),
  }
}

/** A guest may consult the platform too, and is known by the device. */
const askerOf = ({ device }: Request) => device.member ?? device.code

const consultationsOf = (request: Request) =>
  serviceHistoryIn(request.world).platformConsultations.filter(({ member }) => member === askerOf(request))

const openConsultation = (request: Request) =>
  consultationsOf(request).find(({ serviceId }) => serviceId === request.number('ServiceId'))

const roomOf = (consultation?: Consultation) =>
  !consultation || consultation.lacks ? '' : `platform-${consultation.id}`

function startConsultation(request: Request) {
  if (openConsultation(request)) throw new Refusal(400000, '此服務尚有未結束的諮詢單')
  const { platformConsultations } = serviceHistoryIn(request.world)
  const id = 7001 + platformConsultations.length
  platformConsultations.push({ id, member: askerOf(request), serviceId: findService(request.number('ServiceId')).id })
  return { PlatformConsultationId: id }
}

const scheme = 'DeviceToken'

export default {
  title: '到府服務：收藏與諮詢',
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
        answer(request) {
          const gift = request.world.gifts.find(({ guid }) => guid === request.text('GiftGuid'))
          return gift?.takenBy.includes(memberOf(request)) ? true : null
        },
      },
      {
        method: 'GET',
        path: '/v2/Order/CanMakeAnAppointment/{serviceId}',
        scheme,
        answer(request) {
          if (historyOf(request).vendorConsultations.some(({ serviceId }) => serviceId === request.number('serviceId')))
            throw new Refusal(400000, '此服務尚有未結束的諮詢單')
        },
      },
      {
        method: 'GET',
        path: '/PlatformConsultation/GetUserServicePlatformConsultation',
        scheme,
        query: { ServiceId: 'number' },
        answer(request) {
          const open = openConsultation(request)
          const id = open && open.lacks !== 'id' ? open.id : 0
          return { CanSetNewPlatformConsultation: !open, PlatformConsultationId: id, ChatRoomId: roomOf(open) }
        },
      },
      {
        method: 'POST',
        path: '/v2/PlatformConsultation/SetPlatformConsultation',
        scheme,
        body: {
          ServiceId: 'id',
          Name: 'text?',
          Phone: 'text',
          IsQuickConsultation: 'flag?',
          Note: 'text?',
          ChannelTypeList: 'list?',
          ContactMethodIdList: 'list?',
          ContactTimeIdList: 'list?',
          ConsultationQaList: 'list?',
        },
        answer: startConsultation,
      },
      {
        method: 'POST',
        path: '/v2/PlatformConsultationChatRoom/InfoExists',
        scheme,
        body: { PlatformConsultationId: 'number' },
        answer(request) {
          const id = request.number('PlatformConsultationId')
          return { ChatRoomId: roomOf(consultationsOf(request).find((own) => own.id === id)) }
        },
      },
    ],
  },
} satisfies Area
