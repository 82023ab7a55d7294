/*
 * Walks through the store lists, the one near a community and the official one, and through the
 * page of a single store with its rating. Tests that call atHome run with a position; those that
 * do not check how the lists behave without one. Requests are refused, held or left unanswered to
 * show that the list and the store's details do not depend on ratings, marks or categories.
 * Members can rate, while a visitor is told that this is for members.
 */
import { expect } from '@playwright/test'
import { currentPage, refuse, settled, startAs, tab } from '../app.ts'
import { button } from '../community/hubSteps.ts'
import { holdRequests } from '../payments/steps.ts'
import { test } from '../test.ts'
import { atHome, names } from './steps.ts'

const list = '/#/communityStore/communityStoreList/18030501'

test('a resident filters and sorts the nearby stores, and rates one', async ({ page, context }) => {
  await atHome(context)
  await startAs(page, 'yijun', '/#/communityMain')
  await button(page, '周邊店家').focus() // on a later page of the tools
  await page.keyboard.press('Enter')
  await expect(names(page)).toHaveCount(11)
  await expect(names(page).first()).toHaveText('轉角咖啡')

  await button(page, '篩選類別').click()
  await page.getByRole('checkbox', { name: '餐飲小吃' }).check()
  // Closing the dialog without 完成 must discard the tick: the button keeps its plain label, and the
  // box is empty when the dialog opens again.
  await page.getByRole('button', { name: '關閉' }).click()
  await expect(button(page, '篩選類別')).toBeVisible()
  await button(page, '篩選類別').click()
  await expect(page.getByRole('checkbox', { name: '餐飲小吃' })).not.toBeChecked()
  await page.getByRole('checkbox', { name: '餐飲小吃' }).check()
  await page.getByRole('checkbox', { name: '健康美容' }).check()
  await page.getByRole('button', { name: '完成' }).click()
  await expect(button(page, '已選取 2項')).toBeVisible()
  // Two categories together leave 6 of the 11 stores.
  await expect(names(page)).toHaveCount(6)
  // The list is scrolled to its end first, so that seeing the first row in full after sorting
  // proves that it went back to the top.
  await names(page).last().scrollIntoViewIfNeeded()
  await button(page, '排序').click()
  await button(page, '評分（由高到低）').click()
  await expect(names(page).first()).toHaveText('安心藥局')
  await expect(names(page).first()).toBeInViewport({ ratio: 1 })

  await button(page, /青青手搖茶/).click()
  const score = currentPage(page).locator('header .score')
  await expect(score).toHaveText('3.9')
  await button(page, '送出').click()
  await expect(page.getByText('請先點選星星')).toBeVisible()
  await currentPage(page).getByRole('radio', { name: '4 顆星' }).check()
  // The double click tries to send the rating twice; the text must be found as a single element,
  // since the locator rejects several.
  await button(page, '送出').dblclick()
  await expect(page.getByText('更新評分成功')).toBeVisible()
  await button(page, '修改').click()
  await currentPage(page).getByRole('radio', { name: '5 顆星' }).check()
  await button(page, '送出').click()
  await expect(button(page, '修改')).toBeVisible()
  // Changing the own rating from 4 to 5 stars also renews the score in the header, from 3.9 to 4,
  // without leaving the page.
  await expect(score).toHaveText('4')

  await button(page, '返回').click()
  await expect(button(page, '已選取 2項')).toBeVisible()
  // Filter and rows have to survive the visit to a store, and the store opened again must know the
  // rating given before.
  await expect(names(page)).toHaveCount(6)
  await button(page, /青青手搖茶/).click()
  await expect(button(page, '修改')).toBeVisible()
  await expect(currentPage(page).getByRole('radio', { name: '5 顆星' })).toBeChecked()
})

test('a store is shown although the own rating can not be read', async ({ page }) => {
  await refuse(page, '/Stores/FilterStoreScore')
  // The refusal is held back until release(), which makes both states visible: first the rating
  // block stands beside the store's details, then it disappears once the refusal arrives.
  const rating = await holdRequests(page, '**/Stores/FilterStoreScore*')
  await startAs(page, 'yijun', '/#/communityStore/communityStoreDetail/5107')
  await expect(currentPage(page).getByText('店家介紹')).toBeVisible()
  await expect(page.getByText('我的評價')).toBeVisible()
  rating.release()
  await expect(page.getByText('我的評價')).toHaveCount(0)
})

test('the nearby stores and their phone numbers do not wait for what is less important', async ({ page, context }) => {
  await atHome(context)
  // A handler that does nothing leaves the request pending for good, which is harder on the app
  // than an error, because no failure ever sets it going again.
  await page.route(/FilterStoreScore|NotificationNew|FilterStoreTypeByHasStores/, () => undefined) // never answered
  await startAs(page, 'yijun', list)
  await expect(names(page)).toHaveCount(11, { timeout: 5000 })
  await button(page, /轉角咖啡/).click()
  // A button whose name begins with 0 and another digit is taken for a phone number.
  await expect(currentPage(page).getByRole('button', { name: /^0\d/ }).first()).toBeVisible({ timeout: 5000 })
  // As long as the own rating is unanswered, the stars are shown but can not be used.
  await expect(currentPage(page).getByRole('radio', { name: '4 顆星' })).toBeDisabled()
})

test('a store that refuses ratings says so, and keeps the stars', async ({ page }) => {
  await startAs(page, 'yijun', '/#/communityStore/communityStoreDetail/5107')
  await currentPage(page).getByRole('radio', { name: '2 顆星' }).check()
  await button(page, '送出').click()
  await expect(page.getByText('更新評分失敗')).toBeVisible()
  // The choice stays after the failure, so the rating can be sent again without picking the stars
  // anew.
  await expect(currentPage(page).getByRole('radio', { name: '2 顆星' })).toBeChecked()
})

test('without a position, the stores are ordered by rating', async ({ page }) => {
  await startAs(page, 'yijun', list)
  await expect(names(page).first()).toHaveText('安心藥局')
  // The unknown distance is shown as a question mark instead of a number.
  await expect(button(page, /安心藥局/)).toContainText('?m')
})

test('a failed list is no empty community, and works again without the marks for new stores', async ({
  page,
  context,
}) => {
  await atHome(context)
  // Only the marks are refused at first, and all 11 stores must still appear.
  await refuse(page, '**/NotificationNew*')
  await startAs(page, 'yijun', list)
  await expect(names(page)).toHaveCount(11)
  await refuse(page, '**/FilterOrigLocationStoreList*')
  await button(page, '重新整理').click()
  await expect(currentPage(page).getByRole('alert')).toBeVisible()
  // An error must not pass for an empty result, which has a text of its own.
  await expect(page.getByText('您的社區尚未建立周邊店家')).toBeHidden()
  // Only the list is let through again; the marks stay refused while the button in the alert loads
  // it anew.
  await page.unroute('**/FilterOrigLocationStoreList*')
  await currentPage(page).getByRole('alert').getByRole('button').click()
  await expect(names(page)).toHaveCount(11)
})

test('a visitor browses the official stores, and signs in to rate one', async ({ page, context }) => {
  await atHome(context)
  await startAs(page, 'visitor')
  await expect(tab(page, '社區')).toBeVisible()
  await page.goto('/#redezedavared://officialStores')
  await expect(names(page).first()).toHaveText('晴日早午餐')
  // Scrolling to the last row can bring in more rows, which makes another row the last. The block
  // is repeated until the closing text is in view, and only then is the total of 23 checked.
  await expect(async () => {
    await names(page).last().scrollIntoViewIfNeeded()
    await expect(page.getByText('噢不！沒有更多了')).toBeInViewport({ timeout: 500 })
  }).toPass()
  await expect(names(page)).toHaveCount(23)

  await button(page, '篩選類別').click()
  await button(page, '寵物').click()
  await button(page, '完成').click()
  await expect(names(page)).toHaveText(['汪喵診所', '尾巴美容'])
  await button(page, /汪喵診所/).click()
  await expect(button(page, /02-2960/)).toBeVisible()
  await button(page, /store-site/).click()
  // The store's site opens in a frame inside the app, so one step back returns to the store and
  // the next to the filtered list.
  await expect(page.locator('iframe').last().contentFrame().getByText('歡迎光臨')).toBeVisible()
  await page.goBack()
  await button(page, '返回').click()
  await expect(button(page, '已選取1項')).toBeVisible()

  await button(page, '排序').click()
  await button(page, '最新').click()
  // Choosing the newest order drops the category filter, unlike the visit to a store, which kept
  // it.
  await expect(button(page, '已選取1項')).toBeHidden()
  await button(page, /蜜蜂甜點工作室/).click()
  // A store with a score of zero shows 0.0. The visitor can still pick stars and is stopped only
  // when sending.
  await expect(currentPage(page).locator('header .score')).toHaveText('0.0')
  await currentPage(page).getByRole('radio', { name: '5 顆星' }).check()
  await button(page, '送出').click()
  await expect(page.getByText('此功能限定會員使用')).toBeVisible()
})

test('without a position, the nearby stores come by rating until another order is chosen', async ({ page }) => {
  await startAs(page, 'yijun', list)
  // Finds the option whether it is built as a radio or as a button.
  const order = (name: string) => page.getByRole('radio', { name }).or(button(page, name)).first()
  await expect(names(page)).toHaveCount(11)
  const first = await names(page).first().innerText()
  await button(page, '排序').click()
  // The list starts by rating, so a different first row shows that the order by distance has been
  // applied.
  await order('距離').click()
  await expect(names(page).first()).not.toHaveText(first)
  const nearest = await names(page).first().innerText()
  await names(page).nth(1).click()
  await expect(button(page, '送出')).toBeVisible()
  await button(page, '返回').click()
  await settled(page)
  await page.waitForTimeout(500) // it is read again
  // Rating is the order used while none is chosen. The second reading on return must not fall back
  // to it once distance has been picked.
  await expect(names(page).first()).toHaveText(nearest)
})

test('without a position, the official stores ask for location services', async ({ page }) => {
  await startAs(page, 'visitor', '/#/officialStore/officialStoreList')
  await expect(page.getByText('無法取得位置訊息')).toBeVisible()
  await button(page, '排序').click()
  await button(page, '最新').click()
  await expect(page.getByText('請開啟定位權限')).toBeVisible()
})
