import { expect, type Page } from '@playwright/test'
import { inApp, startAs } from '../app.ts'
import { test } from '../test.ts'

const follow = (page: Page, link: string) =>
  inApp(
    page,
    async (link) => {
      const { openByUrlScheme } = await import('@/navigation/links/urlScheme')
      void openByUrlScheme(link)
    },
    link,
  )

const gift = 'redezedavared://Ticket_GET?Guid=5f0c7a10-2b8e-4c64-9d31-6b1d5a3e0003'

test('a member opens the gift of a link, once', async ({ page }) => {
  await startAs(page, 'yijun')
  await follow(page, gift)
  const offer = page.getByRole('dialog', { name: '拆禮物！' })
  await expect(offer).toBeFocused()
  await page.goBack()
  await offer.getByRole('button', { name: '立即接收' }).click()

  const received = page.getByRole('dialog', { name: '獲得專屬好禮！' })
  await expect(received).toContainText('Mobbo幣 50 點')
  await received.getByRole('button', { name: '我知道了' }).click()
  await expect(received).toHaveCount(0)

  await follow(page, gift)
  await offer.getByRole('button', { name: '立即接收' }).click()
  await expect(page.getByRole('dialog', { name: '您已領過囉' })).toBeVisible()
})
