import { formatPhoneTime, timeOf } from '@/base/dates'
import { parseRecord } from '@/base/storage'
import type { ChatMessageRecord } from '@/backend/endpoints/chatRooms'
import { documentName } from '../documentName'
import type { OutgoingMessage } from './outbox'

// From messages to what the chat room shows.

interface Extras {
  Url?: string
  Link?: string
  EventName?: string
  ProcessId?: number
  PlatformConsultationProcessId?: number
}

const ended = 3

export interface ChatBubble {
  /** Stays the same when the service confirms an own message. */
  key: string
  /** Rises with time. An unconfirmed message has none yet. */
  id?: number
  type: 'sent' | 'received'
  text: string
  image?: string
  link?: string
  /** Of a kind that this version can't show. */
  isUnknown?: boolean
  /** Only bubbles of the same sender form a run; pictures and links have no name and stand alone. */
  name?: string
  avatar?: string
  /** In milliseconds; NaN if unknown. */
  sentAt: number
  day: string
  /** A notice like "has joined the room" shows only when it arrives, not in the history. */
  isNotice?: boolean
  endsVendorConsultation?: boolean
  endsPlatformConsultation?: boolean
  isSending?: boolean
  canResend?: boolean
}

const ownKey = (messageId: string | number) => `own-${messageId}`

const withTime = (date: string | number) => ({
  sentAt: timeOf(date),
  day: formatPhoneTime(date, 'YYYY-MM-DD'),
})

export function toBubble(message: ChatMessageRecord, ownId: string): ChatBubble {
  const { Id, MessageId, Type, Content, Sender, UpdateAt } = message
  const extras = parseRecord<Extras>(message.Extras) ?? {}
  const isOwn = String(Sender?.UserId) === ownId
  const isText = Type === 'text'
  const document = isText ? undefined : documentName(extras.Url)
  const image = isText || document ? undefined : extras.Url
  const text = image ? '' : plainText(Content ?? '') || (document ?? '')
  const hasEnded = [extras.ProcessId, extras.PlatformConsultationProcessId].map(Number).includes(ended)
  const isPlain = isText || !(extras.Url ?? extras.Link)
  const isNotice = extras.EventName === 'ParticipatedInRoom'
  return {
    // A host that writes in the member's name may give no client id, or always the same 0.
    key: isOwn && Number(MessageId) ? ownKey(MessageId) : String(Id),
    id: Id,
    type: isOwn ? 'sent' : 'received',
    text,
    image,
    link: extras.Link ?? (document && extras.Url),
    isUnknown: !isText && !image && !text && !extras.Link && !hasEnded && !isNotice,
    ...(isPlain && !isOwn && { name: Sender?.Name ?? '', avatar: Sender?.AvatarUrl ?? undefined }),
    ...withTime(UpdateAt),
    isNotice,
    endsVendorConsultation: Number(extras.ProcessId) === ended,
    endsPlatformConsultation: Number(extras.PlatformConsultationProcessId) === ended,
  }
}

export const toPendingBubble = ({ id, text, picture, state, sentAt }: OutgoingMessage): ChatBubble => ({
  key: ownKey(id),
  type: 'sent',
  text: plainText(text),
  image: picture?.address,
  ...withTime(sentAt),
  isSending: state !== 'sent',
  canResend: state === 'failed',
})

/** Some senders write their line breaks as HTML. */
const plainText = (content: string) => content.replaceAll('<br>', '\n').trim()

/** Adds messages in the order of their ids, each once. */
export function mergeBubbles(held: ChatBubble[], added: ChatBubble[]) {
  const known = new Set(held.map(({ key }) => key))
  const fresh = added.filter(({ key }) => !known.has(key) && known.add(key))
  return fresh.length ? [...held, ...fresh].sort((a, b) => (a.id ?? 0) - (b.id ?? 0)) : held
}

export interface MessageRow {
  bubble: ChatBubble
  /** Set on the first message of a day. */
  day: string
  isFirst: boolean
  isLast: boolean
  /** Within a run, messages of the same minute share one time. */
  hasTime: boolean
  isRead: boolean
}

const isSameRun = (a: ChatBubble | undefined, b: ChatBubble | undefined) =>
  a !== undefined && a.type === b?.type && a.name === b.name && a.day === b.day

const minuteOf = ({ sentAt }: ChatBubble) => Math.floor(sentAt / 60_000)

/** `readUpTo` is the newest message that somebody else has read. */
export function toRows(bubbles: ChatBubble[], readUpTo: number): MessageRow[] {
  const isRead = ({ type, id = Infinity }: ChatBubble) => type === 'sent' && id <= readUpTo
  const days = new Set<string>()
  return bubbles.map((bubble, index) => {
    const next = bubbles[index + 1]
    const isNewDay = !days.has(bubble.day)
    days.add(bubble.day)
    const isLast = !isSameRun(bubble, next)
    return {
      bubble,
      day: isNewDay ? bubble.day : '',
      isFirst: !isSameRun(bubble, bubbles[index - 1]),
      isLast,
      hasTime:
        !Number.isNaN(bubble.sentAt) &&
        (isLast || !next || minuteOf(next) !== minuteOf(bubble) || isRead(next) !== isRead(bubble)),
      isRead: isRead(bubble),
    }
  })
}

const hourOf = ({ sentAt }: ChatBubble) => Math.floor(sentAt / 3_600_000)

/**
 * Splits the rows by the hour, so that the browser can lay out a long room piece by piece. Older and newer messages
 * don't change the other hours.
 */
export function toHours(rows: MessageRow[]) {
  const hours: { hour: number; rows: MessageRow[] }[] = []
  for (const row of rows) {
    const hour = hourOf(row.bubble) || 0
    const current = hours.at(-1)
    if (current && hour <= current.hour) current.rows.push(row)
    else hours.push({ hour, rows: [row] })
  }
  return hours
}

/** Splits a text at its web addresses. Every second piece is one. */
export const splitAtLinks = (text: string) => text.split(/(https?:\/\/\S+)/)

const maxLength = 8000

/** The limit counts a line break as four characters, wherever it stands. */
export const isTooLong = (text: string) => text.replaceAll('\n', '<br>').trim().length >= maxLength
