import { defineData } from '../../../area.ts'
import { Refusal } from '../../../endpoint.ts'
import { couponKinds, type CouponKind } from '../../../world/memberLedger.ts'
import { ordersIn } from '../../../world/orders.ts'
import type { SampleService } from '../../../world/services.ts'
import type { World } from '../../../world/world.ts'

/** Either an amount off, or the share that is left to pay: 85 is "85 折". */
interface Rule {
  minimum: number
  amount?: number
  percent?: number
}

interface SampleCode {
  about: string
  rule?: Rule
  /** Each member may order with it once. */
  isSingleUse?: boolean
  coupons?: CouponKind[]
  points?: number
  coins?: number
  /** The error code of every lookup. */
  refusal?: number
  /** The error code of an order with it, although the lookup accepts it. */
  orderRefusal?: number
}

/** None has 7 characters, the length of a referral code, and only enterprise codes have 10. */
export const sampleCodes = new Map<string, SampleCode>([
  ['HI100', { about: '折扣碼：滿 300 折 100', rule: { minimum: 300, amount: 100 } }],
  ['HOME85', { about: '折扣碼：滿 500 打 85 折', rule: { minimum: 500, percent: 85 } }],
  ['BIG800', { about: '折扣碼：滿 8,000 折 800', rule: { minimum: 8000, amount: 800 } }],
  ['FREE', { about: '折扣碼：最多折 3,000，每人一次', rule: { minimum: 0, amount: 3000 }, isSingleUse: true }],
  ['LAST1', { about: '折扣碼：成立訂單時剛好被用完', rule: { minimum: 0, amount: 50 }, orderRefusal: 404033 }],
  ['COUPON', { about: '禮物碼：兩張優惠券，每人一次', coupons: [couponKinds.anySmall, couponKinds.cleaning] }],
  ['MOBBO', { about: '禮物碼：Mobbo幣 150 點，每人一次', points: 150 }],
  ['BOTH', { about: '禮物碼：優惠券與 Mobbo幣，每人一次', coupons: [couponKinds.anySmall], points: 50 }],
  ['STAFF00300', { about: '企業點數 300 點，只能用一次', coins: 300 }],
  ['STAFF02000', { about: '企業點數 2,000 點，只能用一次', coins: 2000 }],
  ['TAKEN', { about: '禮物碼：已經領過', refusal: 411005 }],
  ['SOON', { about: '禮物碼：還沒開始', refusal: 411003 }],
  ['OVER', { about: '禮物碼：已經結束', refusal: 411004 }],
  ['GONE', { about: '禮物碼：已經領完', refusal: 411006 }],
  ['OTHER', { about: '折扣碼：不適用這項服務', refusal: 404030 }],
  ['PAUSED', { about: '禮物碼：停用', refusal: 411002 }],
  ['CLOSED', { about: '禮物碼：活動已撤回', refusal: 404036 }],
  ['BUSY', { about: '折扣碼：系統錯誤', refusal: 500000 }],
])

const referralRule: Rule = { minimum: 1000, amount: 150 }

/** The rule that an order's code has followed. */
export const ruleOf = (code: string) => sampleCodes.get(code)?.rule ?? referralRule

/** Who has redeemed which gift or enterprise code. */
export const redeemedIn = defineData((): { code: string; member: string }[] => [])

export function findCode(code: string) {
  const found = sampleCodes.get(code)
  if (!found) throw new Refusal(404008, '無效的代碼')
  if (found.refusal) throw new Refusal(found.refusal, '這個代碼目前無法使用')
  return found
}

/** The value of an enterprise code that nobody has redeemed. */
export function coinsOfCode(world: World, code: string) {
  const { coins } = findCode(code)
  if (!coins) throw new Refusal(404008, '無效的代碼')
  if (redeemedIn(world).some((each) => each.code === code)) throw new Refusal(409003, '此代碼已經被領取')
  return coins
}

/** The rule of a discount or referral code; undefined for a gift or enterprise code. A guest has no `member`. */
export function findRule(world: World, member: string | undefined, service: SampleService, code: string) {
  const usedCodes = ordersIn(world).flatMap((order) => (order.memberId === member && order.code?.code) || [])
  const ownerOf = (code: string) => world.people.find(({ referralCode }) => referralCode === code)
  const owner = ownerOf(code)
  if (owner) {
    if (owner.id === member) throw new Refusal(404021, '請勿輸入自己的推薦代碼')
    if (!service.hasReferralOffer) throw new Refusal(411066, '這項服務沒有推薦優惠')
    if (usedCodes.some(ownerOf)) throw new Refusal(404022, '推薦優惠每人只能使用一次')
    return { ...referralRule, isReferral: true }
  }
  const { rule, isSingleUse } = findCode(code)
  if (isSingleUse && usedCodes.includes(code)) throw new Refusal(404032, '已超過使用次數')
  return rule && { ...rule, isReferral: false }
}

/** Never more than the order, and rounded down to whole dollars. */
export function amountOff({ minimum, amount = 0, percent }: Rule, total: number) {
  if (total < minimum) return 0
  return percent ? Math.floor((total * (100 - percent)) / 100) : Math.min(amount, total)
}
