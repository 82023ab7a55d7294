import { formatDate } from '@/base/dates'
import { lunarInfo, sTermInfo } from './lunarTables'

const Gan = '甲乙丙丁戊己庚辛壬癸'
const Zhi = '子丑寅卯辰巳午未申酉戌亥'
const Animals = '鼠牛虎兔龍蛇馬羊猴雞狗豬'
const nStr1 = '日一二三四五六七八九十'
const nStr2 = '初十廿卅'
const nStr3 = '正二三四五六七八九十冬臘'
const solarTerm =
  '小寒 大寒 立春 雨水 驚蟄 春分 清明 穀雨 立夏 小滿 芒種 夏至 小暑 大暑 立秋 處暑 白露 秋分 寒露 霜降 立冬 小雪 大雪 冬至'.split(
    ' ',
  )
const signs = '摩羯 水瓶 雙魚 牧羊 金牛 雙子 巨蟹 獅子 處女 天秤 天蠍 射手'.split(' ')
/** The day on which a new sign begins, for each month. */
const signStarts = [20, 19, 21, 21, 21, 22, 23, 23, 23, 23, 22, 22]

const firstYear = 1900
const lastYear = 2100
const dayLength = 86_400_000
/** Lunar New Year 1900, from which days are counted. */
const epoch = Date.UTC(firstYear, 0, 31)

/** `l…` is lunar, `c…` Gregorian, and `gz…` a stem-and-branch name. */
interface LunarDate {
  lYear: number
  /** For a leap month, the month that it follows. */
  lMonth: number
  lDay: number
  Animal: string
  IMonthCn: string
  IDayCn: string
  cYear: number
  cMonth: number
  cDay: number
  gzYear: string
  gzMonth: string
  gzDay: string
  isToday: boolean
  isLeap: boolean
  /** Monday is 1, Sunday 7. */
  nWeek: number
  ncWeek: string
  isTerm: boolean
  Term: string | null
  astro: string
}

const isMonth = (month: number) => month >= 1 && month <= 12
const infoOf = (year: number) => lunarInfo[year - firstYear] ?? 0

const leapMonth = (year: number) => infoOf(year) & 0xf
const leapDays = (year: number) => (leapMonth(year) ? (infoOf(year) & 0x10000 ? 30 : 29) : 0)
const monthDays = (year: number, month: number) => (isMonth(month) ? (infoOf(year) & (0x10000 >> month) ? 30 : 29) : -1)
const solarDays = (year: number, month: number) =>
  isMonth(month) ? new Date(Date.UTC(year, month, 0)).getUTCDate() : -1

/** Every lunar month in order. `start` is counted in days from the epoch. */
const months: { year: number; month: number; isLeap: boolean; start: number; days: number }[] = []
for (let year = firstYear, start = 0; year <= lastYear; year++) {
  for (let month = 1; month <= 12; month++) {
    for (const isLeap of month === leapMonth(year) ? [false, true] : [false]) {
      const days = isLeap ? leapDays(year) : monthDays(year, month)
      months.push({ year, month, isLeap, start, days })
      start += days
    }
  }
}

const lYearDays = (year: number) => months.reduce((sum, month) => sum + (month.year === year ? month.days : 0), 0)

/** The day of the month of solar term `n`, from 1 to 24. Each month has two. */
function getTerm(year: number, n: number) {
  const entry = sTermInfo[year - firstYear]
  if (!entry || n < 1 || n > 24) return -1
  const group = Math.floor((n - 1) / 4) * 5
  const digits = String(parseInt(entry.slice(group, group + 5), 16))
  return Number([digits[0], digits.slice(1, 3), digits[3], digits.slice(4)][(n - 1) % 4])
}

const toGanZhi = (offset: number) => Gan.charAt(offset % 10) + Zhi.charAt(offset % 12)
const toGanZhiYear = (year: number) => toGanZhi(year - 4)
const getAnimal = (year: number) => Animals.charAt((year - 4) % 12)
const toAstro = (month: number, day: number) =>
  `${signs[day < (signStarts[month - 1] ?? 0) ? month - 1 : month % 12]}座`
const toChinaMonth = (month: number) => (isMonth(month) ? `${nStr3.charAt(month - 1)}月` : -1)

function toChinaDay(day: number) {
  if (day % 10) return nStr2.charAt(Math.floor(day / 10)) + nStr1.charAt(day % 10)
  return `${day === 10 ? '初' : nStr1.charAt(day / 10)}十`
}

/** Converts a Gregorian date, by default today's. */
function solar2lunar(year?: number, month = 1, day = 1): LunarDate | -1 {
  const today = formatDate(Date.now(), 'YYYY-M-D')
  if (year === undefined) return solar2lunar(...(today.split('-').map(Number) as [number, number, number]))
  const date = new Date(Date.UTC(year, month - 1, day))
  const offset = (date.getTime() - epoch) / dayLength
  const lunar = months.find(({ start, days }) => offset < start + days)
  if (!lunar || offset < 0 || year < firstYear || year > lastYear) return -1

  const lDay = offset - lunar.start + 1
  const term = [2 * month - 1, 2 * month].find((n) => getTerm(year, n) === day)
  const weekday = date.getUTCDay()
  return {
    lYear: lunar.year,
    lMonth: lunar.month,
    lDay,
    Animal: getAnimal(lunar.year),
    IMonthCn: `${lunar.isLeap ? '閏' : ''}${toChinaMonth(lunar.month)}`,
    IDayCn: toChinaDay(lDay),
    cYear: year,
    cMonth: month,
    cDay: day,
    gzYear: toGanZhiYear(lunar.year),
    // The month's name changes on the first solar term of the Gregorian month.
    gzMonth: toGanZhi(12 * (year - firstYear) + month + (day < getTerm(year, 2 * month - 1) ? 11 : 12)),
    gzDay: toGanZhi(offset + 40), // the epoch is 甲辰
    isToday: today === `${year}-${month}-${day}`,
    isLeap: lunar.isLeap,
    nWeek: weekday || 7,
    ncWeek: `星期${nStr1.charAt(weekday)}`,
    isTerm: term !== undefined,
    Term: solarTerm[(term ?? 0) - 1] ?? null,
    astro: toAstro(month, day),
  }
}

function lunar2solar(year: number, month: number, day: number, isLeap = false) {
  const lunar = months.find((other) => other.year === year && other.month === month && other.isLeap === isLeap)
  if (!lunar || day < 1 || day > lunar.days) return -1
  const date = new Date(epoch + (lunar.start + day - 1) * dayLength)
  return solar2lunar(date.getUTCFullYear(), date.getUTCMonth() + 1, date.getUTCDate())
}

/** The Chinese calendar from 31 January 1900 to 31 December 2100. Months count from 1; out of range gives -1. */
export const LunarCalendar = {
  solar2lunar,
  lunar2solar,
  getTerm,
  lYearDays,
  leapMonth,
  leapDays,
  monthDays,
  solarDays,
  toGanZhiYear,
  toGanZhi,
  toAstro,
  toChinaMonth,
  toChinaDay,
  getAnimal,
}
