/*
 * Runs the option step of an order through a browser: picking variants and quantities, the cart
 * and its promotions, the hurdles before the next step, and the ways to leave. Tests begin with
 * `startOrder`, which takes the name of a prepared order and optionally a person, and then act
 * through visible labels. What the screen can't show is read from the order draft, the recorded
 * calls or local storage. Faults and routes that concern loading are set before `startOrder`,
 * since the requests go out while the step opens.
 */
import { expect } from '@playwright/test'
import { calls, inApp, refuseOnce, setFault } from '../app.ts'
import { test } from '../test.ts'
import { tapInTurn } from '../ui/touch.ts'
import {
  addItem,
  agreeAndGoOn,
  arriveAt,
  button,
  dialog,
  draftOf,
  leavesFree,
  next,
  startOrder,
  step,
} from './orderSteps.ts'

/**
 * The plain question on leaving, with no offer in it. Two tests expect it: when the host gives no
 * answer about an offer, and when a visitor has not read on yet.
 */
const leaveQuestion = '訂購尚未完成，離開此頁訂購資料將不會儲存，確定要離開嗎？'

test('two variants reach a tier, and the order carries the sums of the cart', async ({ page }) => {
  await startOrder(page, 'orderTowels')
  await addItem(page, '純棉毛巾組', 1, ['毛巾', '湖水綠'])
  // One towel does not reach a tier, so no price is struck through yet.
  await expect(page.locator('#optionListContainer s')).toHaveCount(0)

  await button(page, '選購品項 純棉毛巾組').click()
  const sheet = dialog(page, '純棉毛巾組')
  await sheet.getByRole('radio', { name: '浴巾' }).check()
  // The bath towel doesn't come in the colour chosen before. The old choice must not linger, so
  // the button stays disabled until a colour of the new variant is picked.
  await expect(sheet.getByRole('radio', { name: '湖水綠' })).toHaveCount(0)
  await expect(button(page, '新增至購物清單')).toBeDisabled()
  await sheet.getByRole('radio', { name: '霧灰' }).check()
  // The second piece reaches the tier, which takes 30 off a piece: 690 - 30 = 660. The button
  // shows this before the piece is in the cart.
  await button(page, '新增至購物清單 ($660)').click()
  await expect(page.locator('#optionListContainer s')).toHaveText(['$390 - $690', '$450'])

  await button(page, /購物清單 \$1,050/).click()
  const cart = dialog(page, '購物清單')
  // Sum, discount and total: 420 + 690 = 1,110, less 2 × 30, makes 1,050. Both variants count
  // towards the same tier.
  await expect(cart.getByRole('definition')).toHaveText(['$1,110', '- $60', '$1,050'])
  await cart.getByRole('button', { name: '浴巾 , 霧灰' }).click()
  await sheet.getByRole('textbox', { name: '數量' }).fill('9')
  await button(page, '更新至購物清單 ($2,520)').click() // the item's limit of 5 leaves room for 4
  // This line holds a single piece, so taking one away removes it and asks first. Four bath towels
  // remain: 4 × 690 = 2,760, less 4 × 60 at the higher tier, makes 2,520.
  await cart.getByRole('button', { name: '減少' }).first().click()
  await button(page, '確定').click()
  await expect(cart.getByRole('definition')).toHaveText(['$2,760', '- $240', '$2,520'])

  await cart.getByRole('button', { name: '下一步' }).click()
  await expect(page.getByText('請先同意服務條款')).toBeVisible()
  // Agreeing in this message also goes on to the next step, without a second tap on the cart's
  // button.
  await button(page, '同意').click()
  await arriveAt(page, '訂購人資料')
  expect(await draftOf(page)).toMatchObject({
    priceTotal: 2520,
    optionData: { selectedPromotionData: [{ totalDiscount: 240 }, { totalDiscount: 0 }] },
  })

  // From here on the shop's host fails, so the total after going back and forth has to come from
  // what the app already holds.
  await setFault(page, 'ecommerce', 'error')
  await page.goBack()
  await arriveAt(page, '毛巾與浴巾')
  await next(page)
  await arriveAt(page, '訂購人資料')
  expect(await draftOf(page)).toMatchObject({ priceTotal: 2520 })
})

test('every quick tap on a stepper counts', async ({ page }) => {
  await startOrder(page, 'orderTowels')
  await button(page, '選購品項 天然洗衣皂').click()
  const quantity = page.getByRole('textbox', { name: '數量' })
  await expect(quantity).toBeInViewport({ ratio: 1 })
  await button(page, '增加').click({ trial: true }) // waits until the sheet takes taps
  // The quantity starts at 1, so four taps must end at 5. A tap that is swallowed while the
  // previous one is handled would leave it lower.
  await tapInTurn(Array(4).fill(button(page, '增加')))
  await expect(quantity).toHaveValue('5')
  await button(page, /^新增至購物清單/).click()

  await button(page, /購物清單 \$/).click()
  const cart = dialog(page, '購物清單')
  // The single click comes first because it waits for the cart to take taps. Then 5 - 1 - 2 = 2.
  await cart.getByRole('button', { name: '減少' }).click()
  await tapInTurn(Array(2).fill(cart.getByRole('button', { name: '減少' })))
  await expect(cart.getByRole('group').getByRole('status')).toHaveText('2')
})

test('missing choices and the minimum spend stop the next step', async ({ page }) => {
  await startOrder(page, 'orderKitchenCleaning')
  await next(page)
  await expect(page.getByText('有項目未填完整')).toBeVisible()
  await addItem(page, '一字型廚房')
  // The first item comes to 2,400, which is 600 short of the minimum of 3,000. The step therefore
  // refuses again, now for the amount and no longer for a missing choice.
  await expect(page.getByText('還差$600即可成立訂單')).toBeVisible()
  await next(page)
  await expect(page.getByText('單筆訂單結帳金額須滿 $3000 才能成立')).toBeVisible()
  await addItem(page, '抽油煙機拆洗')
  await agreeAndGoOn(page)
  await arriveAt(page, '期望服務日期')
})

test('the message about a missing choice leaves its title free', async ({ page }) => {
  await startOrder(page, 'orderCleaning')
  await next(page)
  await leavesFree(page, step(page).getByRole('heading', { name: '清潔方案' }))
})

test('a repeated order says that the service has changed, and gets its promotion', async ({ page }) => {
  await startOrder(page, 'orderAgain')
  await expect(page.getByText('部分服務項目有異動，請確認選項')).toBeVisible()
  await expect(button(page, /購物清單 \$4,000/)).toBeVisible()
})

test('a member who asks for advice on leaving gets a consultation', async ({ page }) => {
  await startOrder(page, 'orderAirConditioner', 'zhihao')
  // Scrolling to the terms counts as having read on. Without it, going back would bring the plain
  // question instead of the offer of advice.
  await page.getByRole('checkbox', { name: '服務條款' }).scrollIntoViewIfNeeded()
  await page.goBack()
  await button(page, '服務諮詢').click()
  await expect(page.locator('#service-screen')).toBeHidden()
  // Polled because the screen may close before the call is recorded. The array must match in
  // length too, so a second request for a consultation would fail the test.
  await expect
    .poll(() => calls(page, '/v2/PlatformConsultation/SetPlatformConsultation'))
    .toMatchObject([{ status: 200 }])
})

test('options that fail to load can be loaded again', async ({ page }) => {
  const refusal = { Status: 0, Data: null, ErrorMessage: { Code: 500000, Description: '' } }
  // The refusal arrives as a successful HTTP response whose body has `Status: 0`. It is used up
  // after one request, so the retry reaches the host.
  await page.route('**/GetGroupDetailByHasPromotionTag*', (route) => route.fulfill({ json: refusal }), { times: 1 })
  await startOrder(page, 'orderCleaning')
  await button(page, '再試一次').click()
  await expect(button(page, '選購品項 4 小時全室清潔')).toBeVisible()
})

test('an order whose promotions fail to load says so and ends', async ({ page }) => {
  await refuseOnce(page, '/hosts/ecommerce/api/Promotion/GetPromotionDataByServiceId')
  await startOrder(page, 'orderTowels')
  await expect(page.getByText('發生了些錯誤')).toBeVisible()
  await expect(page.locator('#service-screen')).toBeHidden()
})

test("a consultation's answers go straight to the checkout", async ({ page }) => {
  await startOrder(page, 'askAboutCleaning')
  await page.getByRole('radio', { name: '價格與方案' }).check()
  await page.getByRole('textbox', { name: '問題說明' }).fill('週末可以嗎')
  await next(page)
  await expect(page.getByRole('group', { name: '問題詢問' })).toContainText(/價格與方案.*週末可以嗎/)
  // Both the chosen topic and the typed note must end up in the draft, as three entries in this
  // order.
  expect(await draftOf(page)).toMatchObject({
    isPlatformConsultation: true,
    optionData: { category: [{ category_option: 2 }, { category_option: 4 }, { optionNote: '週末可以嗎' }] },
  })
})

test('a member who leaves a filled cart is offered the gift, also after the next step, and stays after taking it', async ({
  page,
}) => {
  await startOrder(page, 'orderTowels', 'zhihao')
  await button(page, '選購品項 天然洗衣皂').click()
  await expect(dialog(page, '天然洗衣皂')).toBeVisible()
  // Going back while an item's sheet is open closes the sheet alone; the order stays and nothing
  // is asked.
  await page.goBack()
  await expect(page.getByRole('dialog')).toHaveCount(0)

  await addItem(page, '純棉小方巾')
  await agreeAndGoOn(page)
  await arriveAt(page, '訂購人資料')
  // The first step back leads from the checkout to the options, and the second one leaves the
  // order and brings the offer. The cart must count as filled even after that detour.
  await page.goBack()
  await arriveAt(page, '毛巾與浴巾')
  await page.goBack()
  await button(page, '馬上領取！').click()
  await expect(page.getByText('優惠券已存入您的帳戶！')).toBeVisible()
  await button(page, '繼續訂購').click()
  await expect(button(page, /購物清單 \$450/)).toBeVisible()
})

test('leaving takes seconds at most, however long the host takes', async ({ page }) => {
  await startOrder(page, 'orderTowels', 'zhihao')
  await expect(button(page, '選購品項 天然洗衣皂')).toBeVisible()
  // The handler neither answers nor aborts, so the request hangs for good. The app has to give up
  // waiting by itself and fall back to the plain question.
  await page.route('**/GetServiceAccountRetainCondition*', () => {})
  await page.goBack()
  await expect(page.locator('.device-spinner')).toBeVisible()
  await expect(page.getByText(leaveQuestion)).toBeVisible()
})

test('a visitor is offered help only after reading on, and a declined offer is remembered', async ({ page }) => {
  await startOrder(page, 'orderCleaning', 'visitor')
  await arriveAt(page, '清潔方案')
  await page.goBack()
  await expect(page.getByText(leaveQuestion)).toBeVisible()
  await button(page, '取消').click()

  await page.getByRole('checkbox', { name: '服務條款' }).scrollIntoViewIfNeeded()
  await expect(page.getByRole('tab', { name: '加購項目' })).toBeVisible()
  // Tries again as a whole, since a tap that comes too early has no effect. The short timeout
  // inside leaves time for further attempts.
  await expect(async () => {
    await step(page).getByRole('button', { name: '返回' }).click() // ignored within a second of the last
    await expect(button(page, '加入DovrinLINE@')).toBeVisible({ timeout: 1000 })
  }).toPass()
  await button(page, '離開').click()
  await expect(page.locator('#service-screen')).toBeHidden()
  // The declined offer is stored on the device. If nothing was stored, the empty object makes the
  // comparison fail with a readable difference.
  expect(await page.evaluate(() => JSON.parse(localStorage.getItem('regainData') ?? '{}') as object)).toMatchObject({
    leaveTimes: [{ type_id: 130, page: 'serviceOption', type: 'Consultation' }],
  })
})

// The person belongs to the case: the last two refusals depend on who opens the service, as their
// messages show. The message is part of the test's name, which keeps the names distinct.
for (const [sample, person, message] of [
  ['orderClosedById', 'yijun', '服務已下架'],
  ['orderRedirectedById', 'yijun', '服務已變更'],
  ['orderUncoveredById', 'guanting', '您的開通社區尚未開放此服務'],
  ['orderParcelById', 'visitor', 'Dovrin社區專屬服務'],
] as const) {
  test(`a service opened by its id is refused with "${message}"`, async ({ page }) => {
    await startOrder(page, sample, person)
    await expect(page.getByText(message)).toBeVisible()
    await expect(page.locator('#service-screen')).toBeHidden()
  })
}

test('an order that is started while the last one is sliding out is kept', async ({ page }) => {
  await startOrder(page, 'orderAgain')
  await expect(button(page, /購物清單 \$4,000/)).toBeVisible()
  const [left, started] = await inApp(page, async () => {
    const { serviceScreenClose, serviceScreenOpen } = await import('@/shell/router/screens')
    const store = (await import('@/backend/store/appStore')).useAppStore()
    const draft = (await import('@/homeservice/parts/orderDraft')).useOrderDraftStore()
    const screen = document.querySelector('#service-screen')
    // Listens before the screen is closed, so that the event can't be missed.
    const slidOut = new Promise((resolve) => screen?.addEventListener('loginscreen:closed', resolve))
    serviceScreenClose()
    // Read right after closing, while the screen still slides: the old draft must be gone at once.
    // If it were emptied at the end of the slide, the clean-up could take the new order with it.
    const left = draft.orderData
    store.setServiceDataIntroData({ service_id: 501 })
    await slidOut // the order button asks the carrier first
    await serviceScreenOpen()
    // The service set during the slide must still be there once the screen has closed and opened
    // again.
    return [left, store.serviceData.introData?.service_id]
  })
  expect({ left, started }).toEqual({ left: null, started: 501 })
  await arriveAt(page, '包裹尺寸')
  // The old order had a filled cart, so a cart button here would mean that its items had leaked
  // into the new order.
  await expect(button(page, /購物清單/)).toHaveCount(0)
})
