/*
 * Keeps an unfinished service order waiting while pushes, links, web pages, other tabs or a
 * sign-in bring something else on top of it. Tests fill an order through startCleaning or
 * startCheckout, cover it, then go back step by step. isOrdering decides whether the order is
 * still the same one. Since the way back runs through real navigation, the backward steps in a
 * test mirror what was opened before them, so adding a screen means adding its step back.
 */
import { expect, type Page } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { act, button, currentPage, goBack, inApp, tab } from '../app.ts'
import { answer, dialog, isOn } from '../community/dialogSteps.ts'
import { addItem, startCheckout, startOrder, step } from '../homeservice/orderSteps.ts'
import { enterPhone, press } from '../member/steps.ts'
import { openAddress } from '../payments/steps.ts'
import { test } from '../test.ts'

/**
 * The message is both the pushed text and the name by which the banner is found. On return the
 * banner has been tapped, but its page need not be open yet; callers check that themselves.
 */
async function tapPush(page: Page, message: string, FeatureName: string, Details = {}) {
  await page.request.post('/sandbox/pushes', {
    data: { title: '提醒', message, additionalData: { FeatureName, Details } },
  })
  await button(page, message).click()
}

async function startCleaning(page: Page) {
  // The wait is registered before the order starts; begun afterwards, it could miss a response
  // that had already come, and time out.
  await Promise.all([page.waitForResponse('**/sandbox/pushes?*'), startOrder(page, 'orderHousework')])
  await addItem(page, '家事服務 1 小時', 3)
}

/**
 * The quantity of 3 is what startCleaning added, so a fresh order would not pass. No dialog may be
 * left, as coming back to the order should raise no question.
 */
async function isOrdering(page: Page) {
  await expect(step(page)).toBeInViewport()
  await expect(step(page)).toContainText('已選擇數量：3')
  await expect(dialog(page)).toHaveCount(0)
}

test('an order makes room for what a push, a link or a web page opens, and is there on the way back', async ({
  page,
}) => {
  await startCleaning(page)
  await act(page, 'deliverParcel', { household: '1203' })
  await button(page, /管理室有 \d+ 件您的包裹/).click()
  await isOn(page, '我的包裹')
  await button(page, '申請入櫃').first().click()
  await isOn(page, '入櫃申請與進度查詢')
  await tapPush(page, '記得帶卡', 'Default', { FeatureName: 'mCard' })
  await isOn(page, '行動卡夾')
  // Pages come back in the reverse order of opening: the card page uncovers the request page, then
  // the parcels, and one more step uncovers the order.
  for (const title of ['入櫃申請與進度查詢', '我的包裹']) {
    await goBack(page)
    await isOn(page, title)
  }
  await goBack(page)
  await isOrdering(page)

  // Changing only the hash doesn't reload the document, so the order in memory has to survive this
  // link.
  await page.evaluate(() => (location.hash = 'redezedavared://bill'))
  await isOn(page, '管理費')
  await goBack(page)
  await isOrdering(page)

  await inApp(
    page,
    async (address) => {
      await (await import('@/shell/webPages')).openWebPage(address)
    },
    new URL('/hosts/in-app-pages/app_redirect.html?page=bill', page.url()).href,
  )
  await isOn(page, '管理費')
  await goBack(page)
  await isOrdering(page)
})

test('a message that opens no page shows above the order, and its open sheet outlives a push', async ({ page }) => {
  await startCleaning(page)
  await tapPush(page, '今晚停水', 'communityPoint')
  await expect(page.getByRole('dialog').filter({ hasText: '今晚停水' })).toBeVisible()
  await answer(page, '確定')
  await isOrdering(page)

  await button(page, /^編輯品項|選購品項 家事服務 1 小時/)
    .first()
    .click()
  await tapPush(page, '記得帶卡', 'Default', { FeatureName: 'mCard' })
  await isOn(page, '行動卡夾')
  await goBack(page)
  await expect(page.getByRole('dialog', { name: '家事服務 1 小時' })).toBeInViewport()
})

test('a push about the chat below an order leads to that chat', async ({ page }) => {
  await startCleaning(page)
  const openChat = async (message: string) => {
    await tapPush(page, message, 'ChatRoom', { roomId: 'vendor-403-yijun', Service: 'EcConsultation' })
    await expect(page.getByRole('textbox', { name: '請輸入訊息內容' })).toBeInViewport()
    // Out of view is all that is asked here: the order must still exist, as the test returns to it
    // later.
    await expect(step(page)).not.toBeInViewport()
  }
  await openChat('明天方便嗎？')
  // The result is not awaited, so that the test can go on to the question it answers next. Waiting
  // here would hang if the call settled only with that answer.
  await inApp(page, async () => {
    void (await import('@/shell/router/screens')).mayStartOrder()
  })
  await answer(page, '繼續先前的')
  await isOrdering(page)
  await openChat('還是後天？')
  await goBack(page)
  await isOrdering(page)
})

test('an order waits for whoever goes on to other tabs, until they go back', async ({ page }) => {
  await startCleaning(page)
  await tapPush(page, '查看個人資料', 'Default', { FeatureName: 'profile' })
  // The second look after a second catches a tab that is selected at first and then covered or
  // left again.
  const isAt = async (name: string) => {
    await expect(tab(page, name)).toHaveAttribute('aria-current', 'page')
    await page.waitForTimeout(1000)
    await expect(tab(page, name)).toBeInViewport()
  }
  await tab(page, '社區').click()
  await isAt('社區')
  await tab(page, '個人').click()
  await tapPush(page, '社區有新消息', 'Default', { FeatureName: 'communityMain' })
  await isAt('社區')
  await tab(page, '首頁').click()
  await isAt('首頁')
  // Community, personal, community and home have been shown since the profile page, yet a single
  // Back has to reach the order.
  await page.goBack()
  await isOrdering(page)

  await tapPush(page, '記得帶卡', 'Default', { FeatureName: 'mCard' })
  await isOn(page, '行動卡夾')
  await tapPush(page, '今晚停水', 'communityPoint') // only a message
  await answer(page, '確定')
  await isOn(page, '行動卡夾')
  await goBack(page)
  await isOrdering(page)

  await tapPush(page, '颱風警報', 'disasterAlert') // now the home page is below the order
  await isAt('首頁')
  await page.goBack()
  await isOrdering(page)
})

test('a visitor who signs in on the page of a push can use their coins for the order', async ({ page }) => {
  await Promise.all([page.waitForResponse('**/sandbox/pushes?*'), startCheckout(page, 'checkOutCleaning', 'visitor')])
  await tapPush(page, '記得帶卡', 'Default', { FeatureName: 'mCard' })
  await isOn(page, '行動卡夾')
  await inApp(page, async () => {
    await (await import('@/shell/router/screens')).loginScreenOpen()
  })
  await enterPhone(page, '0912345678')
  await page.getByLabel('密碼', { exact: true }).fill(welcome.password)
  await page.waitForTimeout(1000)
  await press(page, '登入')
  await press(page, '取消') // the member's households stay on the other phone
  await isOn(page, '行動卡夾')
  await goBack(page)
  // The checkout was begun as a visitor. The coin discount shows that it picks up the new member
  // without being started again.
  await expect(step(page)).toContainText(/Mobbo幣\s*折抵\$/)
})

test('whoever orders something else meanwhile decides between the two orders', async ({ page }) => {
  await startCleaning(page)
  await tapPush(page, '記得帶卡', 'Default', { FeatureName: 'mCard' })
  await isOn(page, '行動卡夾')
  await openAddress(page, '/service/serviceOrderDetail/45501')
  const orderAgain = async () => {
    await button(page, '更多功能').click()
    await button(page, '再買一次').click()
    await expect(dialog(page)).toContainText('您還有一筆未完成的訂購')
  }
  await orderAgain()
  await answer(page, '繼續先前的')
  await isOrdering(page)

  await tapPush(page, '記得帶傘', 'Default', { FeatureName: 'mCard' })
  await isOn(page, '行動卡夾')
  await openAddress(page, '/service/serviceOrderDetail/45501')
  await orderAgain()
  await answer(page, '開始新的')
  // A quantity of 2 tells the repeated order from the waiting one, which had 3.
  await expect(step(page).getByText('已選擇數量：2')).toBeVisible()
  await page.goBack()
  await answer(page, '確定')
  await expect(step(page)).not.toBeInViewport()
  await goBack(page)
  await isOn(page, '行動卡夾')
  // Below the second card page lay the order that was continued, and below that the detail page
  // from the first round. Starting the new order dropped the old one, so this step lands on the
  // detail page directly.
  await goBack(page)
  await expect(currentPage(page).getByRole('button', { name: '更多功能' })).toBeVisible()
})
