import { t, type KeyOf } from '@/i18n/messages'

const group = (digits: string) => digits.replace(/\d(?=(\d{3})+$)/g, '$&,')

export const $priceFormat = (amount: number) => String(amount).replace(/^-?\d+/, group)

export const formatThousands = (value: unknown) => $priceFormat(Number(value) || 0)

/** Formats a point balance; above the cap it shows as "9,999+". */
export const formatCountCapped = (value: unknown, cap = 9999) =>
  Number(value) > cap ? `${formatThousands(cap)}+` : formatThousands(value)

export const truncateString = (value: string | number | null | undefined, limit = 0) => {
  const text = String(value ?? '')
  return limit > 0 ? text.slice(0, limit) : text
}

/** A place's name in the official spelling: hosts and people write both "台中市" and "臺中市". */
export const formalName = (name?: string | null) => (name ?? '').replaceAll('台', '臺')

/** A parcel's number as "#12"; empty without one. */
export const formatSerial = (serial?: string | number | null) => ((serial ?? '') === '' ? '' : `#${serial}`)

/** Strips everything but letters, digits and "_" from a typed code or serial. */
export const $ValidateCNWord = (text: string) => text.replace(/\W/g, '')

/** Converts full-width characters, as Chinese keyboards type them, to ASCII. */
export const $fullChar2halfChar = (text: string) =>
  text.replace(/[\uff01-\uff5d]/g, (form) => String.fromCharCode(form.charCodeAt(0) - 0xfee0)).replaceAll('\u3000', ' ')

export const sanitizeAnalyticsName = (value: unknown) =>
  String(value)
    .replace(/[^\w\s\u4e00-\u9fa5]/g, '_')
    .replace(/\s+/g, '_')

/** 1 if version `a` is higher, -1 if `b` is, 0 if they are equal. */
export function $versionCompare(a: string, b: string) {
  const valueOf = (part: string) => (Number.isNaN(Number(part)) ? part.charCodeAt(0) : Number(part))
  const [partsA, partsB] = [a.split('.'), b.split('.')]
  for (let i = 0; i < Math.max(partsA.length, partsB.length); i++) {
    const difference = valueOf(partsA[i] ?? '0') - valueOf(partsB[i] ?? '0')
    if (difference) return Math.sign(difference)
  }
  return 0
}

const minute = 60_000
const day = 24 * 60 * minute
const ages: [KeyOf<typeof t>, number][] = [
  ['General.YearsAgo', 365 * day],
  ['General.MonthsAgo', 30 * day],
  ['General.WeeksAgo', 7 * day],
  ['General.DaysAgo', day],
  ['General.HoursAgo', 60 * minute],
  ['General.MinutesAgo', minute],
]

export function $timeSince(date: Date, now = Date.now()) {
  const age = now - date.getTime()
  const unit = ages.find(([, length]) => age >= length)
  return unit ? t(unit[0], { Time: Math.floor(age / unit[1]) }) : t('General.Now')
}
