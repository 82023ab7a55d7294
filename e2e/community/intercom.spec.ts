import { expect } from '@playwright/test'
import { act, settled, startAs, tab } from '../app.ts'
import { test } from '../test.ts'
import { button } from './hubSteps.ts'

test('without the intercom app, its link leads to the install page, and back leaves the intercom', async ({ page }) => {
  await startAs(page, 'yijun', '/#redezedavared://intercomOpen')
  await page.getByRole('dialog').getByRole('button', { name: '確定' }).click()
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

test('with the intercom app installed, its link asks, hands over the device code alone and goes back', async ({
  page,
}) => {
  await act(page, 'toggleApp', { app: 'com.zqt.intercom' })
  await startAs(page, 'yijun', '/#redezedavared://intercomOpen')
  await page.getByRole('dialog').getByRole('button', { name: '確定' }).click()
  const intercomApp = page.getByRole('dialog', { name: 'Dovrin對講機' })
  await expect(intercomApp.getByText(/^zqtintercomapp:\/\/fromDovrin\?deviceCode=[^;]+$/)).toBeVisible()
  await intercomApp.getByRole('button').click()
  await expect(tab(page, '首頁')).toBeInViewport()
})
