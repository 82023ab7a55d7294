import { reactive } from 'vue'
import { parseRecord, storePlain } from '@/base/storage'
import { LostWrite } from '../http'
import { memberId } from '../session/membership'

// Back ends book a payment late, and banks take days for a transfer. Until then nothing may be paid twice. The payments
// are stored, as phones end an app whose user pays in another one, and each member has their own.

interface SentPayment {
  amount: number
  /** It was reported as paid. Otherwise nobody knows. */
  isSure: boolean
  sentAt: number
}

const day = 86_400_000
const longestBooking = 14 * day

type SentPayments = Partial<Record<string, SentPayment>>

const storageKey = () => `sentPayments-${memberId() ?? ''}`
/** What was stored since the app started, by storage key, so that pages notice a change. */
const stored = reactive(new Map<string, SentPayments>())

const readAll = () => stored.get(storageKey()) ?? parseRecord<SentPayments>(localStorage.getItem(storageKey())) ?? {}

function write(key: string, sent?: SentPayment) {
  const all = Object.entries({ ...readAll(), [key]: sent })
  const open = Object.fromEntries(all.filter(([, payment]) => payment && Date.now() - payment.sentAt < longestBooking))
  stored.set(storageKey(), open)
  storePlain(storageKey(), open)
}

/** `key` names what was paid, as in "order 7". */
export const reportPayment = (key: string, amount: number, isSure: boolean) =>
  write(key, { amount, isSure, sentAt: Date.now() })

/** After it was booked, or certainly not made. */
export function forgetPayment(key: string) {
  if (readAll()[key]) write(key)
}

/**
 * Whether the amount that is due was already sent; 0 is an unknown amount. What isn't booked after a day may have failed
 * after all.
 */
export function sentPayment(key: string, due: number) {
  const sent = readAll()[key]
  if (!sent || (sent.amount && due && sent.amount !== due)) return undefined
  const age = Date.now() - sent.sentAt
  if (age >= longestBooking) return undefined
  return sent.isSure && age < day ? 'paid' : 'unknown'
}

/** Remembers an order or a booking until its response comes, since the server can't recognise a repeated one. */
export async function untilAnswered<T>(key: string, request: Promise<T>) {
  reportPayment(key, 0, false)
  try {
    const answer = await request
    forgetPayment(key)
    return answer
  } catch (error) {
    if (!(error instanceof LostWrite)) forgetPayment(key)
    throw error
  }
}
