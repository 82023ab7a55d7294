/*
 * Checks what remains on a phone when a session expires and someone signs in again or goes on as a
 * visitor. Each test starts signed in, loses the session through loseSession, and then looks at
 * the homes, at unfinished input or at a second browser tab.
 */
import { expect, type Page } from '@playwright/test'
import { currentPage, endSession, inApp, startAs, tab } from '../app.ts'
import { test } from '../test.ts'
import { press, signIn } from './steps.ts'

async function loseSession(page: Page) {
  await endSession(page)
  await page.getByRole('dialog', { name: '您已登出' }).getByRole('button', { name: '確定' }).click()
}

/** What the host and the app know of this phone's homes. */
const homes = (page: Page) =>
  inApp(page, async () => {
    // The pair is the number of homes at the host, then the number in the app's store. The two can
    // differ: [3, 2] means three at the host and two in the app.
    const { tabletGetUserCommunityTablet } = await import('@/backend/endpoints/households')
    const { useAppStore } = await import('@/backend/store/appStore')
    return [(await tabletGetUserCommunityTablet()).Data?.length ?? 0, useAppStore().comInfo?.length]
  })

test('another member who signs in after an expired session gets none of the former homes', async ({ page }) => {
  await startAs(page, 'yijun')
  // This starting state shows that there was something to remove, without which the zeros below
  // would prove nothing.
  expect(await homes(page)).toEqual([3, 2])
  await loseSession(page)
  await signIn(page, '0933667788')
  await page
    .getByRole('dialog')
    .filter({ hasText: '是否需要同步已開通戶別' })
    .getByRole('button', { name: '取消' })
    .click()
  await page.getByRole('dialog', { name: '戶別已從這支手機移除' }).getByRole('button', { name: '確定' }).click()
  expect(await homes(page)).toEqual([0, 0])
  await tab(page, '社區').click()
  await expect(currentPage(page)).toContainText('尚未開通社區')
  // The reload shows that the homes are gone from what the app starts with, and not just from
  // memory.
  await page.reload()
  await expect(tab(page, '社區')).toBeInViewport()
  expect(await homes(page)).toEqual([0, 0])
})

test('a visitor keeps the homes after an expired session', async ({ page }) => {
  await startAs(page, 'yijun')
  await loseSession(page)
  await page.getByText('略過').click()
  await expect(tab(page, '社區')).toBeInViewport()
  // Polled, because the lists may still be loading when the tab comes into view.
  await expect.poll(() => homes(page)).toEqual([3, 2])
})

test('what is being typed when a session expires is there again after the sign-in', async ({ page }) => {
  await startAs(page, 'yijun', '/#/feedback/feedbackAdd/18030501')
  // The locator searches anew on each use, so after the sign-in it finds the field even if the
  // page was built again.
  const text = currentPage(page).getByLabel('描述')
  // Sixteen characters times 18 make 288, so a long text has to survive whole.
  const complaint = '樓梯間的燈壞了，晚上回家很危險。'.repeat(18)
  await text.fill(complaint)
  await loseSession(page)
  await signIn(page)
  await expect(text).toHaveValue(complaint)
})

test('a half-filled ballot is there again after an expired session', async ({ page }) => {
  await startAs(page, 'yijun', '/#/vote/voteDetail/301/1203')
  await press(page, '開始投票')
  // Counting starts at 0, so this is the second choice. A ballot that merely fell back to its
  // first choice would fail.
  const choice = currentPage(page).getByRole('radio').nth(1)
  await choice.check()
  await loseSession(page)
  await signIn(page)
  await expect(choice).toBeChecked()
})

test('a half-written rating of a consultation is there again after an expired session', async ({ page }) => {
  await startAs(page, 'yijun', '/#/chat/consultOrderDetail/46052')
  const sheet = page.getByRole('dialog', { name: '您給此次的服務幾顆星呢？' })
  const note = sheet.getByRole('textbox')
  await note.fill('師傅很準時，也把廚房收拾乾淨')
  await loseSession(page)
  await signIn(page)
  await expect(note).toHaveValue('師傅很準時，也把廚房收拾乾淨')
})

test('a browser tab that asks for a sign-in follows the one where the member has signed in', async ({
  page,
  context,
}) => {
  await startAs(page, 'yijun')
  await loseSession(page)
  // Both tabs share the context's storage. After this one has loaded, the test only watches it, so
  // it must notice the sign-in of the other tab by itself.
  const other = await context.newPage()
  await other.goto('/')
  await expect(other.getByRole('heading', { name: '註冊/登入' })).toBeInViewport()
  await signIn(page)
  await expect(tab(other, '首頁')).toBeInViewport()
  await expect(other.getByRole('heading', { name: '註冊/登入' })).not.toBeInViewport()
})
