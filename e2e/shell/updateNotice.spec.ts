/*
 * Stores an update notice in the sandbox's database before the app starts, then opens pages to see
 * where it is offered. The notice lists its pages, so List must stay free of it while Signs and
 * the login screen show it.
 */
import { expect, type Page } from '@playwright/test'
import { inApp, startAs } from '../app.ts'
import { test } from '../test.ts'

const open = (page: Page, name: 'List' | 'Signs') =>
  inApp(
    page,
    async (name) => {
      const { openPage } = await import('@/shell/router/views')
      await openPage(name)
    },
    name,
  )

test('an update that a page needs is offered on that page', async ({ page }) => {
  const update = {
    open: 1,
    AppVersion: '99.0.0',
    page: ['Signs', 'memberLogin'],
    title: '新版標籤',
    content: '更新後才能使用。',
  }
  // The notice stands at index 1 of an array whose first entry is null, so the app also has to
  // cope with the empty place.
  await page.request.put('/sandbox/nodes', {
    data: { node: 'database/Bulletin/dovrinNoticeControl/android/update', json: JSON.stringify([null, update]) },
  })
  const listening = page.waitForRequest(/dovrinNoticeControl/)
  await startAs(page, 'yijun')
  await listening
  const offer = page.getByRole('dialog', { name: '新版標籤' })
  await open(page, 'List')
  await expect(page.getByRole('heading', { name: 'List', exact: true })).toBeVisible()
  // A count of zero would pass at once, so an offer that comes late is given time to appear.
  await page.waitForTimeout(500)
  await expect(offer).toHaveCount(0)

  await open(page, 'Signs')
  await offer.getByRole('button', { name: '下次' }).click()
  await expect(offer).toHaveCount(0)
  await expect(page.getByRole('heading', { name: 'Signs 標籤/標示' })).toBeVisible()

  // Putting the offer off on Signs does not settle it: memberLogin is in the list too, and it is
  // offered again there.
  await inApp(page, async () => (await import('@/shell/router/screens')).loginScreenOpen())
  await expect(offer).toBeVisible()
})
