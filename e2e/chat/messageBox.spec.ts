/*
 * Covers the message box: opening, removing and marking messages, pushes that arrive meanwhile,
 * and loading that fails. The number in the tab's name is the main evidence, as it shows whether
 * the app's count follows what happened to the messages. Faults are switched on in the sandbox
 * with setFault and lifted by calling it without a kind, so a test has to lift its fault before it
 * expects a retry to work.
 */
import { expect, type Page } from '@playwright/test'
import { button, goBack, loseResponse, setFault, startAs } from '../app.ts'
import { answer, isOn } from '../settings/steps.ts'
import { test } from '../test.ts'

/**
 * A text name matches any part of the button's name, so a piece of the message is enough. Several
 * rows can share it, and a click then needs first().
 */
const row = (page: Page, text: string) => page.locator('.page-current').getByRole('button', { name: text })
const boxTab = (page: Page, name: string) => page.getByRole('tab', { name })
const push = (page: Page, data: object) => page.request.post('/sandbox/pushes', { data })

test('an unread message leads to its page, and is read on the way back', async ({ page }) => {
  await startAs(page, 'yijun')
  await button(page, '訊息匣，有未讀訊息').click()
  await expect(boxTab(page, '我的提醒 3')).toHaveAttribute('aria-selected', 'true')
  await row(page, '您有新的包裹').first().click()
  await expect(page.getByRole('heading', { name: '包裹' })).toBeVisible()
  // Pages that were left can keep their own back button, so the last one is taken.
  await button(page, '返回').last().click()
  await expect(boxTab(page, '我的提醒 2')).toBeVisible()
  // The wheel acts on whatever lies under the pointer, which therefore has to be over the list
  // first.
  await page.mouse.move(200, 400)
  // One scroll may not reach the end if more rows load on the way, so the block is repeated until
  // the closing line shows. The short timeout inside lets the next scroll come soon.
  await expect(async () => {
    await page.mouse.wheel(0, 3000)
    await expect(page.getByText('僅顯示3個月內資料')).toBeVisible({ timeout: 500 })
  }).toPass()
  await expect(row(page, '訪客已離開')).toBeVisible()
})

test('a message opens although it can not be marked as read', async ({ page }) => {
  await startAs(page, 'yijun', '/#/messageBox/')
  await page.route('**/NotificationBox/ReadNotification', (route) => route.fulfill({ status: 500, body: '{}' }))
  await row(page, '您有新的包裹').first().click()
  await expect(page.getByRole('heading', { name: '包裹' })).toBeVisible()
  await button(page, '返回').last().click()
  // The failed request must not be counted as success, so the number stays at 3.
  await expect(boxTab(page, '我的提醒 3')).toBeVisible()
})

test('a push for another list is announced, and leads to its row', async ({ page }) => {
  await startAs(page, 'yijun', '/#/messageBox/')
  await boxTab(page, '交流廳').click()
  await expect(row(page, '社區故事')).toBeVisible()
  await push(page, { title: '包裹通知', message: '冷凍包裹請今天領取。', additionalData: { FeatureName: 'postal' } })
  // The push belongs to a list that is not showing, so it is announced by a button, which has to
  // switch the list and bring the row into view.
  await button(page, '新通知').click()
  await expect(row(page, '冷凍包裹請今天領取')).toBeInViewport()
  await expect(button(page, '新通知')).toHaveCount(0)

  await boxTab(page, '交流廳').click()
  await row(page, '社區故事').click()
  await isOn(page, '交流廳')
  await push(page, { title: '包裹通知', message: '又有一件包裹。', additionalData: { FeatureName: 'postal' } })
  await expect(page.getByRole('status').filter({ hasText: '又有一件包裹' })).toBeVisible()
  await goBack(page)
  // The count began at 3 and two pushes have arrived, which makes 5. Coming back to the box shows
  // them already, so no announcement is left over.
  await expect(boxTab(page, '我的提醒 5')).toBeVisible()
  await expect(button(page, '新通知')).toHaveCount(0)
})

/**
 * Editing takes two steps, as the first dialog asks which list is meant. The result is a locator
 * and not a fixed element, so it stays valid when the popup is closed and opened again.
 */
async function edit(page: Page, list: string) {
  await button(page, '編輯').click()
  await page.getByRole('dialog').getByRole('button', { name: list }).click()
  return page.getByRole('dialog', { name: '編輯' })
}

test('messages are removed and read together, and a refusal changes nothing', async ({ page }) => {
  await startAs(page, 'yijun', '/#/messageBox/')
  const popup = await edit(page, '我的提醒')
  await popup.getByRole('checkbox', { name: '您有新的包裹' }).first().click()
  await popup.getByRole('checkbox', { name: '訪客即將到訪' }).click()
  await setFault(page, 'notifications', 'error')
  await popup.getByRole('button', { name: '刪除' }).click()
  await answer(page, '刪除')
  // The first answer confirms the removal and the second turns down the offer after its failure.
  // The selection must still be there for another try.
  await answer(page, '取消')
  await expect(popup.getByRole('checkbox', { name: '訪客即將到訪' })).toBeChecked()

  await setFault(page, 'notifications')
  await popup.getByRole('button', { name: '刪除' }).click()
  await answer(page, '刪除')
  await expect(popup).toBeHidden()
  await expect(row(page, '訪客即將到訪')).toHaveCount(0)
  // Two messages are gone but the count falls only from 3 to 2, so just one of them was unread.
  await expect(boxTab(page, '我的提醒 2')).toBeVisible()

  await edit(page, '我的提醒')
  await popup.getByRole('checkbox', { name: '全選' }).click()
  await popup.getByRole('button', { name: '已讀' }).click()
  await answer(page, '已讀')
  await expect(popup).toBeHidden()
  // Compares the whole text, because the locator alone would also accept a tab that still carries
  // a number.
  await expect(boxTab(page, '我的提醒')).toHaveText('我的提醒')
})

test('messages that were removed without a response are gone, and no longer counted', async ({ page }) => {
  await startAs(page, 'yijun', '/#/messageBox/')
  const popup = await edit(page, '我的提醒')
  await popup.getByRole('checkbox', { name: '您有新的包裹' }).first().click()
  await popup.getByRole('checkbox', { name: '訪客即將到訪' }).click()
  await loseResponse(page, '/RemoveNotices')
  await popup.getByRole('button', { name: '刪除' }).click()
  await answer(page, '刪除')
  await expect(page.getByText('可能已經成功')).toBeVisible()
  await answer(page, '確定')
  await expect(popup.getByRole('checkbox', { name: '訪客即將到訪' })).toHaveCount(0)
  // The removed messages must leave the selection too, or the button would offer to remove them
  // again.
  await expect(popup.getByRole('button', { name: '刪除' })).toBeDisabled()
  await popup.getByRole('button', { name: '取消' }).click()
  await expect(boxTab(page, '我的提醒 2')).toBeVisible()
})

test('leaving with a selection asks first, and keeps it when the user stays', async ({ page }) => {
  await startAs(page, 'yijun', '/#/messageBox/')
  const popup = await edit(page, '我的提醒')
  const all = popup.getByRole('checkbox', { name: '全選' })
  await all.click()
  await popup.getByRole('checkbox', { name: '訪客即將到訪' }).click()
  // With one row unticked again, this click leaves 全選 unchecked, and the one after the check
  // selects the rows anew.
  await all.click()
  await expect(all).not.toBeChecked()
  await all.click()
  // Arrives in the middle of editing. It must neither disturb the selection nor be lost, which the
  // last line checks once the popup has closed.
  await push(page, { title: '包裹通知', message: '新包裹', additionalData: { FeatureName: 'postal' } })
  await page.goBack()
  await answer(page, '取消')
  await expect(popup.getByRole('checkbox', { name: '您有新的包裹' }).first()).toBeChecked()
  await popup.getByRole('button', { name: '取消' }).click()
  await answer(page, '離開')
  await expect(row(page, '新包裹')).toBeVisible()
})

test('without an answer the box offers a retry, and the chats stay within reach', async ({ page }) => {
  // Starts on a page outside the box, so that the fault is in place before the messages are first
  // requested.
  await startAs(page, 'yijun', '/sandbox/people')
  await setFault(page, 'notifications', 'error')
  await page.goto('/#/messageBox/')
  await expect(boxTab(page, '聊聊')).toBeVisible()
  await setFault(page, 'notifications')
  await page.getByRole('alert').getByRole('button', { name: '再試一次' }).click()
  await expect(row(page, '您有新的包裹').first()).toBeVisible()
})

test('what failed without a connection loads by itself when that returns', async ({ page, context }) => {
  await startAs(page, 'yijun', '/sandbox/people')
  await setFault(page, 'notifications', 'offline')
  await page.goto('/#/messageBox/')
  await expect(page.getByRole('alert').getByRole('button', { name: '再試一次' })).toBeVisible()
  // The fault has to be lifted before the connection returns, or the automatic attempt would fail
  // as well. Going offline and online again gives the browser the change to report, and no retry
  // button is pressed.
  await setFault(page, 'notifications')
  await context.setOffline(true)
  await expect(page.getByRole('alert').filter({ hasText: '未連接至網路' })).toBeVisible()
  await context.setOffline(false)
  await expect(row(page, '您有新的包裹').first()).toBeVisible()
})
