/*
 * Takes a photo twice from the media page: first the camera refuses and the app leads to the
 * phone's settings, then it delivers a picture that shows up among the uploads.
 */
import { expect } from '@playwright/test'
import { button, startAs } from '../app.ts'
import { onPhones } from './test.ts'

onPhones('a refused camera permission is explained, and a taken photo is uploaded', async (phone, page) => {
  // Both the message and the code are set, as a failing plugin call carries them.
  phone.answers['Camera.takePhoto'] = () => {
    throw Object.assign(new Error("Couldn't access camera."), { code: 'OS-PLUG-CAMR-0003' })
  }
  phone.answers['NativeSettings.open'] = { status: true }
  const takePhoto = async () => {
    await button(page, '新增照片').click()
    await page.getByRole('dialog').getByRole('button').first().click()
  }
  await startAs(page, 'yijun', '/#/guideline/Media')
  await takePhoto()
  const explanation = page.getByRole('dialog').filter({ hasText: '需開啟相機或照片權限' })
  await explanation.getByRole('button').click()
  await expect
    .poll(() => phone.calls('NativeSettings.open'))
    .toEqual([{ optionAndroid: 'application_details', optionIOS: 'app' }])

  phone.answers['Camera.takePhoto'] = { type: 0, saved: false, webPath: '/static/img/photo.jpg' }
  // Serves a screenshot of the app as the photo. The width of 390 expected below belongs to that
  // picture; an image that failed to load would have a naturalWidth of 0.
  await page.route('**/static/img/photo.jpg', async (route) =>
    route.fulfill({ body: await page.screenshot({ type: 'jpeg' }), contentType: 'image/jpeg' }),
  )
  await takePhoto()
  await expect(page.getByRole('group', { name: '上傳照片' }).getByAltText('照片1')).toHaveJSProperty(
    'naturalWidth',
    390,
  )
})
