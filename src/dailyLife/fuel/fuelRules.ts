/*
 * Turns fuel prices and station data into the words and figures on screen. The functions keep no
 * state, and missing values lead to a neutral or empty text instead of an error.
 */
import type { GasStation, OilPrices } from '@/backend/endpoints/dailyLife'
import { t } from './texts'

export type Trend = 'notAdjusted' | 'increase' | 'reduction'

export const trendOf = (change: number): Trend => (change > 0 ? 'increase' : change < 0 ? 'reduction' : 'notAdjusted')

/** Two decimals at most, without trailing zeros or a sign. */
export const figureText = (value: number) => String(Number(Math.abs(value).toFixed(2)))

export function shareText(forecast?: Pick<NonNullable<OilPrices['OilPrediction']>, 'Oil' | 'Diesel'> | null) {
  const { Oil = 0, Diesel = 0 } = forecast ?? {}
  // A missing forecast counts as 0 for both fuels. The zero check comes first, so an `Oil` of 0
  // with a `Diesel` of -0.2 is shared as no change, not as a fall.
  if (!Oil || !Diesel) return t('GasStationPrice.ShareZero')
  return t(Oil < 0 || Diesel < 0 ? 'GasStationPrice.ShareDown' : 'GasStationPrice.ShareUp')
}

/** Empty for a station whose distance isn't known. */
export const distanceString = (km?: number | null) =>
  typeof km === 'number' ? String(Number(km.toFixed(km < 10 ? 2 : 1))) : ''

/**
 * The order is fixed here, whatever the order of the station's own fields.
 */
export const oilString = ({ Diesel, Oil92, Oil95, Oil98 }: Partial<GasStation>) =>
  [Diesel && t('GasStationList.Diesel'), Oil92 && '92', Oil95 && '95', Oil98 && '98']
    .filter(Boolean)
    .join(t('General.ListSeparator'))

export const serviceString = (station: Partial<GasStation>) =>
  (['CreditDiy', 'WashCar', 'Etag'] as const)
    .filter((service) => station[service])
    .map((service) => t(`GasStationList.${service}`))
    .join(t('GasStationList.ServiceSeparator'))
