import { t, type KeyOf } from '@/i18n/messages'

const group = (digits: string) => digits.replace(/\d(?=(\d{3})+$)/g, '$&,')

export const $priceFormat = (amount: number) => String(amount).replace(/^-?\d+/, group)

export const formatThousands = (value: unknown) => group(String(Number(value) || 0))

/** Formats a point balance; above the cap it shows as "9,999+". */
export const formatCountCapped = (value: unknown, cap = 9999) =>
  Number(value) > cap ? `${formatThousands(cap)}+` : formatThousands(value)

export const truncateString = (value: string | number | null | undefined, limit = 0) => {
  const text = String(value ?? '')
  return limit > 0 ? text.slice(0, limit) : text
}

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

/** Parses a server date to a timestamp; NaN without one. Older iOS needs slashes unless it is ISO with a "T". */
export const timeOf = (date?: string | null) =>
  date ? Date.parse(date.includes('T') ? date : date.replaceAll('-', '/')) : NaN

const weekdays = '日一二三四五六'

/**
 * Formats a date in local time, with the letters of `formatDate` (`YYYY/MM/DD HH:mm`) but without loading dayjs. Also
 * knows `T` (上午 or 下午), `W` (a weekday such as 日) and `w` (its number). Texts may write `yyyy` and `dd`, too.
 */
export function Format(date: Date, pattern: string) {
  const values: [string, string | number][] = [
    ['M', date.getMonth() + 1],
    ['[Dd]', date.getDate()],
    ['T', date.getHours() < 12 ? '上午' : '下午'],
    ['H', date.getHours()],
    ['h', date.getHours() % 12 || 12],
    ['m', date.getMinutes()],
    ['s', date.getSeconds()],
    ['S', date.getMilliseconds()],
    ['w', date.getDay() || 7],
    ['W', weekdays[date.getDay()] ?? ''],
  ]
  const withYear = pattern.replace(/y{1,4}/i, (run) => String(date.getFullYear()).slice(-run.length))
  return values.reduce(
    (text, [letter, value]) =>
      text.replace(new RegExp(`${letter}+`), (run) =>
        run.length === 1 || typeof value === 'string'
          ? String(value)
          : String(value).padStart(run.length, '0').slice(-run.length),
      ),
    withYear,
  )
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
