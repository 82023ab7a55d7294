/*
 * Starts the app on the community guideline page and checks its ad cards: how many there are, how
 * they are loaded, and where two of them lead.
 */
import { expect } from '@playwright/test'
import { calls, currentPage, startAs } from '../app.ts'
import { test } from '../test.ts'

test('ad cards load once, differ from each other, and open what they advertise', async ({ page }) => {
  await startAs(page, 'yijun', '/#/guideline/Community')
  const cards = page.locator('.ad-card')
  await expect(cards).toHaveCount(4)
  const pictures = await cards.locator('img').evaluateAll((all) => all.map((img) => img.getAttribute('src')))
  // Four cards with three different pictures: exactly one picture appears twice.
  expect(new Set(pictures).size).toBe(3)
  // One request has to serve the four cards together, so a card that fetched its own ad would fail
  // here.
  expect(await calls(page, '/AppUser/GetAd')).toHaveLength(1)

  await cards.first().getByRole('button').click()
  await expect(page.frameLocator('dialog[open] iframe').getByText('林怡君，您好')).toBeVisible()
})

test("an advert about parcels opens those of the resident's own community, without asking which", async ({ page }) => {
  await startAs(page, 'yijun', '/#/guideline/Community')
  await page.getByRole('button', { name: '查看我的包裹' }).click()
  await expect(currentPage(page).getByRole('heading', { name: '我的包裹' })).toBeVisible()
})
