/*
 * Opens the intercom and checks where the visitor ends up: the install page without the app, a
 * hand-over to the app when it is installed, and the opening page while the homes cannot be read.
 * Two tests start from a link in the address hash, the third calls the router directly.
 */
import { expect } from '@playwright/test'
import { act, inApp, refuse, settled, startAs, tab } from '../app.ts'
import { test } from '../test.ts'
import { button } from './hubSteps.ts'

test('without the intercom app, its link leads to the install page, and back leaves the intercom', async ({ page }) => {
  await startAs(page, 'yijun', '/#redezedavared://intercomOpen')
  await page.getByRole('dialog').getByRole('button', { name: '確定' }).click()
  await expect(page.getByText('對講機開通中')).toBeVisible()
  await button(page, /我必須/).click()
  // A tap on the tooltip itself closes it, and the button opens it again.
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
  // The pattern runs to the end of the text and allows no semicolon, so a further parameter after
  // the device code fails the test.
  await expect(intercomApp.getByText(/^zqtintercomapp:\/\/fromDovrin\?deviceCode=[^;]+$/)).toBeVisible()
  await intercomApp.getByRole('button').click()
  await expect(tab(page, '首頁')).toBeInViewport()
})

test('homes that this phone has not read yet do not count as none', async ({ page }) => {
  await startAs(page, 'yijun')
  await settled(page)
  // The refusal has to stand before the list is forgotten and the page opened, or the homes could
  // be read again.
  await refuse(page, /GetUserCommunityList/, { code: 500000 })
  await inApp(page, async () => {
    const { forgetCommunities } = await import('@/backend/community/communityList')
    const { openPage } = await import('@/shell/router/views')
    forgetCommunities()
    await openPage('intercomOpen')
  })
  await expect(page.getByText('對講機開通中')).toBeVisible()
})
