import { customRef } from 'vue'
import { $getRandomInt } from '@/base/data'
import { $setLocalStorage, readStored } from '@/base/storage'
import { memberId } from '../session/membership'

// What may have been carried out, from before it is sent until that is known: by its own answer, what the host lists, or the
// user's word. Otherwise its age ends it. Pages don't use this module: they send with `sendOnce` and `payOnce`.

export interface Sent {
  /** A host that recognises a repeated request does so by this number. */
  key: number
  /** What it is about, as in "bill 1 1001". An order that the storefront can pay has a second name. */
  subjects: string[]
  sentAt: number
  until: number
  /** The member who sent it. Null for a visitor. */
  sender: ReturnType<typeof memberId>
  /** While it has no answer: told when the app starts again. */
  notice?: Notice
  /** For a payment. */
  way?: PaymentWay
  amount?: number
  /** What the host lists as paid in all once it has booked this one. Undefined if that is unknown. */
  bookedAfter?: number
  /** It was reported as paid. Otherwise nobody knows. */
  isPaid?: boolean
}

/** Made by `linkTo`. */
export interface PageLink {
  name: string
  params?: Partial<Record<string, string | number>>
}

export interface Notice {
  /** Others may read it, as for a bill of the household. Otherwise only the sender is told. */
  isShared?: boolean
  title: string
  text: string
  /** Where to see what became of it. */
  page?: PageLink
}

export const hour = 3_600_000
export const day = 24 * hour

/**
 * For how long money can be on its way before the host lists it. Holidays can delay a transfer for weeks: only the host's
 * list or the user's answer ends its doubt, and the year just keeps the storage small.
 */
const bookingTimes = { card: hour / 2, wallet: hour / 2, transfer: 365 * day }
export type PaymentWay = keyof typeof bookingTimes

const prefix = 'sentRequest-'
const nameOf = (key: number) => `${prefix}${key}`

let notifyPages = () => {}

/** What couldn't be stored, as when the storage is full. Known until the app ends. */
const unstored = new Map<number, Sent>()

/** Read from the storage each time, as another tab may have sent something. */
const entries = customRef<Sent[]>((track, trigger) => {
  notifyPages = trigger
  addEventListener('storage', ({ key }) => (!key || key.startsWith(prefix)) && trigger())
  return {
    get() {
      track()
      const names = Object.keys(localStorage).filter((name) => name.startsWith(prefix))
      const stored = names.flatMap((name) => readStored<Sent>(name) ?? []).filter(({ key }) => !unstored.has(key))
      const all = [...stored, ...unstored.values()].filter(({ until }) => until > Date.now())
      return all.sort((a, b) => a.sentAt - b.sentAt)
    },
    set() {}, // through `store`
  }
})

function store(sent: Sent) {
  if ($setLocalStorage(nameOf(sent.key), JSON.stringify(sent))) unstored.delete(sent.key)
  else unstored.set(sent.key, sent)
  notifyPages()
}

/** A reload first aborts the running requests, and that says nothing about what the host has done. */
let reload: Promise<void> | undefined

/** A link to another app raises the same events, and then the page lives on. */
function expectReload() {
  reload = new Promise((resolve) => setTimeout(resolve, 5000)).then(() => (reload = undefined))
}
addEventListener('beforeunload', expectReload)
addEventListener('pagehide', expectReload) // iPhones don't have the first

/** Does nothing if the page is being left. */
function unlessReloading(change: () => void) {
  if (reload) void reload.then(change)
  else change()
}

function remove(key: number) {
  localStorage.removeItem(nameOf(key))
  unstored.delete(key)
  notifyPages()
}

export const forgetSent = (key: number) => unlessReloading(() => remove(key))

/** What was sent about any of the subjects and isn't settled, the latest last. */
export const sentAbout = (subjects: string[]) =>
  entries.value.filter((sent) => sent.subjects.some((subject) => subjects.includes(subject)))

export const newKey = () => Math.max(Date.now() + $getRandomInt(0, 99), ...entries.value.map(({ key }) => key + 1))

/** Pass the `key` of a request that is repeated. */
export function noteSent(sent: Pick<Sent, 'subjects'> & Partial<Sent>, key = newKey()) {
  const sentAt = Date.now()
  const until = sentAt + (sent.way ? bookingTimes[sent.way] : day)
  store({ until, sender: memberId(), ...sent, sentAt, key })
  return key
}

/** For a request that has ended without being settled. */
export const keepSent = (key: number, news: Partial<Sent> = {}) =>
  unlessReloading(() => {
    const sent = entries.value.find((each) => each.key === key)
    if (sent) store({ ...sent, ...news, notice: undefined })
  })

/** What was reported as paid may be booked late, whichever way it went. Without a list that tells when, it counts for a day. */
export const keepPaid = (key: number, isListed: boolean) =>
  keepSent(key, { isPaid: true, until: Date.now() + (isListed ? bookingTimes.transfer : day) })

/** Forgets the payments that the host has booked. `booked` is what it lists as paid in all: everything, if left out. */
export const settlePayments = (subjects: string[], booked = Infinity) =>
  sentAbout(subjects).forEach(({ key, bookedAfter = Infinity }) => booked >= bookedAfter && remove(key))

/**
 * Whether just what is `due` was paid, and the host hasn't booked it. Leave `due` out if it can't change. After a day, or two
 * weeks for a transfer, it may have failed after all. Then, or if something else is due by now, the user is asked before paying.
 */
export const isBeingBooked = (subject: string, due?: number) =>
  sentAbout([subject]).some(
    ({ isPaid, sentAt, amount, way }) =>
      isPaid && (due ?? amount) === amount && Date.now() - sentAt < (way === 'transfer' ? 14 : 1) * day,
  )

/** Missing in old web views and in insecure contexts. */
const locks = navigator.locks as LockManager | undefined

const running = new Set<number>()

/** Runs the request. Its lock, which ends with the page, tells other tabs that it is still under way. */
export function untilEnded<T>(key: number, request: () => Promise<T>) {
  running.add(key)
  const result = request().finally(() => running.delete(key))
  locks?.request(nameOf(key), () => result).catch(() => undefined)
  return result
}

/** What the app was sending when it ended, as far as the present user may know of it. */
export async function interruptedRequests() {
  const state = await locks?.query().catch(() => undefined)
  const underWay = state?.held?.map(({ name }) => name) ?? []
  const user = memberId()
  return entries.value.flatMap(({ key, notice, sender }) => {
    const isTold = notice && (notice.isShared || !sender || sender === user)
    return isTold && !running.has(key) && !underWay.includes(nameOf(key)) ? [{ key, notice }] : []
  })
}

export function deleteExpired() {
  const open = new Set(entries.value.map(({ key }) => nameOf(key)))
  for (const name of Object.keys(localStorage))
    if (name.startsWith(prefix) && !open.has(name)) localStorage.removeItem(name)
}
