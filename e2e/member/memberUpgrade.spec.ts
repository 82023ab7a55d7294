/*
 * Covers the invitation to upgrade an account, in its compulsory form for an older social account
 * and in the form that a phone member can put off. The first test tries the ways around the
 * dialog, swipes through its story and signs out. The second checks the page under the dialog and
 * that the invitation stays away after a reload.
 */
import { expect, type Page } from '@playwright/test'
import { calls, currentPage, forgetCalls, startAs, tab } from '../app.ts'
import { test } from '../test.ts'

async function swipe(page: Page, distance: number) {
  const headline = page.getByText('會員升級好禮')
  // One finger starting at height 400. A distance of -80 ends at 320, an upward swipe that brings
  // the story in, and 80 ends at 480 and takes it away.
  const finger = (clientY: number) => [{ identifier: 0, clientX: 100, clientY }]
  await headline.dispatchEvent('touchstart', { touches: finger(400) })
  await headline.dispatchEvent('touchend', { changedTouches: finger(400 + distance) })
}

test('a member with an older social account upgrades or signs out, and nothing else', async ({ page }) => {
  await startAs(page, 'yating')
  const welcome = page.getByRole('dialog', { name: '升級綁定手機會員' })
  await expect(welcome).toBeVisible()
  // Neither the back button nor Escape may close this dialog. The swipes and buttons below still
  // need it.
  await page.goBack()
  await page.keyboard.press('Escape')
  const story = page.getByText('個人帳戶資訊整合')
  await expect(story).toHaveCount(0)
  await swipe(page, -80)
  await expect(story).toBeAttached()
  await swipe(page, 80)
  await expect(story).toHaveCount(0)

  const leave = async () => {
    await welcome.getByRole('button', { name: '取消' }).click()
    await page.getByRole('button', { name: '登出當前會員' }).click()
  }
  const farewell = page.getByRole('dialog', { name: '社群會員停止服務' })
  await leave()
  await farewell.getByRole('button', { name: '取消' }).click()
  await leave()
  // Clears the record so that the single call expected below can only come from the confirmed
  // sign-out, not from the cancelled one.
  await forgetCalls(page)
  await farewell.getByRole('button', { name: '確定登出' }).click()
  await expect(farewell).toHaveCount(0)
  expect(await calls(page, '/v4/Authentication/apiLoginRemoveBind')).toHaveLength(1)
  await expect(page.getByRole('heading', { name: '註冊/登入' })).toBeInViewport()
})

test('a phone member may put the invitation off, and finds the link that has started the app below it', async ({
  page,
}) => {
  await startAs(page, 'meiling', '/#redezedavared://mCard')
  await expect(currentPage(page).getByRole('heading', { name: '行動卡夾' })).toBeAttached()
  await page.getByRole('button', { name: '下次提醒' }).click()
  // A trial click makes all the checks of a real one without clicking, so it fails if something
  // still covers the heading.
  await currentPage(page).getByRole('heading', { name: '行動卡夾' }).click({ trial: true })
  await page.reload()
  await expect(tab(page, '個人')).toBeVisible()
  // Gives the invitation time to appear, since a count of 0 would otherwise pass straight after
  // the reload.
  await page.waitForTimeout(1000)
  await expect(page.getByRole('dialog')).toHaveCount(0)
})
