import { customRef } from 'vue'
import { $getRandomInt } from '@/base/data'
import { $setLocalStorage, readStored } from '@/base/storage'

// What may have been carried out, from before it is sent until that is known. Only three things end an entry: the answer
// to that very request, the host's records (`settleBooked`) and its age. Pages send with `sendOnce` and `payOnce`.

export interface Sent {
  /** A host that recognises a repeated request does so by this number. */
  key: number
  /** What it is about, as in "bill 1001", but never an amount or a day. An order has two names: see `requestSubject`. */
  subjects: string[]
  sentAt: number
  until: number
  /** Told when the app starts again, if it has ended before the request did. */
  notice?: { alertTitle: string; alertText: string }
  /** What the host lists as paid in all once it has booked this payment. Undefined if that is unknown. */
  booked?: number
  /** It was reported as paid. Otherwise nobody knows. */
  isPaid?: boolean
}

const storageKey = 'sentRequests'

const open = (all: Sent[]) => all.filter(({ until }) => until > Date.now())

/** Read from the storage each time, as another tab may have sent something. */
const entries = customRef<Sent[]>((track, trigger) => {
  addEventListener('storage', ({ key }) => key === storageKey && trigger())
  return {
    get() {
      track()
      return open(readStored<Sent[]>(storageKey) ?? [])
    },
    set(all) {
      $setLocalStorage(storageKey, JSON.stringify(open(all)))
      trigger()
    },
  }
})

/** What was sent about any of the subjects and isn't settled. */
export const sentAbout = (...subjects: string[]) =>
  entries.value.filter((sent) => sent.subjects.some((subject) => subjects.includes(subject)))

const newKey = () => Math.max(Date.now() + $getRandomInt(0, 99), ...entries.value.map(({ key }) => key + 1))

/** Pass the `key` of a request that is repeated. */
export function noteSent(sent: Omit<Sent, 'key' | 'sentAt'>, key = newKey()) {
  entries.value = [...entries.value.filter((other) => other.key !== key), { ...sent, key, sentAt: Date.now() }]
  return key
}

/** For the request itself, once it has ended. */
export function endSent(key: number, news: Pick<Partial<Sent>, 'until' | 'isPaid'>) {
  entries.value = entries.value.map((sent) => (sent.key === key ? { ...sent, notice: undefined, ...news } : sent))
}

/** For whoever reads a bill or an order: `booked` is all that the host lists as paid for it. */
export function settleBooked(subject: string, booked: number) {
  const settled = sentAbout(subject).filter((sent) => booked >= (sent.booked ?? Infinity))
  for (const { key } of settled) endSent(key, { until: 0 })
}

const day = 86_400_000

/** Whether a payment was made that the host hasn't booked. After a day, it may have failed after all. */
export const isBeingBooked = (subject: string) =>
  sentAbout(subject).some(({ isPaid, sentAt }) => isPaid && Date.now() - sentAt < day)

/** What the app was sending when it ended, once. */
export function takeNotices() {
  const interrupted = entries.value.filter(({ notice }) => notice)
  for (const { key } of interrupted) endSent(key, {})
  return interrupted.flatMap(({ notice }) => notice ?? [])
}
