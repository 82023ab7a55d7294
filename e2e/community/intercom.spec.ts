import { expect } from '@playwright/test'
import { startAs, tab } from '../app.ts'
import { test } from '../test.ts'
import { button, settled } from './hubSteps.ts'

test('without the intercom app, its link leads to the install page, and back leaves the intercom', async ({ page }) => {
  await startAs(page, 'yijun', '/#redezedavared://intercomOpen')
  await expect(page.getByText('對講機開通中')).toBeVisible()
  await button(page, /我必須/).click()
  await page.getByRole('tooltip').click()
  await expect(page.getByRole('tooltip')).toHaveCount(0)
  await button(page, /我必須/).click()
  await expect(page.getByRole('tooltip')).toContainText('您需要安裝【Dovrin對講機】')
  await settled(page)
  await button(page, '返回').click()
  await expect(tab(page, '首頁')).toBeInViewport()
})
