/*
 * Checks the discount engine and its coupon popup together, from entering the page to what an
 * order request would carry. A shared `total` and list of coupons drive fake lookups that compute
 * their answers from the amount they are asked for, so a wrong order of code, coupon and points
 * shows up in the result. Many tests change `total`, wait until the engine has settled and compare
 * code, coupon id, points and the amount left to pay. Since this state is shared, it is reset
 * before each test, and the scope is stopped after it.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope, ref, type EffectScope } from 'vue'
import type { CodeValue, TicketRow } from '@/backend/endpoints/discounts'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { ApiFailure } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $confirm, $showToast, alertAndWait } from '@/shell/dialogs/dialogs'
import { showOverlay } from '@/shell/dialogs/showOverlay'
import { showToptip } from '@/ui/topTip'
import { discountFields } from './couponData'
import { orderDiscountCalls, quotationDiscountCalls } from './discountCalls'
import type { DiscountHost } from './discountContext'
import { useCouponPopup } from './useCouponPopup'
import { useDiscounts } from './useDiscounts'

// Vitest hoists these above the imports. The automatic mocks return undefined, so `$confirm` gets
// its answer from `answerQuestions`.
vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/shell/dialogs/showOverlay')
vi.mock('@/shell/reports')
vi.mock('@/ui/topTip')

const DiscountRule = { DiscountAmount: 0, DiscountPercent: 0, MinimumConsumptionAmount: 0 }
const off = (DiscountAmount: number) => ({ DiscountAmount, DiscountRule })
const refusal = (Code: number) =>
  new ApiFailure(400, new Headers(), { Status: 0, Data: null, ErrorMessage: { Code, Description: '' } })

/**
 * The answers depend on the amount asked about: TENTH takes 100 off 1000, but nothing off 400,
 * which is below its 500.
 */
const codes: Record<string, (amount: number) => CodeValue> = {
  TENTH: (amount) => ({ NormalDiscount: off(amount >= 500 ? amount / 10 : 0) }),
  HALF: (amount) => ({ NormalDiscount: off(amount / 2) }),
  ALL: (amount) => ({ NormalDiscount: off(amount) }),
  FRIEND7: () => ({ RecommendDiscount: off(150) }),
  GIFT: () => ({ GiftDiscount: { Tickets: [{ Id: 2, Name: '', Description: '', ValidDueTo: '' }] } }),
}

/**
 * The instance id is ten times the id, so a mixed-up id shows: coupon 1 appears as 10 in the
 * outcome. `minimum` is the fake's own field, the amount from which the coupon is listed.
 */
const coupon = (Id: number, OrderDiscount: number, minimum = 0) => ({
  ...({ Id, TicketInstanceId: Id * 10, OrderDiscount, Name: '', Desc: '', ValidDue: '' } satisfies TicketRow),
  minimum,
})

let coupons: ReturnType<typeof coupon>[]
let scope: EffectScope
const total = ref(0)
/**
 * An unknown code that is a number is refused with that number as error code, so typing 404021
 * picks the refusal; other text gives 404008. Points are capped at 1000 and at the amount asked
 * for.
 */
const calls = {
  code: vi.fn((code: string, amount: number) =>
    codes[code] ? Promise.resolve(codes[code](amount)) : Promise.reject(refusal(Number(code) || 404008)),
  ),
  coupons: vi.fn((amount: number) => Promise.resolve(coupons.filter(({ minimum }) => minimum <= amount))),
  points: vi.fn((amount: number) =>
    Promise.resolve({ hasPoints: true, CanUseBonusAmount: Math.min(1000, amount), CanUseEnterpriseAmount: 0 }),
  ),
}

const signIn = (isMember: boolean) => vi.spyOn(useAppStore(), 'loginStatus', 'get').mockReturnValue(isMember)
const answerQuestions = (isAccepted: boolean) => vi.mocked($confirm).mockResolvedValue(isAccepted)

/**
 * Builds the engine without starting it, so that a test can restore a snapshot first.
 */
function create(more: Partial<DiscountHost> = {}) {
  const host: DiscountHost = {
    calls,
    priceTotal: () => total.value,
    serviceTypeId: () => 130,
    hasPromotion: () => false,
    promotions: () => [],
    isPhoneValidate: () => true,
    scrollToArea: vi.fn(),
    ...more,
  }
  const made = scope.run(() => {
    const discounts = useDiscounts(host)
    return { discounts, popup: useCouponPopup(discounts) }
  })
  if (!made) throw new Error('The scope has ended')
  const { discounts } = made
  return {
    ...made,
    box: () => discounts.state.discountCode,
    /** The code, coupon and points of the order request, and the amount to pay. */
    outcome: () => {
      // 130 is a service type that takes enterprise coins, whatever type the host gives.
      const { DiscountCode, TicketInstanceId, BonusUsed } = discountFields(discounts.serviceCouponData, 130)
      return [DiscountCode, TicketInstanceId, BonusUsed, discounts.amounts.discountPrice]
    },
    type: (code: string) => {
      discounts.state.discountCode.input = code
      return discounts.confirmCode()
    },
  }
}

async function started(more: Partial<DiscountHost> = {}, linkCode = '') {
  const made = create(more)
  await made.discounts.start(linkCode)
  return made
}

beforeEach(() => {
  vi.clearAllMocks()
  scope = effectScope()
  total.value = 1000
  coupons = [coupon(1, 200, 800), coupon(2, 50)]
  signIn(true)
  answerQuestions(true)
})
// Ends the watchers, or the next reset of `total` would set off checks in the page of an earlier
// test.
afterEach(() => scope.stop())

describe('entering', () => {
  // HALF leaves 500, too little for coupon 1 with its minimum of 800, so coupon 2 is chosen: 1000
  // - 500 - 50 = 450. TOOLONG8 is dropped without an alert, and coupon 1 leaves 800.
  it.each([
    ['', ['', 10, null, 800]],
    ['HALF', ['HALF', 20, null, 450]],
    ['TOOLONG8', ['', 10, null, 800]],
  ])('with the link code "%s" chooses the first coupon that is left and leaves the points off', async (code, want) => {
    const { outcome } = await started({}, code)
    expect(outcome()).toEqual(want)
    expect(alertAndWait).not.toHaveBeenCalled()
  })

  it('alerts about a refused link code and puts it in the box', async () => {
    const { outcome, box } = await started({}, 'WRONG')
    expect([outcome()[0], box().input]).toEqual(['', 'WRONG'])
    expect(alertAndWait).toHaveBeenCalledOnce()
  })

  it("doesn't call a link code unusable because the host fails", async () => {
    calls.code.mockRejectedValueOnce(refusal(500_001)).mockRejectedValueOnce(refusal(500_001))
    const { box } = await started({}, 'HALF')
    expect(box().input).toBe('HALF')
    expect(alertAndWait).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ alertText: '使用失敗，請稍候再試' }))
  })

  it('looks nothing up where the discounts are hidden', async () => {
    await started({ isShown: () => false }, 'HALF')
    expect(Object.values(calls).map(({ mock }) => mock.calls.length)).toEqual([0, 0, 0])
  })

  // TENTH at 2000 takes 200 and coupon 1 another 200, which leaves 1600. At 400 the code takes
  // nothing off and goes, and only coupon 2 is listed, which leaves 350. An unchanged total needs
  // no new lookup.
  it.each([
    [1000, 0, ['TENTH', 10, null, 700]],
    [2000, 1, ['TENTH', 10, null, 1600]],
    [400, 1, ['', 20, null, 350]],
  ])('again with a total of %i looks the code up %i times', async (newTotal, lookups, want) => {
    // The first page has a fixed total, because it is still alive in the same scope and would
    // otherwise look the code up as well when `total` changes.
    const snapshot = (await started({ priceTotal: () => 1000 }, 'TENTH')).discounts.snapshot()
    calls.code.mockClear()
    total.value = newTotal
    const { discounts, outcome } = create()
    discounts.restore(snapshot)
    await discounts.start()
    expect(outcome()).toEqual(want)
    expect(calls.code).toHaveBeenCalledTimes(lookups)
  })
})

describe('a changed total', () => {
  it('limits points that were off, and brings no removed coupon back', async () => {
    const { discounts, outcome } = await started()
    discounts.removeCoupon()
    total.value = 300
    await discounts.settled()
    discounts.switchPoints(true)
    expect(outcome()).toEqual(['', null, 300, 0])
  })

  it('is followed even when it changes again during the check', async () => {
    const { discounts, outcome } = await started({}, 'TENTH')
    // The total changes in the middle of the check for 2000, whose single point must not last. The
    // check for 3000 gives 3000 - 300 - 200 = 2500, of which 1000 points leave 1500.
    calls.points.mockImplementationOnce(() => {
      total.value = 3000
      return Promise.resolve({ hasPoints: true, CanUseBonusAmount: 1, CanUseEnterpriseAmount: 0 })
    })
    discounts.switchPoints(true)
    total.value = 2000
    await discounts.settled()
    expect(outcome()).toEqual(['TENTH', 10, 1000, 1500])
  })

  it('is followed when it changes and changes back while a typed code is checked', async () => {
    const { discounts, type, outcome } = await started()
    // The total is back at 1000 before the coupons arrive. An amount kept from 2000 would make the
    // code take 200 off instead of 100.
    calls.coupons.mockImplementationOnce(() => {
      total.value = 1000
      return Promise.resolve(coupons)
    })
    const typed = type('TENTH')
    total.value = 2000
    await typed
    await discounts.settled()
    expect(outcome()).toEqual(['TENTH', 10, null, 700])
  })

  it('is checked at the next entry if the page was left during the check', async () => {
    const first = await started({}, 'TENTH')
    // A lookup that never settles keeps the first page in the middle of its check, so the snapshot
    // still holds the code's amount for 1000.
    calls.code.mockReturnValueOnce(new Promise(() => {}))
    total.value = 2000
    await flushPromises()
    const { discounts, outcome } = create()
    discounts.restore(first.discounts.snapshot())
    await discounts.start()
    expect(outcome()).toEqual(['TENTH', 10, null, 1600])
  })

  it("doesn't bring back a coupon that is removed during the check", async () => {
    const { discounts, outcome } = await started()
    // Removes the coupon while `checkCoupon` waits for the list; it must then leave the choice
    // empty although the list has usable coupons.
    calls.coupons.mockImplementationOnce(() => {
      discounts.removeCoupon()
      return Promise.resolve(coupons)
    })
    total.value = 2000
    await discounts.settled()
    expect(outcome()).toEqual(['', null, null, 2000])
  })

  it('replaces a coupon that has become larger than the order', async () => {
    // Neither coupon has a minimum, so the fake still lists the one of 200 at a total of 150, and
    // only the check against the amount sorts it out.
    coupons = [coupon(1, 200), coupon(2, 50)]
    const { discounts, outcome } = await started()
    total.value = 150
    await discounts.settled()
    expect(outcome()).toEqual(['', 20, null, 100])
  })

  it('caps the points when they fail to load', async () => {
    const { discounts, outcome } = await started()
    discounts.switchPoints(true)
    // The 800 points loaded at the start are cut to the 250 that coupon 2 leaves of 300.
    calls.points.mockRejectedValueOnce(refusal(500000))
    total.value = 300
    await discounts.settled()
    expect(outcome()).toEqual(['', 20, 250, 0])
  })
})

describe('checked again before an order', () => {
  // Only a refusal removes the code: 1000 - 200 = 800. An answer of 20 gives 1000 - 20 - 200 =
  // 780, and after a failure the earlier 100 still counts.
  it.each([
    ['takes off what it does by now', () => Promise.resolve({ NormalDiscount: off(20) }), ['TENTH', 10, null, 780]],
    ['leaves if it is refused', () => Promise.reject(refusal(404030)), ['', 10, null, 800]],
    ['stays if the host fails', () => Promise.reject(refusal(500000)), ['TENTH', 10, null, 700]],
  ])('a code %s', async (_, answer, want) => {
    const { discounts, outcome } = await started({}, 'TENTH')
    calls.code.mockImplementationOnce(answer)
    discounts.recheck()
    await discounts.settled()
    expect(outcome()).toEqual(want)
  })
})

describe('a typed code', () => {
  it('asks before it replaces a code of the other kind only', async () => {
    // Without coupons, HALF can't raise the question about a coupon that becomes unusable, so the
    // one question counted is that for the referral code.
    coupons = []
    const { type, outcome } = await started({}, 'TENTH')
    answerQuestions(false)
    await type('HALF')
    await type('FRIEND7')
    expect($confirm).toHaveBeenCalledOnce()
    expect(outcome()[0]).toBe('HALF')
  })

  // ALL leaves nothing for the coupon or the points. If the buyer declines, the code goes and both
  // stay: 1000 - 200 - 800 = 0.
  it.each([
    [true, ['ALL', null, null, 0]],
    [false, ['', 10, 800, 0]],
  ])('asks once when it makes both the coupon and the points unusable: %s', async (isAccepted, want) => {
    const { discounts, type, outcome } = await started()
    discounts.switchPoints(true)
    answerQuestions(isAccepted)
    await type('ALL')
    expect($confirm).toHaveBeenCalledOnce()
    expect(outcome()).toEqual(want)
  })

  it('makes the points usable again when it replaces a code that left nothing to pay', async () => {
    const { discounts, type } = await started({}, 'ALL')
    await type('HALF')
    // ALL had disabled the points. The 500 also shows that no coupon was chosen along the way, as
    // coupon 2 would leave 450.
    expect(discounts.serviceCouponData.bonus).toMatchObject({ state: 'notuse', point: { CanUseBonusAmount: 500 } })
  })

  it('is taken back with the earlier one when the buyer declines, and the earlier one can be typed again', async () => {
    const { type, outcome, box } = await started({}, 'TENTH')
    await type('TENTH')
    expect(box().showText).toBe('優惠已套用')
    answerQuestions(false)
    // HALF leaves 500, below the minimum of the chosen coupon 1, so the buyer is asked. Declining
    // removes HALF and also TENTH, which it had replaced.
    await type('HALF')
    expect([...outcome(), box().input]).toEqual(['', 10, null, 800, 'HALF'])
    await type('TENTH')
    expect(outcome()).toEqual(['TENTH', 10, null, 700])
  })

  // A failure shows a toast and leaves the code unconfirmed; a refusal explains itself at the box
  // and doesn't. TENTH is refused since 400 is below its 500.
  it.each([
    ['404021', '請勿輸入自己的推薦代碼', undefined],
    ['500000', '', '使用失敗，請稍候再試'],
    ['TENTH', '當前訂單金額不滿足折扣條件', undefined],
  ])('%s is refused and stays in the box', async (input, showText, toast) => {
    total.value = 400
    const { discounts, type, box } = await started()
    await type(input)
    expect(box()).toEqual({ input, validation: false, showText })
    expect(discounts.hasUnconfirmedCode).toBe(!showText)
    expect(vi.mocked($showToast).mock.lastCall?.[0]).toBe(toast)
  })

  it('chooses the coupon of a gift, and fits the points to it', async () => {
    const { discounts, type, outcome } = await started()
    discounts.removeCoupon()
    discounts.switchPoints(true)
    await type('GIFT')
    // The gift's ticket has id 2, which is matched to instance 20. It takes 50 off, and the points
    // cover the other 950.
    expect(outcome()).toEqual(['', 20, 950, 0])
    expect(showOverlay).toHaveBeenCalledOnce()
  })

  it('is looked up once on a double tap, and shows nothing after the page has gone', async () => {
    const { type } = await started()
    calls.code.mockImplementationOnce(() => {
      scope.stop()
      return Promise.resolve({ NormalDiscount: off(400) })
    })
    await Promise.all([type('HALF'), type('HALF')])
    expect(calls.code).toHaveBeenCalledOnce()
    expect($showToast).not.toHaveBeenCalled()
  })
})

describe('a guest', () => {
  beforeEach(() => {
    signIn(false)
    fakeBackEnd({ GetEnterpriseCoinDiscountCode: () => success({ VirtualAmount: 600 }) })
  })

  it("adds enterprise codes up, capped at what is left, and doesn't keep them after signing in", async () => {
    const { discounts, type } = await started({ canUseEnterpriseCoin: () => true })
    // The repeated code counts once: 2 × 600 = 1200, capped at 1000. At 1500 the full 1200 count
    // again and leave 300.
    for (const code of ['STAFF00001', 'STAFF00001', 'STAFF00002']) await type(code)
    expect(discounts.serviceCouponData.bonus.enterpriseCodes).toEqual(['STAFF00001', 'STAFF00002'])
    expect(discounts.enterpriseCoins).toBe(1000)
    total.value = 1500
    await discounts.settled()
    expect(discounts.amounts.discountPrice).toBe(300)
    signIn(true)
    await discounts.afterSignIn()
    expect(discounts.amounts.discountPrice).toBe(1500)
  })

  // At 400 the first code is capped to 400. Adding the second to that would give 1000 coins and
  // leave 500 of 1500, while the full 1200 leave 300.
  it('adds a second code to all coins of the first, also if the order was too small for those', async () => {
    const { discounts, type } = await started({ canUseEnterpriseCoin: () => true })
    total.value = 400
    await discounts.settled()
    for (const code of ['STAFF00001', 'STAFF00002']) await type(code)
    total.value = 1500
    await discounts.settled()
    expect(discounts.amounts.discountPrice).toBe(300)
  })

  it("can't lower the total of an order that would be sent without the coins", async () => {
    const { discounts, type } = await started({ canUseEnterpriseCoin: () => true, serviceTypeId: () => 131 })
    await type('STAFF00001')
    expect([discounts.amounts.discountPrice, discounts.serviceCouponData.bonus.enterpriseCodes]).toEqual([1000, []])
  })

  it.each([
    ['STAFF00001', '本服務不適用企業點數折抵！'],
    ['FRIEND7', '請先進行手機驗證'],
  ])("can't use %s", async (code, tip) => {
    const { type, outcome } = await started({ isPhoneValidate: () => false })
    await type(code)
    expect(showToptip).toHaveBeenCalledExactlyOnceWith(tip)
    expect(outcome()[3]).toBe(1000)
  })
})

describe('the coupon popup', () => {
  // `prepare` runs after the start, so an answer queued there goes to the popup's own request and
  // not to that of the entry.
  async function opened(prepare: (made: ReturnType<typeof create>) => unknown, more: Partial<DiscountHost> = {}) {
    const made = await started(more)
    await prepare(made)
    made.discounts.openCouponPopup()
    await flushPromises()
    return made
  }

  it('clears a choice that is no longer listed, also when the list is empty', async () => {
    const { popup, outcome } = await opened(() => (coupons = []))
    expect(outcome()[1]).toBe(10)
    popup.confirmCouponData()
    expect(outcome()).toEqual(['', null, null, 1000])
  })

  // Compared with the order of 1000, 999 leaves 1 to pay and is suggested. At 1000 nothing is, not
  // even the second coupon of 50.
  it.each([
    [999, 30],
    [1000, undefined],
  ])('with nothing chosen, suggests a first coupon of %i only if it leaves something to pay', async (amount, id) => {
    coupons = [coupon(3, amount), coupon(2, 50)]
    const { popup } = await opened(({ discounts }) => discounts.removeCoupon())
    expect(popup.chosen.value?.TicketInstanceId).toBe(id)
  })

  it('asks before it discards a changed choice', async () => {
    const { discounts, popup, outcome } = await opened(() => undefined)
    for (const row of popup.list.value.slice(1)) popup.selectCoupon(row)
    answerQuestions(false)
    await popup.closePage()
    expect(discounts.state.serviceCouponPopupSwitch).toBe(true)
    answerQuestions(true)
    await popup.closePage()
    expect([discounts.state.serviceCouponPopupSwitch, outcome()[1]]).toEqual([false, 10])
  })

  it('closes when the coupons fail to load', async () => {
    const { discounts } = await opened(() => calls.coupons.mockRejectedValueOnce(refusal(500000)))
    expect(discounts.state.serviceCouponPopupSwitch).toBe(false)
    expect($showToast).toHaveBeenCalledWith('取得優惠券失敗，請稍後再試')
  })

  it('has none to offer if each would take off more than the order costs', async () => {
    coupons = [coupon(1, 1200)]
    const { discounts } = await started()
    expect(await discounts.hasUnusedCoupon()).toBe(false)
    // A coupon equal to the total does count here, unlike in the popup's suggestion.
    total.value = 1200
    expect(await discounts.hasUnusedCoupon()).toBe(true)
  })

  it('offers none under a promotion that forbids coupons, and none is chosen', async () => {
    const promotions = () => [{ IsCombineDiscountTicket: false }] as ReturnType<DiscountHost['promotions']>
    const { discounts, popup, outcome } = await opened(() => undefined, { promotions })
    expect([popup.list.value, outcome()[1], await discounts.hasUnusedCoupon()]).toEqual([[], null, false])
    expect(calls.coupons).not.toHaveBeenCalled()
  })
})

// The code takes 100 and the coupon 200, so points are asked for 700, and 300 of them leave 400.
it("works on a quotation with the quotation's calls", async () => {
  const { to } = fakeBackEnd({
    '/7/Quotation/8/GetIntegrateDiscountCode': () => success({ NormalDiscount: off(100) }),
    '/7/Quotation/8/CanUseTickets': () => success({ Tickets: [{ TicketId: 1, TicketInstanceId: 11, Discount: 200 }] }),
    '/7/Quotation/8/CanUseBonus': () => success({ CustomerBonusAmount: 300, CanUseBonusAmount: 300 }),
  })
  const { discounts, outcome } = await started({ calls: quotationDiscountCalls(7, 8) }, 'ANY')
  discounts.switchPoints(true)
  expect(outcome()).toEqual(['ANY', 11, 300, 400])
  expect(to('CanUseBonus')[0]?.url).toContain('OrderAmount=700')
})

// Type 130 sends 100 points and 600 coins, which leaves 300 of 1000. Type 131 sends no coins, so
// only the 100 points come off.
it.each([
  ['takes enterprise coins', 130, [100, 600], 300],
  ['takes none', 131, [100, null], 900],
])('lowers the total by what the order is sent with, for a service that %s', async (_, type, sent, left) => {
  fakeBackEnd({
    '/TicketAvailableForService': () => success([]),
    '/GetOrderMaxBonus': () =>
      success({
        PersonalBonus: { BonusSum: 100 },
        PersonalEnterpriseCoin: { Amount: 600 },
        BonusResult: { BonusAmount: 100 },
        EnterpriseCoinResult: { CoinAmount: 600 },
      }),
  })
  const { discounts } = await started({ calls: orderDiscountCalls(7, type), serviceTypeId: () => type })
  discounts.switchPoints(true)
  // `outcome` can't be used here, as it fixes the type at 130.
  const { BonusUsed, EnterPriseCoinUsed } = discountFields(discounts.serviceCouponData, type)
  expect([BonusUsed, EnterPriseCoinUsed]).toEqual(sent)
  expect(discounts.amounts.discountPrice).toBe(left)
})
