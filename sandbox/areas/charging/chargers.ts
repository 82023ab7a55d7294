import { defineData } from '../../area.ts'

/** Communities with chargers. The last one has set no rates yet. */
export const communities = { qingchuan: '18030501', qinghe: '21090302', rongguang: '23050801' }

export const paidOnline = 1
export const paidWithManagementFee = 2

export interface Charger {
  sn: string
  name: string
  community: string
  plug: string
  /** How it may be paid. More than one is a mistake in the contract. */
  contractModes: number[]
  /** Households that may use a private charger; none for a public one. */
  allowed?: number[]
  isInMaintenance?: boolean
  isExpired?: boolean
  /** The cable is plugged into a car. */
  isPluggedIn?: boolean
  /** Someone outside of the sandbox uses it: to charge, or to prepare a charge. */
  guest?: 'charging' | 'preparing'
  /** The member who connected last, until the app stops asking for the charger. */
  preparation?: { member: string; since: number; askedAt: number; isExpired?: boolean }
  /** Members who want to know when it is free. */
  subscribers: string[]
}

const { qingchuan, qinghe, rongguang } = communities

type About = Partial<Omit<Charger, 'sn' | 'name' | 'community' | 'plug'>>

const charger = (sn: string, community: string, name: string, plug: string, about?: About): Charger => ({
  sn,
  community,
  name,
  plug,
  contractModes: [paidOnline],
  subscribers: [],
  ...about,
})

export const chargersIn = defineData(() => [
  charger('QC1001', qingchuan, 'B1 公共充電 01', 'J1772'),
  charger('QC1002', qingchuan, 'B1 公共充電 02', 'J1772', { isPluggedIn: true }),
  charger('QC1003', qingchuan, 'B1 公共充電 03', 'CCS1', { isPluggedIn: true, guest: 'charging' }),
  charger('QC1004', qingchuan, 'B1 公共充電 04', 'CCS1', { isPluggedIn: true, guest: 'preparing' }),
  charger('QC1005', qingchuan, 'B2 公共充電 05', 'CCS2', { isInMaintenance: true }),
  charger('QC1006', qingchuan, 'B2 公共充電 06', 'Type 2', { isExpired: true }),
  charger('QC1007', qingchuan, 'B2 公共充電 07', 'Type 2', { contractModes: [paidOnline, paidWithManagementFee] }),
  charger('QC1008', qingchuan, 'B2 公共充電 08', 'CCS2'),
  charger('QC8012', qingchuan, 'B3 車位 112', 'J1772', { allowed: [1203], isPluggedIn: true }),
  charger('QC8035', qingchuan, 'B3 車位 135', 'CCS2', { allowed: [801, 1203] }),
  charger('QC8150', qingchuan, 'B3 車位 150', 'J1772', { allowed: [1501], isPluggedIn: true }),
  charger('QH2001', qinghe, '戶外充電 01', 'CCS1', { contractModes: [paidWithManagementFee] }),
  charger('QH2002', qinghe, '戶外充電 02', 'CCS1', { contractModes: [paidWithManagementFee] }),
  charger('RG3001', rongguang, '一樓充電 01', 'J1772'),
  charger('RG8001', rongguang, '車位 21', 'J1772', { allowed: [2101] }),
])

export const isPublic = ({ allowed }: Charger) => !allowed

const weekdays = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday']

/** Like the power company's own tariff: dear in the daytime on weekdays. */
function byTimeOfUse(High: number, Low: number, peaks: [number, number][]) {
  const hours = peaks.flatMap(([BeginHour, EndHour], index) => [
    { BeginHour: peaks[index - 1]?.[1] ?? 0, EndHour: BeginHour, Price: Low },
    { BeginHour, EndHour, Price: High },
  ])
  const day = [...hours, { BeginHour: peaks.at(-1)?.[1] ?? 0, EndHour: 24, Price: Low }]
  const free = [{ BeginHour: 0, EndHour: 24, Price: Low }]
  return {
    TimeOfUsePrice: {
      Summary: { High, Low },
      Details: {
        ...Object.fromEntries(weekdays.map((name) => [name, day.filter((part) => part.BeginHour < part.EndHour)])),
        Saturday: free,
        Sunday: free,
      },
    },
  }
}

interface Price {
  FixedPrice?: number
  TimeOfUsePrice?: ReturnType<typeof byTimeOfUse>['TimeOfUsePrice']
}

const summer = byTimeOfUse(8.2, 3.6, [[9, 24]])
const otherMonths = byTimeOfUse(7.5, 3.4, [
  [6, 11],
  [14, 24],
])

const isSummer = (time: number) => [5, 6, 7, 8].includes(new Date(time).getMonth())

const noIdlePrice = { Enabled: false, IdleUnitMinutes: 0, IdlePricePerUnit: 0, IdleBufferMinutes: 0 }

/** What a charger costs; nothing where the community hasn't decided yet. */
export function pricingOf(charger: Pick<Charger, 'community' | 'allowed'>, time = Date.now()) {
  const seasons: [Price, Price] | undefined =
    charger.community === rongguang
      ? undefined
      : charger.community === qinghe
        ? [{}, { FixedPrice: 6.5 }] // The summer rate is still being voted on.
        : charger.allowed
          ? [{ FixedPrice: 5.5 }, { FixedPrice: 4.8 }]
          : [summer, otherMonths]
  if (!seasons) return undefined
  const [SummerChargingPrice, NonSummerChargingPrice] = seasons
  const current = isSummer(time) ? SummerChargingPrice : NonSummerChargingPrice
  return {
    ChargingPrice: Object.keys(current).length ? current : NonSummerChargingPrice,
    SummerChargingPrice,
    NonSummerChargingPrice,
    IdlePrice: charger.allowed
      ? noIdlePrice
      : {
          Enabled: true,
          IdleUnitMinutes: 30,
          IdlePricePerUnit: charger.community === qinghe ? 15 : 20,
          IdleBufferMinutes: charger.community === qinghe ? 0 : 10,
        },
  }
}

const weekdayOf = (time: number) => new Date(time).toLocaleDateString('en-US', { weekday: 'long' })

/** The price of a kilowatt-hour at a time. */
export function priceAt(charger: Pick<Charger, 'community' | 'allowed'>, time: number) {
  const { FixedPrice, TimeOfUsePrice } = pricingOf(charger, time)?.ChargingPrice ?? {}
  if (FixedPrice || !TimeOfUsePrice) return FixedPrice ?? 0
  const hour = new Date(time).getHours()
  const parts = Object.entries(TimeOfUsePrice.Details).find(([day]) => day === weekdayOf(time))?.[1] ?? []
  const part = parts.find(({ BeginHour, EndHour }) => hour >= BeginHour && hour < EndHour)
  return part?.Price ?? TimeOfUsePrice.Summary.Low
}
