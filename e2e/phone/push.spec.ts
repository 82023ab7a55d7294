import { expect, type Page } from '@playwright/test'
import { currentPage, startAs } from '../app.ts'
import type { FakePhone } from './fakePhone.ts'
import { enterPhone } from '../member/steps.ts'
import { onPhones, test } from './test.ts'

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
  const registration = page.waitForRequest('**/Valid/ValidDevice')
  phone.answers['FirebaseMessaging.getToken'] = () => {
    throw new Error('No APNS token specified before fetching FCM Token')
  }
  await page.goto('/')
  await expect.poll(() => phone.calls('FirebaseMessaging.getToken')).toHaveLength(1)
  await phone.emit('FirebaseMessaging.tokenReceived', { token: 'push-token' })
  expect((await registration).postDataJSON()).toMatchObject({ fcmPushSn: 'push-token' })
})

test("without Google's services one can sign in all the same, as soon as the phone is registered", async ({
  phone,
  page,
}) => {
  Object.assign(phone.answers, {
    'Dialog.confirm': { value: false }, // the offer of help
    'FirebaseMessaging.getToken'() {
      throw new Error('java.io.IOException: SERVICE_NOT_AVAILABLE')
    },
  })
  await page.addInitScript(() => localStorage.setItem('termsAgreementConsentTime', '1'))
  await page.goto('/')
  await enterPhone(page, '0912345678')
  await expect(page.getByRole('textbox', { name: '密碼' })).toBeVisible({ timeout: 15_000 })
  expect(phone.calls('Dialog.confirm')).toHaveLength(1)
})

onPhones('a tapped push starts the app on its page', async (phone, page) => {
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
