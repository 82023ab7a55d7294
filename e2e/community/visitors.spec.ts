/*
 * Follows a visitor's booking through the app: registration, the pass with its QR code, edits,
 * cancellation, and what happens when a request fails or the family changes the same visit
 * meanwhile. The helpers at the top work the edit popup and count the requests for QR codes, which
 * tells a reused code from a new one. Changes by the family call the backend endpoints directly,
 * so the open page learns of them only when it next asks, on returning to the app or on saving.
 * Visits are found by the visitor's name, which therefore has to stay unique in the list.
 */
import { expect, type Page } from '@playwright/test'
import { act, calls, currentPage, inApp, loseResponse, refuse, returnToApp, settled, startAs } from '../app.ts'
import { test } from '../test.ts'
import { answer, dialog, isOn } from './dialogSteps.ts'
import { button } from './hubSteps.ts'

/**
 * The name is matched as a substring of the whole record. Two records with the same name would
 * make an action on the result fail.
 */
const visit = (page: Page, name: string) => currentPage(page).getByRole('article').filter({ hasText: name })
const qrCode = (page: Page) => currentPage(page).getByRole('img', { name: /QR Code/ })
const popup = (page: Page) => page.getByRole('dialog', { name: '訪客登記修改' })
/**
 * The id is that of the booking: 5 is 林媽媽's visit, and 6 the one that the first test adds.
 */
const qrRequests = (page: Page, id: number) => calls(page, `/v3.20/Guest/QRcode/${id}`)

/**
 * Moves the arrival by one step of the minutes list, whichever time the visit has.
 */
async function changeTime(page: Page) {
  await popup(page).getByRole('combobox', { name: '預計抵達時間' }).click()
  const minutes = page.getByRole('listbox', { name: '分' })
  const chosen = minutes.getByRole('option', { selected: true })
  const before = await chosen.innerText()
  // At 00 there is nothing above to go to, so it steps down. From another value it steps up.
  await minutes.press(before === '00' ? 'ArrowDown' : 'ArrowUp')
  // Waits until the list has taken the step, as confirming earlier could keep the old time.
  await expect(chosen).not.toHaveText(before)
  await answer(page, '完成')
}

/**
 * For edits that end with the pass on show: confirms the question, requires a QR code, closes the
 * pass and waits for the records, so the caller can look at the list at once.
 */
async function saveEdit(page: Page) {
  await popup(page).getByRole('button', { name: '確定登記' }).click()
  await answer(page, '確定')
  await expect(qrCode(page)).toBeVisible()
  await button(page, '關閉').click()
  await expect(currentPage(page).getByRole('heading', { name: '訪客紀錄' })).toBeVisible()
}

test('a visitor is registered, gets a pass, is moved and is cancelled', async ({ page }) => {
  await startAs(page, 'yijun', '/#/visitor/visitorRegistration/18030501')
  await currentPage(page).getByLabel('訪客/廠商名稱').fill('王伯伯')
  await currentPage(page).getByLabel('手機號碼').fill('912345678')
  await currentPage(page).getByLabel('車號').fill('abc-1234')
  // The first try lacks a household. Instead of sending, the form puts the focus on the field that
  // is missing.
  await button(page, '確定登記').click()
  const household = currentPage(page).getByRole('combobox', { name: '拜訪戶別' })
  await expect(household).toBeFocused()
  await household.click()
  await page.getByRole('radio', { name: 'B 棟' }).check()
  await answer(page, '完成')
  await page.waitForTimeout(300) // the button ignores taps for a moment after the first try
  // Two quick taps must book once, which the count of requests below verifies.
  await button(page, '確定登記').dblclick()
  await expect(qrCode(page)).toBeVisible()
  // Six digits with single spaces between them, such as 1 2 3 4 5 6.
  await expect(currentPage(page).getByText(/^\d( \d){5}$/)).toBeVisible()
  expect(await calls(page, '/v4.16/Guest/BookGuest/18030501/1203')).toHaveLength(1)

  const download = page.waitForEvent('download')
  await button(page, '分享給訪客').click()
  expect((await download).suggestedFilename()).toBe('專屬訪客通行證.png')
  await button(page, '關閉').click()
  await expect(currentPage(page).getByRole('heading', { name: '訪客紀錄' })).toBeFocused()
  // The number typed without its leading zero and the plate in small letters come back as
  // 0912345678 and ABC-1234.
  await expect(visit(page, '王伯伯')).toContainText(/0912345678.*ABC-1234.*尚未抵達.*點我分享QRcode/)

  await visit(page, '王伯伯').getByRole('button', { name: '修改登記' }).click()
  await popup(page).getByLabel('備註').fill('會帶水果')
  await saveEdit(page)
  await expect(visit(page, '王伯伯')).toContainText('會帶水果')
  // Still the one request from the registration: a new note doesn't touch the arrival time, so the
  // known code is used again.
  expect(await qrRequests(page, 6)).toHaveLength(1)

  await visit(page, '王伯伯').getByRole('button', { name: '修改登記' }).click()
  await changeTime(page)
  await saveEdit(page)
  // A new arrival time ends the code, so a second one is fetched.
  expect(await qrRequests(page, 6)).toHaveLength(2)

  await visit(page, '王伯伯').getByRole('button', { name: '取消登記' }).click()
  await answer(page, '取消登記')
  await expect(visit(page, '王伯伯')).toContainText(/已取消登記\s*\d{4}\//)
  await expect(visit(page, '王伯伯')).not.toContainText('到達')
  // A cancelled visit can't be edited, shared or cancelled again.
  await expect(visit(page, '王伯伯').getByRole('button')).toHaveCount(0)
  await settled(page)
  await button(page, '返回').click()
  // The booking went through, so its name must not wait in the form as a draft.
  await expect(currentPage(page).getByLabel('訪客/廠商名稱')).toHaveValue('')
})

test.describe('on a phone in another time zone', () => {
  // Tokyo is one hour ahead of Taiwan, so a time formatted in the phone's own zone would be off by
  // an hour.
  test.use({ timezoneId: 'Asia/Tokyo' })

  test("a visitor's times are the gate's", async ({ page }) => {
    // The hour is set in the zone of the test runner, not in that of the page. The clock is fixed
    // before the start, so the form computes its first proposal from it.
    await page.clock.setFixedTime(new Date(Date.now() + 86_400_000).setHours(12, 0, 0, 0))
    await startAs(page, 'zhihao', '/#/visitor/visitorRegistration/18030501')
    await currentPage(page).getByLabel('訪客/廠商名稱').fill('王伯伯')
    const arrival = currentPage(page).getByRole('combobox', { name: '預計抵達時間' })
    await expect(arrival).toContainText('14:00')
    await arrival.click()
    await expect(page.getByRole('listbox', { name: '時' }).getByRole('option', { selected: true })).toHaveText('14')
    // Confirms the picker without a change. The time is read into the picker and back, and must
    // not shift on the way.
    await answer(page, '完成')
    await expect(arrival).toContainText('14:00')
    // The pass is valid from half an hour before the arrival until half an hour after it: 14:00
    // gives 13:30 to 14:30.
    await expect(currentPage(page).getByText('13:30', { exact: true })).toBeVisible()
    await expect(currentPage(page).getByText('14:30', { exact: true })).toBeVisible()
    await button(page, '確定登記').click()
    await expect(currentPage(page).getByText(/^有效時間：.* 13:30 - 14:30$/)).toBeVisible()
  })
})

test('a refused booking keeps the form, and a failed QR code keeps the booking', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/visitor/visitorRegistration/18030501')
  await currentPage(page).getByLabel('訪客/廠商名稱').fill('王伯伯')
  await refuse(page, '**/BookGuest/**')
  await button(page, '確定登記').click()
  await expect(page.getByText('訪客登記失敗，請稍候再試')).toBeVisible()
  await answer(page, '確定')

  await page.unrouteAll()
  // Only the QR code is refused now, so the booking itself succeeds.
  await refuse(page, '**/Guest/QRcode/*')
  await page.waitForTimeout(300) // a quicker second tap counts as a double tap
  // The name isn't typed again, so this also relies on the form having kept it.
  await button(page, '確定登記').click()
  await expect(currentPage(page).getByRole('alert')).toContainText('暫時無法取得 QR Code')
  // The verification code doesn't depend on the image and is shown without it.
  await expect(currentPage(page).getByText(/^\d( \d){5}$/)).toBeVisible()
  await page.unrouteAll()
  await button(page, '再試一次').click()
  await expect(qrCode(page)).toBeVisible()
})

test('without QR codes and verification codes there is nothing to share', async ({ page }) => {
  // Set before the start, so that the page loads with a community that has neither kind of pass.
  await act(page, 'setVisitorPass', { pass: 'none' })
  await startAs(page, 'zhihao', '/#/visitor/visitorRegistration/18030501')
  await currentPage(page).getByLabel('訪客/廠商名稱').fill('王伯伯')
  await button(page, '確定登記').click()
  await expect(page.getByText('管理室將收到您的訪客登記紀錄')).toBeVisible()
  await expect(button(page, '分享給訪客')).toHaveCount(0)
})

test('an overdue visit asks for a new time, and a refused cancellation changes nothing', async ({ page }) => {
  await startAs(page, 'yijun', '/#/visitor/visitorRecord')
  await expect(visit(page, '蔡小姐')).toContainText(/QRcode已失效.*305718（已失效）/)
  await visit(page, '蔡小姐').getByRole('button', { name: '修改登記' }).click()
  await expect(popup(page)).toContainText(/居家服務.*A 棟 8 樓之 1.*預計抵達時間已過期/)
  // The old time is still in the popup and has passed, so it can't be confirmed again as it is.
  await popup(page).getByRole('button', { name: '確定登記' }).click()
  await expect(page.getByText('不可選擇過去時間')).toBeVisible()
  await popup(page).getByRole('button', { name: '取消' }).click()

  await refuse(page, '**/CancelBooked')
  await visit(page, '蔡小姐').getByRole('button', { name: '取消登記' }).click()
  await answer(page, '取消登記')
  await expect(page.getByText('取消訪客登記失敗，請稍候再試')).toBeVisible()
  // The record must not show a cancellation that the backend has refused.
  await expect(visit(page, '蔡小姐')).toContainText('尚未抵達')
})

test('a visitor whose response was lost is announced again only after a question', async ({ page }) => {
  const tomorrow = new Date(Date.now() + 86_400_000)
  // setHours changes the date object and returns the timestamp, so the later call stays on the
  // same day.
  await page.clock.setFixedTime(tomorrow.setHours(5, 50)) // arrives before eight, when the date changes in UTC
  await startAs(page, 'zhihao', '/#/visitor/visitorRegistration/18030501')
  await currentPage(page).getByLabel('訪客/廠商名稱').fill('王伯伯')
  // The booking reaches the backend, but the page doesn't hear of it and can't tell whether it
  // succeeded.
  await loseResponse(page, '/BookGuest/**')
  await button(page, '確定登記').click()
  await answer(page, '返回')
  // Twenty minutes later, so the question has to come even though the clock has moved on since the
  // first try.
  await page.clock.setFixedTime(tomorrow.setHours(6, 10))
  // Drops what the page holds in memory. The unanswered booking has to be remembered beyond that.
  await page.reload()
  await currentPage(page).getByLabel('訪客/廠商名稱').fill('王伯伯')
  await button(page, '確定登記').click()
  await expect(dialog(page)).toContainText('上一次可能已經成功')
  await answer(page, '取消')
  await button(page, '訪客紀錄').click()
  // One record shows both that the first try had succeeded and that the cancelled second one added
  // nothing.
  await expect(visit(page, '王伯伯')).toHaveCount(1)
})

test('a QR code that a new arrival time has ended is not shared, but replaced', async ({ page }) => {
  await startAs(page, 'yijun', '/#/visitor/visitorRecord')
  await visit(page, '林媽媽').getByRole('button', { name: '修改登記' }).click()
  await changeTime(page)
  // The order matters: first the records become unreadable, then the edit is carried out, and last
  // its answer is dropped. The page is left with an edit of unknown outcome and no way to look it
  // up.
  await page.route('**/EditBooked', async (route) => {
    await refuse(page, '**/v3.3/Guest/18030501*')
    await route.fetch()
    await route.abort()
  })
  await popup(page).getByRole('button', { name: '確定登記' }).click()
  await answer(page, '確定')
  // A changed time voids the code that was shared before, so a second confirmation is needed.
  await expect(dialog(page)).toContainText('先前分享的 QR Code 會失效')
  await answer(page, '確定')
  await expect(visit(page, '林媽媽')).toHaveCount(0) // the old code must not show while the records can't be read
  await page.unrouteAll()
  await button(page, '再試一次').click()
  // The record now offers to get a code instead of sharing one. Once the new code has been
  // fetched, sharing is back.
  await visit(page, '林媽媽').getByRole('button', { name: '取得QRcode' }).click()
  await expect(qrCode(page)).toBeVisible()
  await button(page, '關閉').click()
  await expect(visit(page, '林媽媽')).toContainText('點我分享QRcode')
})

test('a pass asks for another QR code if the known one ends before it', async ({ page }) => {
  await startAs(page, 'yijun', '/#/visitor/visitorRecord')
  await page.route('**/v3.3/Guest/18030501*', async (route) => {
    const response = await route.fetch()
    // Sets the end of the code to the arrival: an arrival of T1 with a DueAt of T2 comes out with
    // T1 in both. The lazy middle part stops at the nearest DueAt, and an arrival without quotes,
    // such as null, doesn't match.
    const body = (await response.text()).replace(/("EstimatedTimeOfArrival":("[^"]+").*?"DueAt":)"[^"]+"/g, '$1$2')
    await route.fulfill({ response, body })
  })
  await visit(page, '林媽媽').getByRole('button', { name: '修改登記' }).click()
  await saveEdit(page)
  // The pass runs for half an hour past the arrival, so a code that ends at the arrival is too
  // short. It is fetched anew although the edit changes nothing.
  expect(await qrRequests(page, 5)).toHaveLength(1)
})

test('an edit keeps the reason and the QR code when the settings fail to load', async ({ page }) => {
  await startAs(page, 'yijun', '/#/visitor/visitorRecord')
  await refuse(page, '**/CauseTypeView/**')
  await visit(page, '林媽媽').getByRole('button', { name: '修改登記' }).click()
  // Without the list of reasons the popup offers only another try, so an edit can't be sent that
  // would lose the visit's reason.
  await expect(popup(page).getByRole('button', { name: '再試一次' })).toBeVisible()
  await expect(popup(page).getByRole('button', { name: '確定登記' })).toHaveCount(0)

  await page.unrouteAll()
  // Now the reasons load and only the QR code setting fails. That doesn't block the edit, and
  // saveEdit still requires a code on the pass.
  await refuse(page, '**/QRcodeEnable/**')
  await popup(page).getByRole('button', { name: '再試一次' }).click()
  await saveEdit(page)
})

test('a failed reload keeps the QR code setting and the reasons', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/visitor/visitorRegistration/18030501')
  await currentPage(page).getByLabel('訪客/廠商名稱').fill('王伯伯')
  // Leaves the form and comes back, so that its settings are asked for again, this time in vain.
  await button(page, '訪客紀錄').click()
  await isOn(page, '訪客紀錄')
  // The braces match either of the two names, so both settings fail together.
  await refuse(page, '**/{QRcodeEnable,CauseTypeView}/**')
  await button(page, '返回').click()
  await isOn(page, '訪客登記')
  // The reasons from the first load have to be there still, and so does the name typed before
  // leaving.
  await currentPage(page).getByRole('combobox', { name: '訪客事由' }).click()
  await page.getByRole('radio', { name: '外送' }).check()
  await answer(page, '完成')
  await button(page, '確定登記').click()
  await expect(qrCode(page)).toBeVisible()
})

test('pages about a community that the member has left say so', async ({ page }) => {
  // The community stands last, in the middle or not at all in these addresses. Each is opened as a
  // fresh start by the same member.
  for (const address of [
    'visitor/visitorRecord/18030501',
    'facility/facilityRecord/18030501',
    'announcement/announcementDetail/4701/18030501',
    'announcement/announcementDetail/4701', // as a push opens it that is about several communities
    'feedback/feedbackDetail/3001/18030501',
    'feedback/feedbackDetail/3001',
    'orderFood/18030501/myOrders',
  ]) {
    await startAs(page, 'zhiming', `/#/${address}`)
    await expect(page.getByText('尚未開通此社區').first()).toBeVisible()
    await expect(currentPage(page)).toContainText('微光示範社區') // back on the home page
  }
})

/**
 * Tomorrow at the given hour in the zone of the test runner, written in UTC: at eight hours ahead
 * of UTC, 15 becomes 07:00Z. Being a day ahead, it hasn't passed yet whenever the test runs.
 */
const afternoon = (hours: number) => {
  const tomorrow = new Date(Date.now() + 86_400_000)
  return new Date(tomorrow.setHours(hours, 0, 0, 0)).toISOString()
}

/** Another phone of the family changes 林媽媽's visit. */
const editElsewhere = (page: Page, { hours = 14, Remark = '需要訪客車位' }) =>
  inApp(
    page,
    async (change) => {
      // This function runs in the page and can't see the variables around it, so the time is
      // computed outside and handed in as an argument. As change is spread last, it decides the
      // time and the note.
      const { guestEditBooked } = await import('@/backend/endpoints/guests')
      const visitor = { GuestName: '林媽媽', CellPhone: '0933555666', LicensePlateNumber: 'APX-5173' }
      await guestEditBooked(5, { CauseTypeId: 1, ...visitor, ...change })
    },
    { EstimatedTimeOfArrival: afternoon(hours), Remark },
  )

test("an edit keeps the time to which the family has moved the visit, and shows the host's QR code", async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/visitor/visitorRecord')
  await visit(page, '林媽媽').getByRole('button', { name: '修改登記' }).click()
  await popup(page).getByLabel('備註').fill('會帶水果')
  // The family moves the visit while the popup is open with only its note edited. Saving has to
  // send the new note without setting the time back.
  await editElsewhere(page, { hours: 15 })
  await popup(page).getByRole('button', { name: '確定登記' }).click()
  await answer(page, '確定')
  await expect(qrCode(page)).toBeVisible()
  // Half an hour either side of 15:00, the family's time and not the one with which the popup
  // opened.
  await expect(currentPage(page).getByText(/14:30 - 15:30/)).toBeVisible()
  expect(await qrRequests(page, 5)).toHaveLength(1)
  await button(page, '關閉').click()
  await expect(visit(page, '林媽媽')).toContainText('會帶水果')
})

test('an open edit shows what the family changes, and still asks about what both have changed', async ({ page }) => {
  await startAs(page, 'yijun', '/#/visitor/visitorRecord')
  await visit(page, '林媽媽').getByRole('button', { name: '修改登記' }).click()
  await popup(page).getByLabel('備註').fill('會帶水果')
  await editElsewhere(page, { hours: 15, Remark: '會帶嬰兒車' })
  await returnToApp(page)
  // On return the popup takes over the family's time, since that field wasn't edited here, but
  // leaves the typed note alone.
  await expect(popup(page).getByRole('combobox', { name: '預計抵達時間' })).toContainText('15:00')
  await expect(popup(page).getByLabel('備註')).toHaveValue('會帶水果')
  await popup(page).getByRole('button', { name: '確定登記' }).click()
  await answer(page, '確定')
  await expect(dialog(page)).toContainText('現在 會帶嬰兒車')
  // Only the note was changed on both sides, so the question must not mention the time.
  await expect(dialog(page)).not.toContainText('抵達時間')
})

test('an edit of what the family has changed too asks first', async ({ page }) => {
  await startAs(page, 'yijun', '/#/visitor/visitorRecord')
  await visit(page, '林媽媽').getByRole('button', { name: '修改登記' }).click()
  await popup(page).getByLabel('備註').fill('會帶水果')
  await editElsewhere(page, { Remark: '會帶嬰兒車' })
  // Without a return to the app in between, the popup doesn't know of the other note. The conflict
  // is found on saving.
  await popup(page).getByRole('button', { name: '確定登記' }).click()
  await answer(page, '確定')
  await expect(dialog(page)).toContainText('會帶嬰兒車')
  await answer(page, '取消')
  // Declining the question leads back to the popup with the typed note intact.
  await expect(popup(page).getByLabel('備註')).toHaveValue('會帶水果')
})

const cancelElsewhere = (page: Page) =>
  inApp(page, async () => {
    const { guestCancelBooked } = await import('@/backend/endpoints/guests')
    await guestCancelBooked({ bookedId: 5 })
  })

test('a visitor who has arrived has no pass to share any more', async ({ page }) => {
  await startAs(page, 'yijun', '/#/visitor/visitorRecord')
  await expect(visit(page, '林媽媽')).toContainText('點我分享QRcode')
  // The lookahead demands a code without the bracket that marks it as expired. The same code
  // carries that mark after the arrival.
  await expect(visit(page, '林媽媽')).toContainText(/842960(?!（)/)
  await act(page, 'admitVisitor')
  await returnToApp(page)
  await expect(visit(page, '林媽媽')).toContainText(/QRcode已失效.*842960（已失效）/)
})

test('a pass follows a visit that the family moves, and is gone once they cancel it', async ({ page }) => {
  await startAs(page, 'yijun', '/#/visitor/visitorRecord')
  const share = visit(page, '林媽媽').getByRole('button', { name: '點我分享QRcode' })
  await expect(share).toBeVisible()
  await editElsewhere(page, { hours: 15 })
  await share.click() // its code is void
  await expect(qrCode(page)).toBeVisible()
  await expect(currentPage(page).getByText(/14:30 - 15:30/)).toBeVisible()

  // Moves the visit again, this time with its pass open, and refuses the new code. The pass has to
  // show the new time without an image, as the old code no longer fits.
  await editElsewhere(page, { hours: 16 })
  await refuse(page, '**/Guest/QRcode/*')
  await returnToApp(page)
  await expect(currentPage(page).getByText(/15:30 - 16:30/)).toBeVisible()
  await expect(qrCode(page)).toHaveCount(0)
  await page.unrouteAll()
  await button(page, '再試一次').click()
  await expect(qrCode(page)).toBeVisible()

  // With the visit cancelled there is no pass left to show, so the app explains it and goes to the
  // records.
  await cancelElsewhere(page)
  await returnToApp(page)
  await expect(page.getByText('這筆登記已經取消，或訪客已經抵達')).toBeVisible()
  await isOn(page, '訪客紀錄')
  await expect(visit(page, '林媽媽')).toContainText('已取消登記')
})

test('a visit that the family has cancelled meanwhile is closed with a word, and the list knows', async ({ page }) => {
  await startAs(page, 'yijun', '/#/visitor/visitorRecord')
  await visit(page, '林媽媽').getByRole('button', { name: '修改登記' }).click()
  await popup(page).getByLabel('備註').fill('會帶水果')
  await cancelElsewhere(page)
  await popup(page).getByRole('button', { name: '確定登記' }).click()
  await answer(page, '確定')
  // More than one dialog can be open here, and the message is the last of them.
  await expect(dialog(page).last()).toContainText('已經取消')
  await answer(page, '確定')
  await expect(popup(page)).toHaveCount(0)
  // The list has to learn of the cancellation from the failed edit, as nothing here reloads the
  // page.
  await expect(visit(page, '林媽媽')).toContainText('取消')
})

test('a visit of a household that one has left can still be edited', async ({ page }) => {
  await act(page, 'addFormerHouseholdVisit')
  await startAs(page, 'yijun', '/#/visitor/visitorRecord')
  await visit(page, '大安搬家').getByRole('button', { name: '修改登記' }).click()
  // The household is no longer among the member's own, so it appears under a general label, and
  // the visit can still be saved.
  await expect(popup(page).getByRole('combobox', { name: '拜訪戶別' })).toContainText('其他戶別')
  await popup(page).getByLabel('備註').fill('改走後門')
  await saveEdit(page)
  await expect(visit(page, '大安搬家')).toContainText('改走後門')
})

test('cancelling a visit that the family has cancelled already succeeds', async ({ page }) => {
  await startAs(page, 'yijun', '/#/visitor/visitorRecord')
  const cancel = visit(page, '林媽媽').getByRole('button', { name: '取消登記' })
  // The list has to be loaded before the family cancels. Otherwise it could come with the visit
  // already cancelled and without this button.
  await expect(cancel).toBeVisible()
  await cancelElsewhere(page)
  await cancel.click()
  await answer(page, '取消登記')
  // The outcome is the one wanted, so a visit that is cancelled already is reported as success and
  // not as an error.
  await expect(page.getByText('訪客登記已取消成功')).toBeVisible()
  await expect(visit(page, '林媽媽')).toContainText('已取消登記')
})
