/*
 * Follows push messages from the token to the page they open. The fake phone answers getToken and
 * emits the messaging events, while the tests watch the requests to the back end, the notices in
 * the app and the page that opens. The last test adds a fake browser window, which has to make way
 * for an alarm.
 */
import { expect, type Page } from '@playwright/test'
import { currentPage, startAs, tab } from '../app.ts'
import { fakeBrowser } from './fakeBrowser.ts'
import type { FakePhone } from './fakePhone.ts'
import { enterPhone } from '../member/steps.ts'
import { onPhones, test } from './test.ts'

test.use({ hostsApart: true })

/**
 * Title and message are part of the data because a tapped push on Android brings nothing else.
 */
const parcel = {
  title: '包裹通知',
  message: '管理室有 1 件您的包裹。',
  FeatureName: 'postal',
  Details: JSON.stringify({ ComId: '18030501', tab: 'A' }),
}

/** The same push as each platform hands it over. After a tap, Android leaves only the data. */
const notification = ({ platform }: FakePhone, isTapped: boolean) =>
  platform === 'android' && isTapped
    ? { id: '0:1', data: { ...parcel, from: '5a4db0c5' } }
    : { id: '1', title: parcel.title, body: parcel.message, subtitle: '', data: { ...parcel, aps: {} } }

const showsParcels = (page: Page) => expect(currentPage(page).getByRole('heading', { name: '包裹' })).toBeVisible()

onPhones('the push token reaches the back end, once the phone has one', async (phone, page) => {
  // Starts listening before the app loads and is awaited only at the end; otherwise the request
  // could pass unnoticed.
  const registration = page.waitForRequest('**/Valid/ValidDevice')
  phone.answers['FirebaseMessaging.getToken'] = () => {
    throw new Error('No APNS token specified before fetching FCM Token')
  }
  await page.goto('/')
  // The failed attempt has to come first, so that the token can only have come from the event.
  await expect.poll(() => phone.calls('FirebaseMessaging.getToken')).toHaveLength(1)
  await phone.emit('FirebaseMessaging.tokenReceived', { token: 'push-token' })
  expect((await registration).postDataJSON()).toMatchObject({ fcmPushSn: 'push-token' })
})

test("without Google's services one can sign in all the same, as soon as the phone is registered", async ({
  phone,
  page,
}) => {
  phone.answers['FirebaseMessaging.getToken'] = () => {
    throw new Error('java.io.IOException: SERVICE_NOT_AVAILABLE')
  }
  // Runs before the page's own scripts, so the app finds the consent when it starts.
  await page.addInitScript(() => localStorage.setItem('termsAgreementConsentTime', '1'))
  await page.goto('/')
  const help = page.getByRole('dialog', { name: '錯誤代碼 D01' })
  // The dialog is given up to 15 seconds to appear.
  await help.getByRole('button').first().click({ timeout: 15_000 })
  await enterPhone(page, '0912345678')
  await expect(page.getByRole('textbox', { name: '密碼' })).toBeVisible()
})

onPhones('a tapped push starts the app on its page', async (phone, page) => {
  // Emitted before the app is loaded: the tap has to be kept until the app is ready for it.
  await phone.emit('FirebaseMessaging.notificationActionPerformed', {
    actionId: 'tap',
    notification: notification(phone, true),
  })
  await startAs(page, 'yijun')
  await showsParcels(page)
})

onPhones('a push shows its notice while the app is open', async (phone, page) => {
  await startAs(page, 'yijun')
  await phone.emit('FirebaseMessaging.notificationReceived', { notification: notification(phone, false) })
  await page.getByRole('status').getByRole('button', { name: parcel.message }).click()
  await showsParcels(page)
})

const alarm = {
  id: 'alarm',
  title: '晴川苑',
  body: 'B2 停車場火警受信總機動作',
  data: { FeatureName: 'BA-alert', Id: '13', Details: '{"ComId":"18030501","TagLevel":4}' },
}

onPhones('a web page makes room for an alarm, which opens instead of it', async (phone, page) => {
  const browser = fakeBrowser(phone, page)
  await startAs(page, 'yijun')
  await tab(page, '到府服務').click()
  await expect.poll(() => browser.shown()).toHaveLength(1)
  await phone.emit('FirebaseMessaging.notificationReceived', { notification: alarm })
  const banner = page.getByRole('alert').filter({ hasText: /^晴川苑/ }) // the home page below has a tip, too
  const notice = banner.getByRole('button', { name: alarm.body })
  await expect(notice).toBeVisible()
  const { y = 0, height = 0 } = (await banner.boundingBox()) ?? {}
  // Top edge of the window after the latest change of its size, or undefined if there was none
  // yet.
  const top = () => (phone.calls('CapgoInAppBrowser.updateDimensions').at(-1) as { y: number } | undefined)?.y
  // The window has to begin below the banner: one at y 20 with a height of 80 needs a top of at
  // least 100.
  await expect.poll(top).toBeGreaterThanOrEqual(y + height)
  await notice.click()
  await expect(currentPage(page).getByRole('heading', { name: '告警事件詳情' })).toBeVisible()
  // The window must not come back over the alarm's page.
  expect(browser.shown()).toEqual([])
})
