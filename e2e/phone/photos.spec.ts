import { expect } from '@playwright/test'
import { button, startAs } from '../app.ts'
import { onPhones } from './test.ts'

onPhones('a refused camera permission is explained, and a taken photo is uploaded', async (phone, page) => {
  phone.answers['Camera.takePhoto'] = () => {
    throw Object.assign(new Error("Couldn't access camera."), { code: 'OS-PLUG-CAMR-0003' })
  }
  Object.assign(phone.answers, {
    'ActionSheet.showActions': { index: 0 },
    'Dialog.alert': {},
    'NativeSettings.open': { status: true },
  })
  await startAs(page, 'yijun', '/#/guideline/Media')
  await button(page, '新增照片').click()
  await expect
    .poll(() => phone.calls('NativeSettings.open'))
    .toEqual([{ optionAndroid: 'application_details', optionIOS: 'app' }])
  expect(phone.calls('Dialog.alert')).toMatchObject([{ message: '需開啟相機或照片權限' }])

  phone.answers['Camera.takePhoto'] = { type: 0, saved: false, webPath: '/static/img/photo.jpg' }
  await page.route('**/static/img/photo.jpg', async (route) =>
    route.fulfill({ body: await page.screenshot({ type: 'jpeg' }), contentType: 'image/jpeg' }),
  )
  await button(page, '新增照片').click()
  await expect(page.getByRole('group', { name: '上傳照片' }).getByAltText('照片1')).toHaveJSProperty(
    'naturalWidth',
    390,
  )
})
