/*
 * Plays journeys through web pages that the phone app opens in a browser window of its own, here a
 * fake one. Two Playwright pages take part: `page` is the app, and `site`, obtained from pageOf,
 * is the web page in the window. Each test makes the fake browser before the app starts, opens a
 * window from a tab or through openWebPage, and then checks both sides: what the site shows, and
 * whether its window still does. Back key and pushes arrive as events of the fake phone.
 */
import { expect, type Page } from '@playwright/test'
import { currentPage, inApp, startAs, tab } from '../app.ts'
import { enterPin } from '../settings/steps.ts'
import { fakeBrowser } from './fakeBrowser.ts'
import { onPhones, test } from './test.ts'

test.use({ hostsApart: true })

type Browser = ReturnType<typeof fakeBrowser>

/** The web page that the user sees. */
async function pageOf(browser: Browser): Promise<Page> {
  // The window opens some time after the tap, so this polls. Exactly one has to show: a second
  // window on top fails here, too.
  await expect.poll(() => browser.shown()).toHaveLength(1)
  const [page] = browser.shown()
  // Satisfies the type checker, and catches a window that goes away between the poll and the
  // second look.
  if (!page) throw new Error('No page shows')
  return page
}

onPhones('the storefront asks for the PIN and gets the answer', async (phone, page) => {
  const browser = fakeBrowser(phone, page)
  await startAs(page, 'yijun')
  await tab(page, '到府服務').click()
  const site = await pageOf(browser)
  await expect(site.getByText('林怡君，您好')).toBeVisible()

  await site.getByRole('button', { name: '驗證交易 PIN 碼' }).click()
  // The PIN is entered in the app, so the window has to give way first.
  await expect.poll(() => browser.shown()).toHaveLength(0)
  await enterPin(page, '請輸入交易 PIN 碼', '285091')
  await expect(site.getByText('驗證結果：success')).toBeVisible()
  // toBe compares identity. The same Page object shows again, so the window was only hidden and
  // the site kept its state.
  expect(await pageOf(browser)).toBe(site)

  // A request for another member number is answered without a PIN entry in between.
  await site.getByRole('button', { name: '以別的會員編號驗證' }).click()
  await expect(site.getByText('驗證結果：identity_mismatch')).toBeVisible()
  await page.getByRole('button', { name: '完成' }).click()
  await expect.poll(() => site.isClosed()).toBe(true)
  // Without this, an empty log would pass the next check, as there would be nothing to filter.
  expect(browser.log.length).toBeGreaterThan(2)
  // Keeps the messages that are not a lone "sealed" list of numbers. {"sealed":[12,7]} is filtered
  // out, while {"type":"x"} would stay in the list and fail the test.
  expect(browser.log.filter((message) => !/^\{"sealed":\[[\d,]+\]\}$/.test(message))).toEqual([])
})

/**
 * The port comes from the app's own address, so the same server answers. The other host name makes
 * the page a foreign origin to the browser.
 */
const hostile = (app: Page) => `http://hostile.localhost:${new URL(app.url()).port}/hosts/hostile/`

onPhones('a frame inside the storefront can neither ask nor listen', async (phone, page) => {
  const browser = fakeBrowser(phone, page)
  await startAs(page, 'yijun')
  await tab(page, '到府服務').click()
  const site = await pageOf(browser)
  await expect(site.getByText('林怡君，您好')).toBeVisible()
  // The function runs in the web page and can't see variables of the test, so the address goes in
  // as an argument.
  await site.evaluate(
    (src) => document.body.append(Object.assign(document.createElement('iframe'), { src })),
    hostile(page),
  )
  const frame = site.frameLocator('iframe')
  await expect(frame.getByText('拿到的資料：沒有')).toBeVisible()
  // Tries both ways in: a request in plain form, and one that has the sealed form but made-up
  // content, 40 times the number 1.
  await frame.locator('body').evaluate(() => {
    const { mobileApp } = window as unknown as { mobileApp: { postMessage(message: object): void } }
    mobileApp.postMessage({ news: 'message', data: { type: 'transactionPinRequest', memberId: '1' } })
    mobileApp.postMessage({ sealed: Array(40).fill(1) })
  })
  await site.getByRole('button', { name: '以別的會員編號驗證' }).click() // heard after the frame's messages
  await expect(site.getByText('驗證結果：identity_mismatch')).toBeVisible()
  expect(browser.shown()).toEqual([site])
  // Runs inside the frame. The property itself has to be missing from its navigator; a refusal
  // when it is used would not be enough.
  expect(await frame.locator('body').evaluate(() => 'geolocation' in navigator)).toBe(false)
})

onPhones('a page that takes the place of the storefront does not get its answer', async (phone, page) => {
  const browser = fakeBrowser(phone, page)
  await startAs(page, 'yijun')
  await tab(page, '到府服務').click()
  const site = await pageOf(browser)
  await site.getByRole('button', { name: '驗證交易 PIN 碼' }).click()
  await expect.poll(() => browser.shown()).toHaveLength(0)
  // The PIN request is still open at this point. Going elsewhere in the same window means that the
  // answer falls due while another document is there.
  await site.goto(hostile(page))
  // Added after the navigation, which would have discarded the listener. A result other than
  // 'cancel' leaves a text in the page, and the last line of the test looks for it.
  await site.evaluate(() => {
    addEventListener('AppTransactionPinResult', (event) => {
      const { resultType } = (event as CustomEvent<{ resultType: string }>).detail
      if (resultType !== 'cancel') document.body.append('驗證結果') // its own request is refused
    })
  })
  await enterPin(page, '請輸入交易 PIN 碼', '285091')
  expect(await pageOf(browser)).toBe(site)
  await expect(site.getByText('拿到的資料：沒有')).toBeVisible()
  await expect(site.getByText('驗證結果')).toHaveCount(0)
})

onPhones('links to the app leave the window, and the back key closes it', async (phone, page) => {
  const browser = fakeBrowser(phone, page)
  await startAs(page, 'yijun')
  await tab(page, '到府服務').click()
  await expect((await pageOf(browser)).getByText('林怡君，您好')).toBeVisible()
  await phone.emit('App.backButton')
  await expect.poll(() => browser.shown()).toHaveLength(0)
  // The app must not keep an open dialog behind once the window has gone.
  await expect(page.locator('dialog[open]')).toHaveCount(0)

  await page.waitForTimeout(500) // a tap that follows at once counts as a double tap
  await tab(page, '到府服務').click()
  const site = await pageOf(browser)
  await expect(site.getByText('林怡君，您好')).toBeVisible()
  const link = 'redezedavared://Ticket_GET?Guid=5f0c7a10-2b8e-4c64-9d31-6b1d5a3e0003'
  await site.evaluate((link) => document.body.insertAdjacentHTML('afterbegin', `<a href="${link}">拆禮物</a>`), link)
  await site.getByRole('link', { name: '拆禮物' }).click()
  // The link is tapped in the site, but its dialog opens in the app, so the window has to leave as
  // well.
  await expect(page.getByRole('dialog', { name: '拆禮物！' })).toBeVisible()
  await expect.poll(() => browser.shown()).toHaveLength(0)
})

/**
 * Opens an address through the app's own module, so a test can visit a page to which the app has
 * no link.
 */
const openWebPage = (page: Page, address: string) =>
  inApp(
    page,
    async (address) => {
      const { openWebPage } = await import('@/shell/webPages')
      await openWebPage(address)
    },
    address,
  )

onPhones('a foreign page gets nothing, whatever it asks for', async (phone, page) => {
  const browser = fakeBrowser(phone, page)
  await startAs(page, 'yijun')
  // The home tab shows that the app has started; only then is its module asked to open a page.
  await expect(tab(page, '首頁')).toBeVisible()
  await openWebPage(page, hostile(page))
  await expect((await pageOf(browser)).getByText('拿到的資料：沒有')).toBeVisible()
})

onPhones('a foreign page signs nobody in at a partner without a question, and Back skips it', async (phone, page) => {
  const browser = fakeBrowser(phone, page)
  await startAs(page, 'yijun')
  await expect(tab(page, '首頁')).toBeVisible()
  await openWebPage(page, hostile(page))
  const site = await pageOf(browser)
  // 'first' and 'last' are the locator methods that pick a button by its position in the question.
  // Each round starts on the foreign page, so the second call also proves that the first answer
  // left the user there.
  const answerQuestion = async (answer: 'first' | 'last') => {
    await expect(site.getByText('恭喜您中獎了')).toBeVisible()
    // The timeout lets evaluate return before the navigation destroys the context it runs in.
    await site.evaluate(() => {
      const address = `//hosts.localhost:${location.port}/hosts/in-app-pages/sign-in.html?client=flower-shop`
      setTimeout(() => (location.href = address))
    })
    await page.locator('.device-dialog').getByRole('button')[answer]().click()
  }
  await answerQuestion('first')
  await answerQuestion('last')
  await expect(site.getByText('林怡君，您好')).toBeVisible()
  // One step back leads from the partner to the foreign page, past the sign-in address between
  // them.
  await phone.emit('App.backButton')
  await expect(site.getByText('恭喜您中獎了')).toBeVisible()
})

/**
 * Details is JSON text inside the data, not an object.
 */
const parcelTap = {
  actionId: 'tap',
  notification: {
    id: '1',
    data: { title: '包裹通知', FeatureName: 'postal', Details: '{"ComId":"18030501","tab":"A"}' },
  },
}

onPhones('a push that leads away from a page takes its question along', async (phone, page) => {
  const browser = fakeBrowser(phone, page)
  await startAs(page, 'yijun')
  await expect(tab(page, '首頁')).toBeVisible()
  await openWebPage(page, hostile(page))
  const site = await pageOf(browser)
  await expect(site.getByText('恭喜您中獎了')).toBeVisible()
  await site.evaluate(() => {
    const address = `//hosts.localhost:${location.port}/hosts/in-app-pages/sign-in.html?client=flower-shop`
    setTimeout(() => (location.href = address))
  })
  // The question has to be open before the push arrives, or the test would not show that it goes
  // away.
  await expect(page.locator('.device-dialog')).toBeVisible()
  await phone.emit('FirebaseMessaging.notificationActionPerformed', parcelTap)
  await expect(currentPage(page).getByRole('heading', { name: '包裹' })).toBeVisible()
  await expect(page.locator('dialog[open]')).toHaveCount(0)
  expect(browser.shown()).toEqual([])
})

onPhones('a page waits as it is while a push leads elsewhere', async (phone, page) => {
  const browser = fakeBrowser(phone, page)
  await startAs(page, 'yijun')
  await expect(tab(page, '首頁')).toBeVisible()
  await openWebPage(page, `http://hosts.localhost:${new URL(page.url()).port}/hosts/wish-forms/product`)
  const site = await pageOf(browser)
  await site.getByLabel('我的願望').fill('在地小農的雞蛋')
  await phone.emit('FirebaseMessaging.notificationActionPerformed', parcelTap)
  await expect(currentPage(page).getByRole('heading', { name: '包裹' })).toBeVisible()
  expect(browser.shown()).toEqual([])
  await page.getByRole('button', { name: /^回到/ }).click()
  // The same Page with the text still in its field: the window was hidden and shown again, not
  // loaded anew.
  expect(await pageOf(browser)).toBe(site)
  await expect(site.getByLabel('我的願望')).toHaveValue('在地小農的雞蛋')
})

onPhones('a foreign page can neither pile up windows nor end the session', async (phone, page) => {
  const browser = fakeBrowser(phone, page)
  await startAs(page, 'yijun')
  await expect(tab(page, '首頁')).toBeVisible()
  await openWebPage(page, hostile(page))
  const site = await pageOf(browser)
  await expect(site.getByText('拿到的資料：沒有')).toBeVisible()
  // Encoded because this address, with a query of its own, travels inside the query of the link
  // below.
  const next = encodeURIComponent(`${hostile(page)}?ZQTMethod=unbindMember`)
  // Taps 40 links in one go. %26 is an encoded "&", so the count becomes part of the inner
  // address, which ends in "&0" to "&39". No two links are equal, so the limit can't come from
  // dropping repeated ones.
  await site.evaluate((next) => {
    for (let count = 0; count < 40; count++) {
      const link = document.createElement('a')
      link.href = `redezedavared://linkRule?linkType=6;link=${next}%26${count}`
      document.body.append(link)
      link.click()
    }
  }, next)
  // One call comes from openWebPage above, and one from the 40 links.
  await expect.poll(() => phone.calls('CapgoInAppBrowser.openWebView').length).toBe(2)
  await expect.poll(() => browser.shown()).toHaveLength(0)
  // The poll ends as soon as there are two calls. The pause gives a third one time to appear
  // before they are counted again.
  await page.waitForTimeout(1000)
  expect(phone.calls('CapgoInAppBrowser.openWebView')).toHaveLength(2)
  await expect(tab(page, '首頁')).toBeInViewport()
  // The field for the phone number would be in view if the session had ended.
  await expect(page.getByRole('textbox', { name: '手機號碼' })).not.toBeInViewport()
})
