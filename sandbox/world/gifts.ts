import { couponKinds, type CouponKind } from './memberLedger.ts'

/** What the operator hands out through links: service coupons, or points. */
export interface Gift {
  guid: string
  name: string
  coupons: CouponKind[]
  points: number
  /** How its coupons are handed out. The app knows the modes 1 and 2. */
  ticketMode: number
  state: 'open' | 'not yet' | 'over' | 'gone'
  /** Ids of the people who have received it. */
  takenBy: string[]
}

/** For members who moved their account to a phone number. */
export const upgradeGift = '5f0c7a10-2b8e-4c64-9d31-6b1d5a3e0001'
/** For the first household on a phone. */
const firstHouseholdGift = '5f0c7a10-2b8e-4c64-9d31-6b1d5a3e0002'
export const pointsGift = '5f0c7a10-2b8e-4c64-9d31-6b1d5a3e0003'
export const blankGift = '5f0c7a10-2b8e-4c64-9d31-6b1d5a3e0004'
/** For members who are about to leave a service without ordering. */
export const winBackGift = '5f0c7a10-2b8e-4c64-9d31-6b1d5a3e0020'
/** Of a kind that only a later version of the app can receive. */
export const unknownGift = '5f0c7a10-2b8e-4c64-9d31-6b1d5a3e0021'

const gift = (guid: string, name: string, content: Partial<Gift>): Gift => ({
  guid,
  name,
  coupons: [],
  points: 0,
  ticketMode: 1,
  state: 'open',
  takenBy: [],
  ...content,
})

const { cleaning, laundry, airConditioner, blank } = couponKinds

export const createGifts = (): Gift[] => [
  gift(upgradeGift, '會員升級禮', { coupons: [cleaning, laundry, airConditioner] }),
  gift(firstHouseholdGift, '社區開通禮', { coupons: [cleaning, laundry] }),
  gift(pointsGift, 'Mobbo幣 50 點', { points: 50 }),
  gift(blankGift, '刮刮樂', { coupons: [blank] }),
  gift('5f0c7a10-2b8e-4c64-9d31-6b1d5a3e0005', '週年慶好禮', { coupons: [cleaning], state: 'not yet' }),
  gift('5f0c7a10-2b8e-4c64-9d31-6b1d5a3e0006', '春季大掃除禮', { coupons: [cleaning], state: 'over' }),
  gift('5f0c7a10-2b8e-4c64-9d31-6b1d5a3e0007', '限量洗衣禮', { coupons: [laundry], state: 'gone' }),
  gift(winBackGift, '到府服務首購禮', { coupons: [cleaning, airConditioner] }),
  gift(unknownGift, '自選優惠券', { coupons: [cleaning, laundry], ticketMode: 3 }),
]
