/*
 * Serves the member's chat rooms to the app and lets somebody on the sandbox page act as the other
 * side. The app's routes find rooms through ownRoom, which passes on the member's id, while the
 * page's actions use roomOf and reach any room by its id. Texts, attachments and the end of a
 * consultation go out through postAsPartner; only chatHistory writes into the room's messages
 * directly. Rooms keep their messages oldest first, and both lists turn that round for the app.
 */
import type { Action, Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import {
  chatRoomsIn,
  consultationsIn,
  nextMessageId,
  roomsOf,
  unreadIn,
  type Attachment,
} from '../../world/chatRooms.ts'
import { platformConsultationsIn } from '../../world/consultations.ts'
import { picturePath } from '../../world/servicePictures.ts'
import type { World } from '../../world/world.ts'
import { findRoom, moveCursor, postAsPartner, showCursor, showMessage, showRoom } from './messages.ts'

const scheme = 'Bearer'

/**
 * Goes by the member of the request as well as the room's id, so routes for the app should use
 * this rather than roomOf.
 */
const ownRoom = ({ world, member, text }: Request) => findRoom(world, member.id, text('RoomId'))

function listRooms({ world, member, text, number }: Request) {
  // The page token is simply the position of the next room, written as text; an empty one means
  // the beginning.
  const start = Number(text('PageToken') || 0)
  const end = start + number('MaxCount')
  // Message ids stand in for time here: the room with the highest last id comes first. A room
  // without messages counts as 0 and goes to the end.
  const lastOf = ({ messages }: { messages: { id: number }[] }) => messages.at(-1)?.id ?? 0
  const rooms = roomsOf(world, member.id).sort((a, b) => lastOf(b) - lastOf(a))
  // With 25 rooms and a MaxCount of 10, the tokens are 10, then 20, then empty, because 30 is past
  // the end. An empty token tells the app that there is no further page.
  return {
    Rooms: rooms.slice(start, end).map((room) => showRoom(world, room)),
    Pagination: { NextPageToken: end < rooms.length ? `${end}` : '' },
  }
}

function listMessages(request: Request) {
  const room = ownRoom(request)
  const start = request.number('Offset')
  // Offset counts from the newest message. With 30 messages, an Offset of 20 and a MaxCount of 20
  // give the 10 oldest; an Offset past the end gives an empty list. toReversed works on a copy, so
  // the room's own order stays as it is.
  const newestFirst = room.messages.toReversed().slice(start, start + request.number('MaxCount'))
  return { Messages: newestFirst.map((message) => showMessage(request.world, room, message)) }
}

const room = {
  label: '聊天室',
  // The partner's name is part of the label because titles alone need not tell two rooms apart.
  options: (world: World) =>
    chatRoomsIn(world).map(({ id, title, partner }) => ({ value: id, label: `${title}（${partner.name}）` })),
}

/**
 * Puts the choice of a room before an action's own inputs, so each run given here can read
 * text('room').
 */
const roomAction = (title: string, inputs: Action['inputs'], run: Action['run']): Action => ({
  title,
  inputs: { room, ...inputs },
  run,
})

/**
 * Looks through the rooms of all members, since the page acts for the partner and not for a
 * member.
 */
const roomOf = (world: World, id: string) => {
  const found = chatRoomsIn(world).find((room) => room.id === id)
  if (!found) throw new Refusal(404000, '找不到這個聊天室')
  return found
}

/**
 * Things that a partner can send, by the value chosen on the page. A null text means that the
 * attachment goes without words. The last two are there to show how the app copes with a kind it
 * does not know and with a link that is no address.
 */
const attachments: Record<string, { label: string; text: string | null; attachment: Attachment }> = {
  picture: { label: '一張照片', text: null, attachment: { Url: `/hosts/files${picturePath('paint', 2)}` } },
  appLink: {
    label: '開啟 App 頁面的連結',
    text: '點這裡查看我的諮詢單',
    attachment: { Link: 'redezedavared://consultOrderList?tab=1' },
  },
  webLink: { label: '網頁連結', text: '施作前後的照片在這裡', attachment: { Link: 'https://www.example.com/photos' } },
  document: {
    label: '一份文件',
    text: null,
    attachment: { Url: 'https://www.example.com/%E5%A0%B1%E5%83%B9%E5%96%AE.pdf' },
  },
  sticker: { label: 'App 不認識的訊息', text: null, attachment: { Sticker: 7 } },
  brokenLink: { label: '無效的連結', text: '報價單', attachment: { Link: '報價單-0417' } },
}

export default {
  title: '聊天室',
  routes: {
    core: [
      {
        method: 'GET',
        path: '/Chat/UserExists',
        scheme: 'CommunityUserToken',
        // One room is enough, even if nothing has been written in it.
        answer: ({ world, member }) => ({ Exists: roomsOf(world, member.id).length > 0 }),
      },
    ],
    chat: [
      {
        method: 'GET',
        path: '/Room/UnreadCount',
        scheme,
        bare: true,
        // Adds up the unread messages of all the member's rooms; the starting value makes it 0 for
        // a member without rooms.
        answer: ({ world, member }) => ({
          Count: roomsOf(world, member.id).reduce((sum, room) => sum + unreadIn(room), 0),
        }),
      },
      {
        method: 'GET',
        path: '/v2/Room/Rooms',
        scheme,
        bare: true,
        query: { PageToken: 'text?', MaxCount: 'number' },
        answer: listRooms,
      },
      {
        method: 'GET',
        path: '/Message/Messages',
        scheme,
        bare: true,
        query: { RoomId: 'text', Offset: 'number', MaxCount: 'number' },
        answer: listMessages,
      },
      {
        method: 'GET',
        path: '/Room/ReadCursors',
        scheme,
        bare: true,
        query: { RoomId: 'text' },
        answer(request) {
          const room = ownRoom(request)
          // Lists the users who have an entry in the room's cursors; somebody without one is left
          // out.
          return { ReadCursors: [...room.cursors.keys()].map((user) => showCursor(room, user)) }
        },
      },
      {
        method: 'PUT',
        path: '/Room/ReadCursor',
        scheme,
        bare: true,
        body: { RoomId: 'text', ReadCursorMessageId: 'number' },
        answer(request) {
          // The cursor that moves is the requesting member's own, as the body has no field for a
          // user.
          moveCursor(request, ownRoom(request), request.member.id, request.number('ReadCursorMessageId'))
          return ''
        },
      },
      {
        method: 'PUT',
        path: '/Room/Subscribe',
        scheme,
        bare: true,
        body: { RoomId: 'text', ConnectionId: 'text' },
        answer(request) {
          // The hub gets the id of the room that ownRoom found, not the text from the request, so
          // the lookup for this member comes before the connection enters.
          request.chatHub.enter(request.text('ConnectionId'), request.member.id, ownRoom(request).id)
          return ''
        },
      },
      {
        method: 'DELETE',
        path: '/Room/Unsubscribe',
        scheme,
        bare: true,
        body: { RoomId: 'text', ConnectionId: 'text' },
        answer(request) {
          // Takes the same three values as Subscribe, so a connection leaves exactly the room it
          // entered.
          request.chatHub.leave(request.text('ConnectionId'), request.member.id, ownRoom(request).id)
          return ''
        },
      },
      {
        method: 'PUT',
        path: '/User/Subscribe',
        scheme,
        bare: true,
        body: { ConnectionId: 'text' },
        answer({ chatHub, member, text }) {
          // Ties the connection to the member and not to a single room, so no room is looked up.
          chatHub.subscribe(text('ConnectionId'), member.id)
          return ''
        },
      },
    ],
  },
  actions: {
    chatText: roomAction(
      '對方傳送文字',
      { text: { label: '內容', initial: '您好，有新的進度要跟您說明。' } },
      (request) => {
        postAsPartner(request, roomOf(request.world, request.text('room')), request.text('text'))
        return '已送出。'
      },
    ),
    chatAttachment: roomAction(
      '對方傳送照片或連結',
      {
        kind: {
          label: '種類',
          options: () => Object.entries(attachments).map(([value, { label }]) => ({ value, label })),
        },
      },
      (request) => {
        const sent = attachments[request.text('kind')]
        // The kind arrives as free text, so it may name no entry.
        if (!sent) throw new Refusal(400000, '沒有這個種類')
        postAsPartner(request, roomOf(request.world, request.text('room')), sent.text, sent.attachment)
        return '已送出。'
      },
    ),
    chatEnd: roomAction('對方結束諮詢', {}, (request) => {
      const room = roomOf(request.world, request.text('room'))
      // Platform consultations are matched by member and service, as they are compared without a
      // room id. For a room that belongs to an order this is false throughout, and no platform
      // consultation is marked as ended.
      const isOfRoom = ({ member, serviceId }: { member: string; serviceId: number }) =>
        !room.orderId && member === room.member && serviceId === room.serviceId
      // The two kinds of consultation are kept in separate lists and record their end differently:
      // isEnded for the platform's, stage 3 for a vendor's.
      const isPlatform = room.kind === 'EcPlatformConsultation'
      if (isPlatform) for (const each of platformConsultationsIn(request.world).filter(isOfRoom)) each.isEnded = true
      else for (const each of consultationsIn(request.world, room)) each.stage = 3
      // Sent after the records have changed, so an app that reloads on this message finds the
      // consultation ended. The key of the attachment follows the kind of room, while the value is
      // 3 for both.
      postAsPartner(
        request,
        room,
        '諮詢已結束，謝謝您。',
        isPlatform ? { PlatformConsultationProcessId: 3 } : { ProcessId: 3 },
      )
      return '諮詢已結束。'
    }),
    chatHistory: roomAction(
      '加入較早的對話',
      { count: { label: '則數', initial: '1000' } },
      ({ world, text, number }) => {
        const room = roomOf(world, text('room'))
        // Caps what one run can add: 8000 becomes 5000. With 0 or less the loop below adds
        // nothing.
        const count = Math.min(number('count'), 5000)
        const now = Date.now()
        // Messages lie one minute apart and end a minute before now: with 1000, the first is 1000
        // minutes old and the last 1 minute. Indexes 0, 3, 6 and so on are the member's, the
        // others the partner's. Adding the index to the time keeps the client ids of one run
        // distinct.
        for (let index = 0; index < count; index++)
          room.messages.push({
            id: nextMessageId(world),
            clientId: `${now}${index}`,
            sender: index % 3 ? room.partner.id : room.member,
            text: `第 ${index + 1} 則：${index % 2 ? '好的，謝謝您。' : '想再確認一下施作的時間與範圍。'}`,
            sentAt: now - (count - index) * 60_000,
          })
        // Puts the member's read cursor on the last message, so the added ones do not pile up as
        // unread. A room that is still empty gets 0.
        room.cursors.set(room.member, room.messages.at(-1)?.id ?? 0)
        return `加入了 ${count} 則訊息。`
      },
    ),
  },
  samples: [
    { title: '聊天室列表', address: '/chat/chatList/', as: 'yijun' },
    { title: '聊天室列表：還沒有聊天記錄', address: '/chat/chatList/', as: 'zhiming' },
    { title: '聊天室：廠商諮詢', address: '/chat/chatDetail/vendor-403-yijun/EcConsultation', as: 'yijun' },
    { title: '聊天室：已結束的廠商諮詢', address: '/chat/chatDetail/vendor-401-yijun/EcConsultation', as: 'yijun' },
    { title: '聊天室：還沒有訊息', address: '/chat/chatDetail/vendor-705-yijun/EcConsultation', as: 'yijun' },
    { title: '聊天室：平台諮詢', address: '/chat/chatDetail/platform-401-yijun/EcPlatformConsultation', as: 'yijun' },
    {
      title: '聊天室：平台諮詢的問題',
      address: '/chat/chatDetail/platform-502-yijun/EcPlatformConsultation',
      as: 'yijun',
    },
    {
      title: '聊天室：已結束的平台諮詢',
      address: '/chat/chatDetail/platform-103-yijun/EcPlatformConsultation',
      as: 'yijun',
    },
  ],
} satisfies Area
