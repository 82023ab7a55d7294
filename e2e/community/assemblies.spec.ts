/*
 * Drives the app in a browser through its assembly pages: from a list row to the meeting's detail,
 * on to its votes and back, and to the check-in barcode. Scenarios sign in through startAs and
 * then look mainly inside currentPage. Failures come from routes laid over single endpoints, while
 * act changes the data behind the app. A route has to be in place before the request it is meant
 * for, and settled separates one page change from the next.
 */
import { expect } from '@playwright/test'
import { act, calls, currentPage, inApp, settled, startAs } from '../app.ts'
import { test } from '../test.ts'
import { button } from './hubSteps.ts'

const list = '/#/communityActivity/communityActivityList'

test('a meeting shows its attendance and tallies, and leads to the check-in barcode', async ({ page }) => {
  await startAs(page, 'yijun', list)
  await button(page, /第十三屆/).click()
  await expect(currentPage(page).getByText('66.67％（125戶／12301.57平方公尺）')).toBeVisible()
  await expect(button(page, '開會通知單.pdf')).toBeVisible()
  await currentPage(page).getByRole('tab', { name: '開會資訊' }).click()
  await expect(currentPage(page).getByText('已達到開會表決標準')).toBeVisible()

  await button(page, /年度財務報告/).click()
  await expect(currentPage(page).getByRole('progressbar', { name: '同意 118票' })).toHaveAttribute(
    'aria-valuenow',
    '89.39',
  )
  await expect(currentPage(page).getByText('未投票')).toBeHidden()
  await expect(button(page, '詳細說明')).toBeHidden()
  await expect(button(page, /年度財務報告/)).toBeHidden()

  await button(page, /充電設備/).click()
  await expect(currentPage(page).getByText('未投票 37票')).toBeVisible()
  await button(page, '詳細說明').click()
  await currentPage(page).getByRole('tab', { name: '區分所有權比例' }).click()
  await expect(currentPage(page).getByText('48.48％（6315.25平方公尺）')).toBeVisible()

  await button(page, '返回').click()
  await expect(currentPage(page).getByText('表決結果')).toBeVisible()
  await settled(page)
  await button(page, '返回').click()
  await expect(currentPage(page).getByRole('tab', { name: '開會資訊' })).toHaveAttribute('aria-selected', 'true')
  await button(page, '顯示報到條碼').click()
  await expect(currentPage(page).locator('.code-card').first()).toBeVisible()
})

test('a household that is not on the list cannot check in, and a deleted meeting goes back', async ({ page }) => {
  await startAs(page, 'jiahao', list)
  await button(page, /電梯汰換/).click()
  await expect(currentPage(page).getByText('不在本次會議的出席名冊')).toBeVisible()
  await expect(button(page, '顯示報到條碼')).toBeDisabled()
  await settled(page)
  await button(page, '返回').click()
  await act(page, 'deleteMeeting', { meeting: '103' })
  await button(page, /外牆修繕/).click()
  await expect(page.getByText('會議資料已刪除')).toBeVisible()
  // count() reads once, while the deletion message is showing. A retrying toHaveCount(0) could
  // pass merely because the page had already gone back.
  expect(await button(page, '再試一次').count()).toBe(0)
  await expect(currentPage(page).getByRole('tab', { name: '進行中' })).toBeVisible()
})

test('a failed list offers a retry, and an expired token is renewed once', async ({ page }) => {
  // Shifted off one per request: the first load gets 500, the retry gets 401, and the third finds
  // the array empty and goes through. Only that third request is expected among the calls, and no
  // click asks for it.
  const answers = [500, 401]
  await page.route('**/Assemblies/InProgressV2*', (route) => {
    const status = answers.shift()
    return status ? route.fulfill({ status }) : route.continue()
  })
  await startAs(page, 'yijun', list)
  await button(page, '再試一次').click()
  await expect(button(page, /第十三屆/)).toBeVisible()
  expect(await calls(page, '/Assemblies/InProgressV2')).toHaveLength(1)
})

test('a meeting keeps its tab and its check-in button when the reload on return fails', async ({ page }) => {
  await startAs(page, 'yijun', '/#/communityActivity/unitOwnerAssembly/assemblyDetail/101/1')
  await expect(button(page, '顯示報到條碼')).toBeEnabled()
  await settled(page)
  await inApp(page, async () => (await import('@/shell/router/views')).openPage('assemblyDetail', { id: 102 }))
  await expect(currentPage(page).getByRole('heading', { name: /電梯汰換/ })).toBeVisible()
  await settled(page)
  // Laid only now, after 101 has loaded once, so that the reload on return is what gets aborted.
  await page.route('**/Assembly/101', (route) => route.abort())
  await button(page, '返回').click()
  await expect(button(page, '再試一次')).toBeVisible()
  // Soft, so that a lost tab is reported and the button below is still checked.
  await expect.soft(currentPage(page).getByRole('tab', { name: '開會資訊' })).toHaveAttribute('aria-selected', 'true')
  await expect(button(page, '顯示報到條碼')).toBeEnabled()
})
