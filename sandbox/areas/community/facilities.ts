/*
 * Holds the fixed catalogue of facilities and the reservations a world starts with. A facility
 * carries its opening times, seats, prices and cancelling rules as plain data, which the booking
 * code interprets. A reservation refers to its facility by id and stores its own cost. The
 * catalogue is shared, while defineData keeps the reservations by world.
 */
import { defineData } from '../../area.ts'
import type { PointKind } from '../../world/householdPoints.ts'
import type { Drawing } from './facilityPictures.ts'

/**
 * The position is the number in a facility's `type`, so the order matters: 4 gives 影視類.
 */
export const typeNames = ['其他類', '運動類', '休閒類', '公共類', '影視類', '學習類', '餐飲類']

const [qingchuan, qinghe] = ['18030501', '21090302']
/**
 * Facilities of this community take member points in place of common ones.
 */
export const seniorClub = '23060101'

export interface Facility {
  id: number
  community: string
  name: string
  type: number
  about: string
  photos: Drawing[]
  /** Seven flags, Monday first. */
  days: string
  /**
   * Full hours of the day. The second is the closing hour, and 24 stands for midnight.
   */
  hours: [from: number, to: number]
  /** Minutes of one time slot. */
  unit: number
  /**
   * Only reported to the client; free seats are counted from `quota`.
   */
  capacity: number
  /**
   * How many people all bookings together may bring to one slot.
   */
  quota: number
  /**
   * In points, before `rule` multiplies it.
   */
  price: number
  /** 0 and 1 per household, 2 per household and slot, 3 per person, 4 per person and slot. */
  rule: number
  /**
   * Order matters: the first kind is used up before the next is touched. Empty where nothing is
   * charged.
   */
  kinds: PointKind[]
  /** Set up before there were kinds of points: it lists one entry, under this name, and takes common points. */
  listedAs?: PointKind
  /**
   * Points are taken when the household enters, not when it books.
   */
  chargesAtEntry?: boolean
  /**
   * 0 forbids cancelling, a negative number allows it until the start, and a positive one is the
   * notice needed.
   */
  cancelMinutes: number
  refunds: boolean
  /**
   * Only 'app' lets a resident's booking through.
   */
  bookedBy: 'app' | 'office' | 'nobody'
  daysAhead?: number
  /** How long before its start a slot is no longer offered. */
  noticeHours?: number
  /**
   * At most `count` bookings per household whose starts lie less than `days` apart.
   */
  limit?: { days: number; count: number }
  /** An hour that neighbours have booked on every day. */
  fullAt?: number
}

/**
 * Each entry spreads this first and then overrides what differs. `satisfies` checks the fields
 * without making them optional, as a Partial annotation would, so the spread still fills the
 * required ones.
 */
const usual = {
  community: qingchuan,
  days: '1111111',
  hours: [9, 22],
  unit: 60,
  capacity: 12,
  quota: 8,
  kinds: ['common'],
  cancelMinutes: -1,
  refunds: true,
  bookedBy: 'app',
} satisfies Partial<Facility>

const karaokeRules = `位於 B1，備有點歌系統、兩支無線麥克風與十人沙發。
<b>使用須知</b>
1. 請於預約時間到管理室領取麥克風。
2. 可以帶飲料和點心，請勿攜帶酒類。
3. 晚上十點後請降低音量。
4. 離開前請帶走垃圾，並關閉電源。`

// prettier-ignore
export const facilities: Facility[] = [
  { ...usual, id: 1, name: '健身房', type: 1, about: '跑步機四台、飛輪兩台與自由重量區。請穿運動鞋並自備毛巾。', photos: ['dumbbell'], hours: [6, 24], capacity: 20, price: 20, rule: 3, chargesAtEntry: true },
  { ...usual, id: 2, name: 'KTV 包廂', type: 4, about: karaokeRules, photos: ['microphone', 'sofa', 'screen'], hours: [10, 24], quota: 10, price: 60, rule: 2, kinds: ['common', 'cash'], cancelMinutes: 90, daysAhead: 30, fullAt: 19 },
  { ...usual, id: 3, name: '游泳池', type: 1, about: '25 公尺溫水池，每週一清洗。\n十二歲以下兒童須由家長陪同。', photos: ['pool'], days: '0111111', hours: [6, 21], unit: 30, capacity: 40, quota: 15, price: 10, rule: 4, cancelMinutes: 30 },
  { ...usual, id: 4, name: '桌球室', type: 1, about: '請自備球拍。', photos: [], days: '1010100', capacity: 0, quota: 4, price: 0, rule: 0, kinds: [], cancelMinutes: 0, refunds: false },
  { ...usual, id: 5, name: '宴會廳', type: 6, about: '兩張十二人圓桌，附廚房與餐具。', photos: ['dinner', 'sofa'], days: '0000011', hours: [10, 22], unit: 240, capacity: 30, quota: 24, price: 800, rule: 1, kinds: ['cash'], cancelMinutes: 1440, refunds: false, daysAhead: 60, limit: { days: 30, count: 1 } },
  { ...usual, id: 6, name: '閱覽室', type: 5, about: '不需預約，刷門禁卡即可進入。', photos: [], days: '1111100', price: 0, rule: 0, kinds: [], bookedBy: 'nobody' },
  { ...usual, id: 7, name: '會議室', type: 3, about: '備有投影機與白板，管委會會議優先使用。', photos: ['screen'], unit: 120, quota: 0, price: 100, rule: 2, bookedBy: 'office' },
  { ...usual, id: 8, name: '桌遊室', type: 2, about: '四十多款桌遊可以借用，請於當天歸還。', photos: ['dice'], hours: [9, 21], unit: 90, price: 30, rule: 1, kinds: ['common', 'cash'], chargesAtEntry: true },
  { ...usual, id: 9, name: '視聽室', type: 4, about: '120 吋投影與環繞音響，可以連接自己的手機。', photos: ['screen'], unit: 120, price: 80, rule: 2, limit: { days: 7, count: 1 } },
  { ...usual, id: 10, community: qinghe, name: '空中健身房', type: 1, about: '位於頂樓，可以遠眺青塘園。', photos: ['dumbbell'], price: 15, rule: 3 },
  { ...usual, id: 11, community: seniorClub, name: '溫水水療池', type: 2, about: '有救生員與護理師在場。', photos: ['pool'], price: 50, rule: 3 },
  { ...usual, id: 12, name: '瑜珈教室', type: 5, about: '備有瑜珈墊與整面鏡牆。', photos: [], price: 25, rule: 3, listedAs: 'cash' },
  { ...usual, id: 13, name: '交誼廳', type: 3, about: '場地免費，每次酌收清潔點數 10 點。', photos: ['sofa'], unit: 120, hours: [10, 22], price: 10, rule: 1 },
  { ...usual, id: 14, name: '頂樓烤肉區', type: 2, about: '含烤爐、木炭與清潔，請於 24 小時前預約。', photos: ['dinner'], hours: [11, 23], unit: 180, price: 600, rule: 2, kinds: ['common', 'cash'], cancelMinutes: 120, noticeHours: 24 },
]

export interface Reservation {
  id: number
  facility: number
  household: number
  /**
   * Milliseconds, like `end`. The end itself is no longer part of the booking.
   */
  start: number
  end: number
  people: number
  /** What it costs, by kind of points. */
  points: Partial<Record<PointKind, number>>
  /**
   * Starts as booked and moves once, to cancelled or entered.
   */
  status: 'booked' | 'cancelled' | 'entered'
  by: string
  /**
   * Such a booking can't be cancelled by the resident.
   */
  isFromOffice?: boolean
  cancelledBy?: string
  /**
   * While set, the household can't book this facility again.
   */
  hasBorrowed?: boolean
}

export const hour = 3_600_000

/** From one full hour to another, so many days from today. */
function hours(days: number, from: number, to: number) {
  // One Date serves both ends: the first setHours clears minutes and seconds, and the second only
  // moves the hour. So (5, 9, 11) gives 9:00 to 11:00 five days from now.
  const day = new Date()
  day.setDate(day.getDate() + days)
  return { start: day.setHours(from, 0, 0, 0), end: day.setHours(to) }
}

export const reservationsIn = defineData((): Reservation[] => {
  // A half-hour mark at least 15 and less than 45 minutes away, so the booking is still ahead when
  // the world starts. At 10:10 it is 10:30; at 10:20 the added half pushes it on to 11:00.
  const soon = Math.ceil(Date.now() / (hour / 2) + 0.5) * (hour / 2)
  const yijun = { household: 1203, by: '林怡君' }
  // prettier-ignore
  const rows: Omit<Reservation, 'id'>[] = [
    { ...yijun, facility: 2, ...hours(-25, 14, 15), people: 4, points: { common: 60 }, status: 'entered' },
    { household: 801, by: '陳美玲', facility: 7, ...hours(-9, 11, 13), people: 6, points: { common: 100 }, status: 'cancelled', cancelledBy: '管理室' },
    { ...yijun, facility: 8, ...hours(-6, 15, 18), people: 3, points: { common: 30 }, status: 'entered', hasBorrowed: true },
    { ...yijun, facility: 1, ...hours(-4, 7, 8), people: 1, points: { common: 20 }, status: 'booked' },
    { ...yijun, facility: 1, start: soon, end: soon + hour, people: 1, points: { common: 20 }, status: 'booked' },
    { household: 801, by: '管理室', isFromOffice: true, facility: 7, ...hours(5, 9, 11), people: 5, points: {}, status: 'booked' },
  ]
  // Ids run from 1 without gaps, which reserve relies on when it takes the length plus one.
  return rows.map((row, index) => ({ id: index + 1, ...row }))
})
