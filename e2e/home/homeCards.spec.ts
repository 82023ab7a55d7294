/*
 * Drives the cards of the home page: item counts and the builder's service after a switch of
 * community, then the quiz cards for a resident and for a visitor. Responses are refused or held
 * back through page routes, which stay in force until they are released or removed. Pages of other
 * sites open in a frame inside a dialog, and the tests look into that frame for the result.
 */
import { expect, type Page } from '@playwright/test'
import { button, startAs, tab } from '../app.ts'
import { test } from '../test.ts'

const site = (page: Page) => page.frameLocator('dialog[open] iframe')
/**
 * A well-formed answer that reports a failure, unlike a broken connection.
 */
const refusal = { json: { Status: 0, Data: null } }

async function switchToQinghe(page: Page) {
  await button(page, '切換社區').click()
  await page.getByRole('dialog').getByText('青禾居').click()
}

test("the tiles count the selected community's items and open its tools", async ({ page }) => {
  await startAs(page, 'yijun')
  await expect(button(page, /9\+\s*件包裹/)).toBeVisible()
  // Set after the first count has shown, so the refusal meets the request that the switch causes.
  await page.route('**/ServiceBadges/ByServices*', (route) => route.fulfill(refusal))
  await switchToQinghe(page)
  const retry = page.locator('.community-info').getByRole('button', { name: '再試一次' })
  await expect(retry).toBeVisible()
  // The count of the former community must not stay on the tile when the new one can't be read.
  await expect(button(page, /件包裹/)).toHaveCount(0)

  // The refusal has to go before the retry, or that would fail as well.
  await page.unrouteAll()
  await retry.click()
  await button(page, /3\s*件包裹/).click()
  await expect(page.locator('.page-current .community-info')).toHaveCount(0)
  await expect(page.locator('.page-current').getByRole('button', { name: '切換社區' })).toContainText('青禾居')
})

test("the builder's member service opens once, for the community that was selected", async ({ page }) => {
  let release: () => void = () => undefined
  const released = new Promise<void>((resolve) => (release = resolve))
  // The redirect waits until release is called, which leaves time for a second tap and for a try
  // at another tab.
  await page.route('**/Action/2/Redirect*', (route) => released.then(() => route.continue()))
  await startAs(page, 'yijun')
  await switchToQinghe(page)
  await button(page, '線上報修').dblclick()
  // The click must fail: while the redirect is pending, something lies over the tab bar and takes
  // the tap.
  await expect(tab(page, '個人').click({ timeout: 1000 })).rejects.toThrow('intercepts pointer events')
  release()
  // The assertion needs a single matching frame, so a second one opened by the double click would
  // fail it. The id in the address is that of the community just switched to.
  await expect(page.locator('dialog[open] iframe')).toHaveAttribute('src', /services\/2\?.*ComId=21090302/)
})

async function scrollToQuizzes(page: Page) {
  await page.getByRole('heading', { name: '住戶問答' }).scrollIntoViewIfNeeded()
  return page.getByRole('article').filter({ hasText: '過年大掃除' })
}

test('a vote from the home page shows on its card, and the last card leads to all quizzes', async ({ page }) => {
  await startAs(page, 'yijun')
  const card = await scrollToQuizzes(page)
  await card.getByRole('button', { name: '去投票' }).click()
  await site(page).getByRole('button').first().click()
  await expect(site(page).getByText('謝謝您的投票！')).toBeVisible()
  await page.locator('dialog[open]').getByRole('button', { name: '完成' }).click()
  // The card itself has to change after the vote in the frame, without a reload of the home page.
  await expect(card.getByRole('button', { name: '去討論' })).toBeVisible()
  await expect(card).toContainText('1,285 投票')

  await button(page, '趕緊下一題').press('Enter')
  await expect(page.getByRole('tab', { name: '住戶問答' })).toHaveAttribute('aria-selected', 'true')
})

test('a visitor who wants to vote is asked to sign in', async ({ page }) => {
  await startAs(page, 'visitor')
  await expect(button(page, '如何開通社區？')).toBeVisible()
  const card = await scrollToQuizzes(page)
  await card.getByRole('button', { name: '去投票' }).click()
  await expect(page.locator('.login-screen.modal-in')).toBeVisible()
})
