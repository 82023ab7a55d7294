import { storeText } from '@/base/storage'
import { timeOf } from '@/base/formats'

const key = 'smartLockerQRcodeExpireAt'
const defaultLife = 5 * 60_000
const taiwanOffset = 8 * 3_600_000

/** The server's digits are UTC, also when it labels them with Taiwan's offset. */
function serverTime(text: string) {
  const iso = text.replaceAll('/', '-').replace(' ', 'T')
  return /(Z|[+-]\d\d:?\d\d)$/.test(iso) ? Date.parse(iso) + taiwanOffset : Date.parse(`${iso}Z`)
}

/**
 * When a new pick-up code expires. If the server doesn't say, it lasts 5 minutes from the first request; that time is
 * stored, so that another visit continues the countdown. The same goes for a code that seems to have expired already,
 * because then the phone's clock is fast.
 */
export function expiryOf(QRCodeExpireAt: string | null | undefined, now: number) {
  const fromServer = QRCodeExpireAt ? serverTime(QRCodeExpireAt) : NaN
  if (fromServer > now) {
    localStorage.removeItem(key)
    return fromServer
  }
  const stored = timeOf(localStorage.getItem(key))
  if (stored > now) return stored
  storeText(key, new Date(now + defaultLife).toISOString())
  return now + defaultLife
}
