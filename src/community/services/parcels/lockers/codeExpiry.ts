import { timeOf } from '@/base/dates'
import { storeText } from '@/base/storage'

const key = 'smartLockerQRcodeExpireAt'
const minute = 60_000
const defaultLife = 5 * minute
const longestLife = 60 * minute
const taiwanOffset = 8 * 60 * minute

/** The server's digits are UTC, also when it labels them with Taiwan's offset. */
const serverTime = (text: string | null | undefined) => timeOf(text) + taiwanOffset

/**
 * When a new pick-up code expires, by the phone's clock, which may be ahead of the server's by `clockError`.
 *
 * If the server doesn't say, it lasts 5 minutes from the first request; that time is stored, so that another visit
 * continues the countdown. The same goes for a life that only a wrong clock explains.
 */
export function expiryOf(QRCodeExpireAt: string | null | undefined, now: number, clockError = 0) {
  const life = serverTime(QRCodeExpireAt) + clockError - now
  if (life > 0 && life <= longestLife) {
    localStorage.removeItem(key)
    return now + life
  }
  const stored = timeOf(localStorage.getItem(key))
  if (stored > now && stored <= now + defaultLife) return stored
  storeText(key, new Date(now + defaultLife).toISOString())
  return now + defaultLife
}
