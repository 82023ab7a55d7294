import { $isObject, listOf } from '@/base/data'
import type { ChargingPrice } from '@/backend/endpoints/charging'

type Sent = ChargingPrice | null | undefined

/** The price of a kilowatt-hour: "5.5", or "3.2~6.8" where it depends on the time; "---" without one. */
export function chargingPriceText(price: Sent) {
  const { High, Low } = price?.TimeOfUsePrice?.Summary ?? {}
  if (price?.FixedPrice) return String(price.FixedPrice)
  if (typeof High !== 'number' || typeof Low !== 'number') return '---'
  return `${Math.min(High, Low)}~${Math.max(High, Low)}`
}

const weekdays = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday']

const hour = (value?: number | null) => `${String(value ?? 0).padStart(2, '0')}:00`

/** What the rate popup shows of a season; undefined if the community hasn't set its rate. */
export function seasonRate(price: Sent) {
  // A price that isn't set can also come as null, which must not read as free of charge.
  if (!price || Object.values(price).every((value: unknown) => value === null)) return undefined
  if (price.FixedPrice) return { fixed: price.FixedPrice, high: 0, low: 0, peaks: [] }
  const { Summary, Details } = price.TimeOfUsePrice ?? {}
  const high = Summary?.High ?? 0
  const days = Object.entries($isObject(Details) ? Details : {})
  const peaks = weekdays.map((name, weekday) => ({
    weekday,
    periods: days
      .filter(([day]) => day.toLowerCase() === name)
      .flatMap(([, periods]) => listOf(periods))
      .filter(({ Price, BeginHour, EndHour }) => Price === high && [BeginHour, EndHour].some(Number.isFinite))
      .map(({ BeginHour, EndHour }) => `${hour(BeginHour)} - ${hour(EndHour)}`),
  }))
  return { fixed: 0, high, low: Summary?.Low ?? 0, peaks: peaks.filter(({ periods }) => periods.length) }
}
