import { expect, type Locator, type Page } from '@playwright/test'
import { inApp, startAs } from '../app.ts'

type FirstStep = 'serviceOption' | 'serviceCheckout'

/** Starts another order in the running app. */
export const openStep = (page: Page, name: FirstStep, sample: string) =>
  inApp(
    page,
    async (first) => {
      const props = await (await import('@/sampleAddresses')).prepareSample(first.sample)
      await (await import('@/shell/router/screens')).serviceScreenOpen(first.name, props)
    },
    { name, sample },
  )

export async function startStep(page: Page, name: FirstStep, sample: string, person: string) {
  await startAs(page, person)
  await page.locator('#service-screen').waitFor({ state: 'attached' })
  await page.locator('.builder-splash').waitFor({ state: 'detached' })
  await openStep(page, name, sample)
}

/** Opens the option page in the service screen. `sample` is a function of `order.samples.ts`. */
export const startOrder = (page: Page, sample: string, person = 'yijun') =>
  startStep(page, 'serviceOption', sample, person)

/** Opens the checkout and waits until it has loaded. `sample` is a function of `checkout.samples.ts`. */
export async function startCheckout(page: Page, sample: string, person = 'yijun') {
  await startStep(page, 'serviceCheckout', sample, person)
  await expect(step(page).getByRole('button', { name: /確認訂購|確認諮詢/ })).toBeEnabled()
}

export const step = (page: Page) => page.locator('#service-screen .page-current')
export const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
export const dialog = (page: Page, name: string) => page.getByRole('dialog', { name, exact: true })

/** Waits until the step with this heading has slid in, so that the router takes the next navigation. */
export async function arriveAt(page: Page, heading: string) {
  await expect(step(page).getByRole('heading', { name: heading })).toBeVisible()
  await expect
    .poll(() => inApp(page, async () => (await import('@/shell/router/views')).frontRouter().allowPageChange))
    .toBe(true)
}

export async function addItem(page: Page, name: string, count = 1, options: string[] = []) {
  await button(page, `選購品項 ${name}`).click()
  const sheet = dialog(page, name)
  for (const option of options) await sheet.getByRole('radio', { name: option }).check()
  await sheet.getByRole('textbox', { name: '數量' }).tap()
  await page.keyboard.type(String(count))
  await sheet.getByRole('button', { name: '新增至購物清單' }).click()
  await expect(sheet).toBeHidden()
}

/** The error message at the top doesn't cover what it is about. */
export async function leavesFree(page: Page, marked: Locator) {
  const [tip, heading] = await Promise.all([page.locator('.top-tip').boundingBox(), marked.boundingBox()])
  expect(heading?.y).toBeGreaterThanOrEqual(tip ? tip.y + tip.height : NaN)
}

export const next = (page: Page) => step(page).getByRole('button', { name: '下一步' }).click()

export async function agreeAndGoOn(page: Page) {
  await next(page)
  await button(page, '同意').click()
}

/** What the checkout will be given. */
export const draftOf = (page: Page) =>
  inApp(page, async () => {
    const { orderData } = (await import('@/homeservice/parts/orderDraft')).useOrderDraftStore()
    const { orderTotals } = await import('@/homeservice/parts/money')
    const { category = [], selectedPromotionData = [] } = orderData?.optionData ?? {}
    return { ...(JSON.parse(JSON.stringify(orderData)) as object), ...orderTotals(category, selectedPromotionData) }
  })
