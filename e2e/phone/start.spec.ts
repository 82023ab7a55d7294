/*
 * Checks that the app reaches its home tab and hides the native splash screen exactly once.
 */
import { expect } from '@playwright/test'
import { startAs, tab } from '../app.ts'
import { onPhones } from './test.ts'

onPhones('the app starts', async (phone, page) => {
  await startAs(page, 'yijun')
  await expect(tab(page, '首頁')).toBeVisible()
  await expect.poll(() => phone.calls('SplashScreen.hide')).toHaveLength(1)
})
