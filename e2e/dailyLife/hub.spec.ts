/*
 * Exercises the hub of tools: its sections, the shortcuts marked with hearts, and how a tool
 * opens. Tiles are looked up inside their named section, because a tool can appear in more than
 * one. Faults and refusals are switched on just before the step they should hit and lifted before
 * the recovery, so each test sees both the failure and the way out of it.
 */
import { expect, type Page } from '@playwright/test'
import { button, calls, currentPage, inApp, refuse, setFault, startAs, tab } from '../app.ts'
import { test } from '../test.ts'

const hub = '/#/zoduzavo/zoduzavoList'
const section = (page: Page, name: string) => page.getByRole('region', { name })
const tile = (page: Page, group: string, name: string) =>
  section(page, group).getByRole('button', { name, exact: true })
const hearts = (page: Page, group: string) => section(page, group).getByRole('img', { name: '快捷' })

test('the wallet tab opens the hub at its section, and shortcuts outlive a restart', async ({ page }) => {
  await startAs(page, 'yijun')
  await tab(page, '錢包').click()
  await currentPage(page).getByRole('button', { name: '生活繳費' }).click()
  await expect(tile(page, '生活繳費', '燃料費')).toBeInViewport()
  await tile(page, '生活繳費', '編輯快捷').click()
  await tile(page, '生活繳費', '水費').click()
  await tile(page, '生活繳費', '電費').click()
  // Both hearts were set in the bill section, yet one must also show among the recommendations,
  // where one of the two tools is listed again.
  await expect(hearts(page, '本週推薦')).toHaveCount(1)
  // The write may come after the click, hence the poll. The text is compared as a whole, so the
  // order of the ids counts too.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('easyLike'))).toBe('["42","41"]')

  // Going to the hub directly could change only the part of the address after the hash, which
  // doesn't reload the document. The detour through another page makes the app start anew and read
  // the shortcuts from storage.
  await page.goto('/sandbox/')
  await page.goto(hub)
  await expect(hearts(page, '生活繳費')).toHaveCount(2)
})

test('the hub that could not be loaded appears when the network returns', async ({ page, context }) => {
  await startAs(page, 'yijun')
  await setFault(page, '*', 'error')
  await inApp(page, async () => (await import('@/shell/router/views')).openPage('zoduzavoList', {}))
  await expect(page.getByText('目前無法取得資訊')).toBeVisible()
  // The fault has to go before the connection returns, or the new attempt would fail as well. No
  // retry button is pressed: coming back online must be enough to load the hub.
  await setFault(page, '*')
  await context.setOffline(true)
  await expect(page.getByText('未連接至網路')).toBeVisible()
  await context.setOffline(false)
  await expect(tile(page, '生活繳費', '水費')).toBeVisible()
})

test('a refused save puts the heart back, and a visitor is asked to join', async ({ page }) => {
  await startAs(page, 'zhihao', hub)
  await refuse(page, '/Resource/CUResourceKeep')
  await tile(page, '交通出行', '編輯快捷').click()
  await tile(page, '交通出行', '即時油價').click()
  await expect(page.getByText('快捷儲存失敗')).toBeVisible()
  await expect(hearts(page, '交通出行')).toHaveCount(4)
  // This message shows that the refused click was a removal. With the heart back, the member holds
  // ten tools again and an eleventh is turned down; had the removal stayed, nine would have left
  // room for this one.
  await tile(page, '交通出行', '公共單車').click()
  await expect(page.getByText('最多可以設定10項工具喔！')).toBeVisible()

  await startAs(page, 'visitor', hub)
  await tile(page, '交通出行', '編輯快捷').click()
  await expect(page.getByText('快捷為會員限定功能')).toBeVisible()
})

test('a refused tool list is not kept, and tools open by their kind of link', async ({ page }) => {
  await refuse(page, '/Resource/GetResource')
  await startAs(page, 'yijun', hub)
  await expect(page.getByText('目前無法取得資訊')).toBeVisible()
  await page.unrouteAll()
  // The retry has to ask the server again. If the refused answer had been kept, the tiles used
  // below would never appear.
  await button(page, '再試一次').click()
  await tile(page, '交通出行', '公共單車').click()
  await button(page, '暫時不用').click()
  await tile(page, '生活繳費', '水費').click()
  await expect(page.getByText('開啟外部瀏覽器')).toBeVisible()
  await button(page, '取消').click()
  await tile(page, '社區生活', '點數介紹').click()
  await expect(currentPage(page).getByText('用 Mobbo 幣換好康')).toBeVisible()
  await currentPage(page).getByRole('button', { name: '返回' }).click()
  await tile(page, '社區生活', '住戶教學').click()
  await expect(page.frameLocator('iframe:visible').getByText('第一次使用？')).toBeVisible()
})

test("a link's tool opens once, not again on the way back", async ({ page }) => {
  await startAs(page, 'yijun', '/#redezedavared://zoduzavo?tab=1;id=11')
  await expect(page.getByText('下週油價預測')).toBeVisible()
  await currentPage(page).getByRole('button', { name: '返回' }).click()
  await expect.poll(async () => (await calls(page, '/v3.1/Resource/Promote')).length).toBe(2)
  // A second opening would come with a delay, and something that should not happen can't be
  // awaited. So the test waits for the second Promote request, gives a wrong opening time to
  // happen, and only then looks at the active page.
  await page.waitForTimeout(1200)
  expect(await inApp(page, async () => (await import('@/shell/router/views')).activePage())).toBe('zoduzavoList')
})
