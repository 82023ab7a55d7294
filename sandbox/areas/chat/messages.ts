/*
 * Turns stored rooms and messages into the records that clients read, and tells live connections
 * about new messages and cursor moves. post stores a message, moves the sender's cursor and then
 * broadcasts, while moveCursor handles reading alone. answerSoon builds on both to play the other
 * side with two timers. They change the room object in place, so the room passed in must be the
 * stored one.
 */
import { Refusal } from '../../endpoint.ts'
import type { State } from '../../state.ts'
import {
  nextMessageId,
  roomsOf,
  unreadIn,
  type Attachment,
  type ChatMessage,
  type ChatRoom,
} from '../../world/chatRooms.ts'
import { zonedText } from '../../world/time.ts'
import { findPerson, type World } from '../../world/world.ts'

/** Another member's room doesn't exist. */
export function findRoom(world: World, member: string | undefined, id: string) {
  const room = roomsOf(world, member).find((room) => room.id === id)
  if (!room) throw new Refusal(404000, '找不到這個聊天室')
  return room
}

/**
 * The order of the tests decides, so an attachment with both Sticker and Url is a sticker. One
 * with none of the four fields, such as { ProcessId: 3 }, counts as text.
 */
function typeOf({ Url, Link, EventName, Sticker }: Attachment) {
  if (Sticker) return 'sticker'
  if (Url) return 'image'
  if (Link) return 'link'
  return EventName ? 'event' : 'text'
}

export function showMessage(world: World, { member, partner }: ChatRoom, message: ChatMessage) {
  const person = findPerson(world, member)
  const isOwn = message.sender === member
  // Without an attachment the empty object gives Type 'text' and Extras null.
  const { attachment = {} } = message
  return {
    Id: message.id,
    MessageId: message.clientId,
    Type: typeOf(attachment),
    Content: message.text || null,
    Extras: Object.keys(attachment).length ? JSON.stringify(attachment) : null,
    Sender: {
      UserId: message.sender,
      Name: isOwn ? (person?.name ?? '') : partner.name,
      AvatarUrl: isOwn ? (person?.picture ?? null) : partner.picture,
    },
    UpdateAt: zonedText(message.sentAt),
  }
}

export function showRoom(world: World, room: ChatRoom) {
  const last = room.messages.at(-1)
  const extras = { Service: room.kind, ServiceTitle: room.title, AvatarUrl: room.partner.picture }
  // Count stops at 99 and OverLimit tells the rest: 120 unread gives 99 and true, exactly 99 gives
  // 99 and false.
  const count = unreadIn(room)
  return {
    RoomId: room.id,
    Extras: JSON.stringify(extras),
    LastMessage: last ? showMessage(world, room, last) : null,
    UnreadCount: { Count: Math.min(count, 99), Limit: 99, OverLimit: count > 99 },
  }
}

export const showCursor = ({ id, cursors }: ChatRoom, user: string) => ({
  RoomId: id,
  UserId: user,
  ReadCursorMessageId: cursors.get(user) ?? 0,
})

type Hub = Pick<State, 'world' | 'chatHub'>

export function moveCursor({ chatHub }: Hub, room: ChatRoom, user: string, messageId: number) {
  // A cursor only moves forward. Reading an older message again returns here, without a broadcast.
  if (messageId <= (room.cursors.get(user) ?? 0)) return
  room.cursors.set(user, messageId)
  chatHub.tellRoom(room.id, 'Room-OnNewReadCursor', showCursor(room, user))
}

/** Stores a message and tells the connections. */
export function post({ world, chatHub }: Hub, room: ChatRoom, message: Omit<ChatMessage, 'id' | 'sentAt'>) {
  const stored: ChatMessage = { ...message, id: nextMessageId(world), sentAt: Date.now() }
  // Must come before showRoom below, which takes the last message and the unread count from the
  // room.
  room.messages.push(stored)
  // Senders have read their own message. This skips moveCursor, so no separate cursor event goes
  // out.
  room.cursors.set(message.sender, stored.id)
  const Message = showMessage(world, room, stored)
  chatHub.tellRoom(room.id, 'Room-OnReceivedMessage', { Room: { RoomId: room.id }, Message })
  chatHub.tellMember(room.member, 'User-OnRoomReceivedMessage', { Room: showRoom(world, room), Message })
}

export const postAsPartner = (hub: Hub, room: ChatRoom, text: string | null, attachment?: Attachment) =>
  post(hub, room, { clientId: `${Date.now()}`, sender: room.partner.id, text, attachment })

const replies = [
  '收到，我確認一下再回覆您。',
  '好的，沒問題。',
  '謝謝您的說明，已經記下來了。',
  '了解，還有其他想問的嗎？',
]

const readTime = 700
const answerTime = 1500

/** The other side reads the member's message, and answers. */
export function answerSoon(hub: Hub, room: ChatRoom) {
  // Taken now and not when the timer fires, so the partner's cursor stops at this message even if
  // another arrives within 700 ms.
  const read = room.messages.at(-1)?.id ?? 0
  hub.chatHub.later(readTime, () => moveCursor(hub, room, room.partner.id, read))
  // The room's length at firing time picks the reply: 5 messages give index 1, the second line.
  hub.chatHub.later(answerTime, () => postAsPartner(hub, room, replies[room.messages.length % replies.length] ?? null))
}
