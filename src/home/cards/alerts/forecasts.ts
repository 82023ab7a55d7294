import { recordsOf } from '@/base/data'
import { formatDate, timeOf } from '@/base/dates'
import { parseRecord } from '@/base/storage'
import type { DisasterForecast, Forecasts } from '@/backend/endpoints/alerts'

/** A community's forecasts, and which of them the user has dismissed. */
export interface ForecastEntry extends Omit<Forecasts, 'forecasts'> {
  forecasts: (DisasterForecast & { hide: boolean })[]
}

/** Reads the stored entries, without those that have expired. */
export const validEntries = (text: string | null, now: number) =>
  recordsOf(parseRecord<ForecastEntry[]>(text)).filter(
    ({ forecasts, expiredTime }) => Array.isArray(forecasts) && timeOf(expiredTime) > now,
  )

export const hidingType = (entry: ForecastEntry, type: string): ForecastEntry => ({
  ...entry,
  forecasts: entry.forecasts.map((forecast) => (forecast.type === type ? { ...forecast, hide: true } : forecast)),
})

/** A dismissed forecast stays hidden for as long as it says the same. */
export function isHidden(forecast: DisasterForecast, former?: ForecastEntry) {
  const textsOf = ({ type, cardTitle, dovoContent, cardContent }: DisasterForecast) =>
    JSON.stringify([type, cardTitle, dovoContent, cardContent])
  return former?.forecasts.some((other) => other.hide && textsOf(other) === textsOf(forecast)) ?? false
}

export const expiryOf = ({ expiredTime }: ForecastEntry) => formatDate(expiredTime, 'YYYY/MM/DD HH:mm')

/** The colour of the last threshold that the value reaches. */
export const barColor = (ticks: { value: number; color: string }[], value: number) =>
  ticks.filter((tick) => tick.value <= value).at(-1)?.color ?? 'var(--dv-line-strong)'
