import { customRef } from 'vue'
import { $getRandomInt } from '@/base/data'
import { $setLocalStorage, parseRecord, readStored } from '@/base/storage'

// What may have been carried out, from before it is sent until that is known. Each request has its own entry, and only its
// own answer or its age ends it. Pages don't use this module: they send with `sendOnce` and `payOnce`.

export interface Sent {
  /** A host that recognises a repeated request does so by this number. */
  key: number
  /** What it is about, as in "bill 1 1001". An order that the storefront can pay has a second name. */
  subjects: string[]
  sentAt: number
  until: number
  /** While it has no answer: told when the app starts again. */
  notice?: Notice
  /** For a payment: what the host lists as paid in all once it has booked this one. Undefined if that is unknown. */
  bookedAfter?: number
  /** It was reported as paid. Otherwise nobody knows. */
  isPaid?: boolean
}

/** Made by `linkTo`. */
export interface PageLink {
  name: string
  params?: Partial<Record<string, string | number>>
}

interface Notice {
  title: string
  text: string
  /** Where to see what became of it. */
  page?: PageLink
}

export const day = 86_400_000
/** Banks take days for a transfer. */
export const longestBooking = 14 * day

const prefix = 'sentRequest-'
const nameOf = (key: number) => `${prefix}${key}`

let notifyPages = () => {}

/** Read from the storage each time, as another tab may have sent something. */
const entries = customRef<Sent[]>((track, trigger) => {
  notifyPages = trigger
  addEventListener('storage', ({ key }) => (!key || key.startsWith(prefix)) && trigger())
  return {
    get() {
      track()
      const names = Object.keys(localStorage).filter((name) => name.startsWith(prefix))
      return names.flatMap((name) => readStored<Sent>(name) ?? []).filter(({ until }) => until > Date.now())
    },
    set() {}, // through `store`
  }
})

function store(sent: Sent) {
  $setLocalStorage(nameOf(sent.key), JSON.stringify(sent))
  notifyPages()
}

/** A reload first aborts the running requests, and that says nothing about what the host has done. */
let isReloading = false
addEventListener('beforeunload', () => {
  isReloading = true
  setTimeout(() => (isReloading = false), 1000) // a link to another app fires the event too
})

export function forgetSent(key: number) {
  if (isReloading) return
  localStorage.removeItem(nameOf(key))
  notifyPages()
}

/** What was sent about any of the subjects and isn't settled. */
export const sentAbout = (subjects: string[]) =>
  entries.value.filter((sent) => sent.subjects.some((subject) => subjects.includes(subject)))

const newKey = () => Math.max(Date.now() + $getRandomInt(0, 99), ...entries.value.map(({ key }) => key + 1))

/** Pass the `key` of a request that is repeated. */
export function noteSent(sent: Omit<Sent, 'key' | 'sentAt'> & { sentAt?: number }, key = newKey()) {
  store({ sentAt: Date.now(), ...sent, key })
  return key
}

/** For a request that has ended without being settled. */
export function keepSent(key: number, news: Partial<Pick<Sent, 'until' | 'isPaid'>> = {}) {
  const sent = entries.value.find((each) => each.key === key)
  if (sent && !isReloading) store({ ...sent, ...news, notice: undefined })
}

/** Payments that the host may not have booked. `booked` is what it lists as paid so far. */
export const unbookedPayments = (subjects: string[], booked = 0) =>
  sentAbout(subjects).filter(({ bookedAfter = Infinity }) => booked < bookedAfter)

/** Whether something was paid that the host hasn't booked. After a day, the payment may have failed after all. */
export const isBeingBooked = (subject: string, booked?: number) =>
  unbookedPayments([subject], booked).some(({ isPaid, sentAt }) => isPaid && Date.now() - sentAt < day)

/** Missing in old web views and in insecure contexts. */
const locks = navigator.locks as LockManager | undefined

/** Runs the request. Its lock, which ends with the page, tells other tabs that it is still under way. */
export function untilEnded<T>(key: number, request: () => Promise<T>) {
  const result = request()
  locks?.request(nameOf(key), () => result).catch(() => undefined)
  return result
}

/** What the app was sending when it ended. */
export async function interruptedRequests() {
  const state = await locks?.query().catch(() => undefined)
  const underWay = state?.held?.map(({ name }) => name) ?? []
  return entries.value.flatMap(({ key, notice }) =>
    notice && !underWay.includes(nameOf(key)) ? [{ key, notice }] : [],
  )
}

export function deleteExpired() {
  const open = new Set(entries.value.map(({ key }) => nameOf(key)))
  for (const name of Object.keys(localStorage))
    if (name.startsWith(prefix) && !open.has(name)) localStorage.removeItem(name)
}

type FormerPayments = Record<string, { isSure: boolean; sentAt: number }>

/** Until version 4.20, the payments of each member were stored together. */
function adoptFormerPayments() {
  for (const name of Object.keys(localStorage).filter((each) => each.startsWith('sentPayments-'))) {
    const former = parseRecord<FormerPayments>(localStorage.getItem(name)) ?? {}
    for (const [subject, { isSure: isPaid, sentAt }] of Object.entries(former))
      noteSent({ subjects: [subject], sentAt, until: sentAt + longestBooking, isPaid })
    localStorage.removeItem(name)
  }
}
adoptFormerPayments()
