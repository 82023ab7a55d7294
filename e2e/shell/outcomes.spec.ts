/*
 * Interrupts unfinished work with a push or a deep link and checks what the user gets to see. The
 * work is a visitor registration being sent, a towel order, or a sign-in that waits for its code.
 * A push is posted to the sandbox and its notice tapped, while a link is put into the location
 * hash. Depending on the state, the card wallet must open at once, open after the pass has shown,
 * or open only when a dialog is answered with leaving.
 */
import { expect, type Page } from '@playwright/test'
import { button, calls, currentPage, forgetCalls, goBack, inApp, startAs, startWithPushes, tab } from '../app.ts'
import { order } from '../homeservice/checkoutSteps.ts'
import { addItem, agreeAndGoOn, arriveAt, openStep, startOrder, step } from '../homeservice/orderSteps.ts'
import { enterPhone } from '../member/steps.ts'
import { test } from '../test.ts'

const push = { title: '提醒', message: '記得帶卡', additionalData: { FeatureName: 'Default', Details: {} } }
const cards = 'redezedavared://mCard'
/**
 * Changing only the hash loads no new document, so the running app has to deal with the link in
 * whatever state it is in.
 */
const follow = (page: Page, link: string) => page.evaluate((link) => (location.hash = link), link)
const cardWallet = (page: Page) => currentPage(page).getByRole('heading', { name: '行動卡夾' })

async function registerVisitor(page: Page, whileSending: () => Promise<unknown>) {
  await startWithPushes(page, 'zhihao', '/#/visitor/visitorRegistration/18030501')
  await currentPage(page).getByLabel('訪客/廠商名稱').fill('王伯伯')
  // The handler holds the registration open: the interruption runs once the request is under way,
  // and the request goes on a second later. Without the delay the answer could arrive before the
  // app has reacted to the push or link.
  await page.route('**/BookGuest/**', async (route) => {
    await whileSending()
    await page.waitForTimeout(1000)
    await route.continue()
  })
  await button(page, '確定登記').click()
}
const pass = (page: Page) => currentPage(page).getByRole('img', { name: /QR Code/ })

test('a notice that is tapped above a spinner waits until the outcome has shown', async ({ page }) => {
  const notice = button(page, push.message)
  await registerVisitor(page, async () => {
    const Details = { FeatureName: 'mCard' }
    await page.request.post('/sandbox/pushes', {
      data: { ...push, additionalData: { ...push.additionalData, Details } },
    })
    // dispatchEvent skips the check whether the element can be hit, so the tap reaches the notice
    // even while something covers it. An ordinary click would wait until the cover is gone.
    await notice.dispatchEvent('click')
  })
  await expect(pass(page)).toBeVisible()
  // The early tap must not have used up the notice. This ordinary click also needs it uncovered.
  await notice.click()
  await expect(cardWallet(page)).toBeVisible()
})

test('a link that is followed while a visitor is being registered lets the pass open first', async ({ page }) => {
  await registerVisitor(page, () => follow(page, cards))
  await expect(cardWallet(page)).toBeVisible()
  // One step back from the wallet lands on the pass, which shows that the pass was opened first
  // and the wallet on top of it.
  await goBack(page)
  await expect(pass(page)).toBeVisible()
})

test('a push asks before it closes an order in which something is chosen, but not once that is placed', async ({
  page,
}) => {
  const tapPush = async () => {
    const Details = { FeatureName: 'mCard' }
    const additionalData = { ...push.additionalData, Details }
    await page.request.post('/sandbox/pushes', { data: { ...push, additionalData } })
    await button(page, push.message).click()
  }
  const question = page.getByRole('dialog').filter({ hasText: '訂購尚未完成' })
  // The wait is set up together with the start of the order, so a response that comes early is not
  // missed.
  await Promise.all([page.waitForResponse('**/sandbox/pushes?*'), startOrder(page, 'orderTowels')])
  await expect(step(page)).toContainText('純棉小方巾')
  // Nothing is chosen yet, so the push leads straight to the wallet without a question.
  await tapPush()
  await expect(cardWallet(page)).toBeVisible()

  await openStep(page, 'serviceOption', 'orderTowels')
  await addItem(page, '純棉小方巾')
  await agreeAndGoOn(page)
  await arriveAt(page, '訂購人資料')
  // The record is cleared so that both checks below count from here: no read notification after
  // staying, exactly one after the push that is opened once the order is placed.
  await forgetCalls(page)
  await tapPush()
  await question.getByRole('button', { name: '留下' }).click()
  await expect(step(page)).toContainText('純棉小方巾 x 1')
  expect(await calls(page, '/NotificationBox/ReadNotification')).toEqual([]) // it waits in the message box

  await order(page)
  await expect(page.getByRole('dialog', { name: '您的訂單已成立！' })).toBeVisible()
  await tapPush()
  await expect(cardWallet(page)).toBeVisible()
  await expect(page.locator('#service-screen')).toBeHidden()
  expect(await calls(page, '/NotificationBox/ReadNotification')).toHaveLength(1)
  await button(page, '關閉').click() // what has become of the order

  await openStep(page, 'serviceOption', 'orderTowels')
  await addItem(page, '純棉小方巾')
  // A link has to ask the same question as a push; this time the answer is to leave.
  await follow(page, cards)
  await question.getByRole('button', { name: '離開並查看' }).click()
  await expect(cardWallet(page)).toBeVisible()
})

test('a push that opens nothing shows its text above an order, which stays', async ({ page }) => {
  await Promise.all([page.waitForResponse('**/sandbox/pushes?*'), startOrder(page, 'orderTowels')])
  await addItem(page, '純棉小方巾')
  // This additionalData replaces the whole default object, so the push carries no Details and
  // names no page to open.
  await page.request.post('/sandbox/pushes', { data: { ...push, additionalData: { FeatureName: 'tabletNotice' } } })
  await button(page, push.message).click()
  const text = page.getByRole('dialog', { name: '系統訊息' })
  await expect(text).toContainText(push.message)
  await text.getByRole('button', { name: '確定' }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(step(page).getByRole('button', { name: /購物清單 \$450/ })).toBeVisible()
})

// The first entry only completes the test title, and the phone number is what differs between the
// runs. Within the loop, step is that text and hides the imported helper of the same name.
for (const [step, phone] of [
  ['a sign-up', '0955123123'],
  ["a guest's sign-in", '0966012012'],
] as const)
  test(`a link asks before it ends ${step}`, async ({ page }) => {
    const question = page.getByRole('dialog', { name: '這個步驟還沒有完成' })
    await startAs(page, 'visitor')
    await expect(tab(page, '首頁')).toBeVisible()
    await inApp(page, async () => (await import('@/shell/router/screens')).loginScreenOpen())
    await enterPhone(page, phone)
    const code = page.getByRole('textbox', { name: '驗證碼' })
    await expect(code).toBeVisible()
    await follow(page, cards)
    await question.getByRole('button', { name: '留下' }).click()
    await expect(code).toBeVisible()
    // Staying once must not silence the question for the next link, even if it is the same one.
    await follow(page, cards)
    await question.getByRole('button', { name: '離開並查看' }).click()
    await expect(code).toHaveCount(0)
  })
