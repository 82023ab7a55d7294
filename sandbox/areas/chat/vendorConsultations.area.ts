/*
 * Serves a member's vendor consultations, from list and detail to rating, together with their chat
 * rooms. Closing a chat moves its consultations to stage 3; only at that stage can one be rated,
 * and a room whose newest consultation has reached it takes no more messages. Rooms and
 * consultations hold no reference to each other: they are matched by member and service, and a
 * room tied to an order matches none. Records are looked up through the device's member before
 * they are shown or changed.
 */
import type { Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { chatRoomsIn, roomFor, type ChatRoom } from '../../world/chatRooms.ts'
import { findVendorConsultation, vendorConsultationsIn, type VendorConsultation } from '../../world/consultations.ts'
import { findOwnOrder } from '../../world/orders.ts'
import { personalInfo } from '../../world/people.ts'
import { findService } from '../../world/services.ts'
import { dateText, findPerson, type World } from '../../world/world.ts'
import { answerSoon, findRoom, post } from './messages.ts'
import { placeConsultation } from './placeConsultation.ts'

const scheme = 'DeviceToken'

/**
 * placeConsultation starts a record at 2, and close moves it to 3.
 */
const stageNames = { 1: '媒合中', 2: '服務中', 3: '已結束' }
/**
 * Ids that aren't listed here are shown as 其他 by showDetail.
 */
const channelNames: Record<number, string> = { 1: 'Dovrin App', 2: '親友推薦', 3: '社區公告', 99: '其他' }

/**
 * Takes the request first, so the result can be handed to filter or called on a single record.
 * Without a signed-in member it matches no record.
 */
const isOwn =
  ({ device }: Request) =>
  ({ member }: { member: string }) =>
    member === device.member

/**
 * A missing consultation and another member's get the same refusal, so the answer doesn't reveal
 * that the number exists.
 */
function findOwn(request: Request, id: number) {
  const consultation = findVendorConsultation(request.world, id)
  if (!consultation || !isOwn(request)(consultation)) throw new Refusal(404000, '找不到這筆諮詢單')
  return consultation
}

/**
 * Shared by the list, the detail and the room's last order, so a field changed here changes in all
 * three.
 */
const summary = ({ orderId, serviceId, stage, placedAt }: VendorConsultation) => ({
  order_id: orderId,
  service_id: serviceId,
  service_title: findService(serviceId).title,
  process_id: stage,
  process_name: stageNames[stage],
  order_datetime: dateText(placedAt),
})

function listOrders(request: Request) {
  // One value or several both become a list. Number is needed because includes compares strictly,
  // and a stage given as text would match nothing.
  const stages = [request.value('process_id')].flat().map(Number)
  const rows = vendorConsultationsIn(request.world).filter(isOwn(request))
  // Pages count from 1, so page 2 with 10 rows starts at index 10. The stage filter runs before
  // the slice, so a page is cut from matching rows only.
  const start = (request.number('page') - 1) * request.number('rows')
  return rows
    .filter(({ stage }) => stages.includes(stage))
    .slice(start, start + request.number('rows'))
    .map((each) => ({
      ...summary(each),
      consultation_at: each.consultedAt && dateText(each.consultedAt),
      redpoint: Boolean(each.isUnseen),
    }))
}

function showDetail(request: Request) {
  const consultation = findOwn(request, request.number('orderId'))
  // Reading the detail clears the red dot that listOrders reports as redpoint. It comes after
  // findOwn, so only the owner's visit clears it.
  consultation.isUnseen = false
  // channel may be undefined, as when the form gave no channel type, and is then left out of the
  // answer altogether.
  const { sn, channel, referrer, note, items, choices, answers, steps } = consultation
  const person = findPerson(request.world, consultation.member)
  return {
    CustomerOrders: {
      ...summary(consultation),
      order_sn: sn,
      referrer,
      note,
      ...(channel && {
        channel: {
          channel_type_id: channel.id,
          channel_type_name: channelNames[channel.id] ?? '其他',
          channel_type_other: channel.other ?? '',
        },
      }),
    },
    PersonalInfo: person && personalInfo(person),
    CustomerOrderDetails: items.map(({ category, name, price, count }) => ({
      category_name: category,
      price_name: name,
      price_count: count,
      price,
    })),
    CustomerOrderOptionDetails: choices.map(({ category, name }) => ({ category_name: category, od_name: name })),
    CustomerOrderQAs: answers.map(({ category, answer }) => ({ category_name: category, answer })),
    CustomerOrderStatuses: steps.map(({ note, at }) => ({ note, process_datetime: dateText(at) })),
  }
}

function rate(request: Request) {
  const consultation = findOwn(request, request.number('order_id'))
  const score = request.number('score')
  // Nothing is stored until the owner, stage and score checks have passed. A later rating replaces
  // the earlier one.
  if (consultation.stage !== 3) throw new Refusal(400000, '諮詢結束後才能評分')
  // The integer test also stops NaN and 4.5, which the two comparisons alone would let through.
  if (!Number.isInteger(score) || score < 1 || score > 5) throw new Refusal(400000, '評分為 1 到 5 顆星')
  consultation.rating = { score, note: request.text('note') }
}

/** Any order has a room with its vendor, not only a consultation. */
function roomOfOrder(request: Request) {
  const { world, device, number } = request
  const id = number('orderId')
  // Consultation numbers are tried first. If one exists but belongs to somebody else, findOwn
  // refuses, and the number isn't tried as an order.
  if (findVendorConsultation(world, id))
    return { ChatRoomId: roomFor(world, 'EcConsultation', findOwn(request, id)).id }
  // The order's number goes to roomFor as well, whereas a consultation's room is asked for by
  // member and service alone.
  const { memberId: member, serviceId } = findOwnOrder(world, device, id)
  return { ChatRoomId: roomFor(world, 'EcConsultation', { member, serviceId }, id).id }
}

/** The consultations of a room, the newest first. */
const consultationsOf = (world: World, { member, serviceId, order }: ChatRoom) =>
  order ? [] : vendorConsultationsIn(world).filter((each) => each.member === member && each.serviceId === serviceId)

/**
 * The routes spell the name in two ways: roomId in a path, RoomId in a body.
 */
const roomOf = ({ world, device, text }: Request, name: 'roomId' | 'RoomId') =>
  findRoom(world, device.member, text(name))

/** The room's newest consultation. The record of a room that is only about an order is empty. */
function lastOrder(request: Request) {
  // consultationsOf gives an empty list for an order's room, which leaves consultation undefined
  // and the answer an empty object.
  const [consultation] = consultationsOf(request.world, roomOf(request, 'roomId'))
  return consultation ? summary(consultation) : {}
}

function send(request: Request, text: string | null, picture?: string) {
  const room = roomOf(request, 'RoomId')
  // Only the newest counts, so a new consultation at stage 2 opens the room again though older
  // ones have ended. A room without any, such as an order's, gives undefined here and may go on
  // sending.
  if (consultationsOf(request.world, room)[0]?.stage === 3) throw new Refusal(400000, '諮詢已經結束')
  post(request, room, {
    clientId: String(request.value('MessageId')),
    sender: room.member,
    text,
    attachment: picture ? { Url: picture } : undefined,
  })
  // Comes after post, so the last message in the room is the member's own when the partner's
  // reading position is taken.
  answerSoon(request, room)
}

function close(request: Request) {
  const room = roomOf(request, 'RoomId')
  // A member can have several consultations for one service, and all that haven't ended are closed
  // together. filter makes a new list, so changing the stages in the loop skips none.
  const open = consultationsOf(request.world, room).filter(({ stage }) => stage !== 3)
  if (!open.length) throw new Refusal(400000, '沒有進行中的諮詢')
  for (const consultation of open) {
    consultation.stage = 3
    // showDetail lists these steps as the order's statuses, so each closed consultation records
    // its own ending.
    consultation.steps.push({ note: '用戶已結束諮詢', at: Date.now() })
  }
  const text = request.text('Content')
  // The closing words come from the member, with ProcessId carried in Extras. answerSoon isn't
  // called, so the partner stays silent.
  post(request, room, { clientId: `${Date.now()}`, sender: room.member, text, attachment: { ProcessId: 3 } })
}

function placeByVendor(request: Request) {
  const { world, device, number } = request
  // A consultation needs a member as its owner, so a device without one is refused before anything
  // is placed.
  if (!device.member) throw new Refusal(403000, '請先登入會員')
  // With neither an order number nor a form, the record gets the next free number above 47000 and
  // keeps its empty defaults, so its chat begins without a message.
  const placed = placeConsultation(world, { member: device.member, serviceId: findService(number('ServiceId')).id })
  return { orders: { order_id: placed.orderId } }
}

export default {
  title: '廠商諮詢單',
  routes: {
    ecommerce: [
      {
        method: 'GET',
        path: '/v2/Consultation/GetOrders',
        scheme,
        query: { page: 'number', rows: 'number', process_id: 'list' },
        answer: listOrders,
      },
      { method: 'GET', path: '/v2/Consultation/GetOrderDetail/{orderId}', scheme, answer: showDetail },
      {
        method: 'GET',
        path: '/Consultation/GetOrderScore/{orderId}',
        scheme,
        // The rating comes in a list of one. A consultation not yet rated gives null, not an empty
        // list.
        answer(request) {
          const { rating } = findOwn(request, request.number('orderId'))
          return rating ? [rating] : null
        },
      },
      {
        method: 'POST',
        path: '/Consultation/SetOrderScore',
        scheme,
        body: { order_id: 'id', score: 'number', note: 'text?' },
        answer: rate,
      },
      {
        method: 'POST',
        path: '/v2/Consultation/SetConsultationOrderByVendor',
        scheme,
        body: { ServiceId: 'id' },
        answer: placeByVendor,
      },
      {
        method: 'GET',
        path: '/Consultation/Service/{serviceId}/ChatRoom',
        scheme,
        // Looks through the existing rooms instead of asking roomFor for one, so the list may be
        // empty. Rooms tied to an order are left out, even for the same service.
        answer({ world, device, number }) {
          const rooms = chatRoomsIn(world).filter(
            ({ kind, order, member, serviceId }) =>
              kind === 'EcConsultation' && !order && member === device.member && serviceId === number('serviceId'),
          )
          return rooms.map(({ id }) => ({ ChatRoomId: id }))
        },
      },
      { method: 'POST', path: '/v2/ChatRoom/InfoExists/{orderId}', scheme, answer: roomOfOrder },
      { method: 'GET', path: '/v2/ChatRoom/LastOrderInfo/{roomId}', scheme, answer: lastOrder },
      {
        method: 'GET',
        path: '/v2/ChatRoom/LastOrderDetail/{roomId}',
        scheme,
        // The same record as LastOrderInfo, wrapped in CustomerOrders. It is an empty object when
        // the room has no consultation.
        answer: (request) => ({ CustomerOrders: lastOrder(request) }),
      },
      {
        method: 'GET',
        path: '/v2/ChatRoom/ServiceTimes/{serviceId}',
        scheme,
        // Only service 403 has opening hours to show; other services get null.
        answer: ({ number }) =>
          number('serviceId') === 403 ? '服務時間為週一至週五 09:00–18:00\n週六 10:00–16:00，國定假日休息' : null,
      },
      {
        method: 'GET',
        path: '/ChatRoom/Consumer/Template',
        // The same lines for everybody, so nothing is read from the request.
        answer: () => ['可以改時間嗎？', '費用怎麼算？', '需要準備什麼？', '謝謝，沒有其他問題了'],
      },
      {
        method: 'POST',
        path: '/ChatRoom/SendMessage',
        scheme,
        body: { RoomId: 'text', MessageId: 'id', Content: 'text' },
        answer: (request) => send(request, request.text('Content')),
      },
      {
        method: 'POST',
        path: '/ChatRoom/SendFile',
        scheme,
        body: { RoomId: 'text', MessageId: 'id', FormFile: 'file' },
        // Sent with null text, and with the saved file's address as the attachment's Url, so
        // typeOf reports an image.
        answer: (request) => send(request, null, request.saveFile('FormFile')),
      },
      {
        method: 'POST',
        path: '/v2/ChatRoom/CloseConsultation',
        scheme,
        body: { RoomId: 'text', Content: 'text' },
        answer: close,
      },
    ],
  },
  samples: [
    { title: '我的諮詢單', address: '/chat/consultOrderList', as: 'yijun' },
    { title: '我的諮詢單：已結束', address: '/chat/consultOrderList/2', as: 'yijun' },
    { title: '我的諮詢單：還沒有訂單', address: '/chat/consultOrderList', as: 'zhiming' },
    { title: '諮詢訂單詳情：服務中', address: '/chat/consultOrderDetail/46105', as: 'yijun' },
    { title: '諮詢訂單詳情：等待評分', address: '/chat/consultOrderDetail/46052', as: 'yijun' },
    { title: '諮詢訂單詳情：已評分', address: '/chat/consultOrderDetail/46031', as: 'yijun' },
  ],
} satisfies Area
