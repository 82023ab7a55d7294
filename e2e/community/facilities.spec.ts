/*
 * Books shared facilities from the list to the records, and checks points, times and prices on the
 * way. Most tests open the form with `openForm`, change the sandbox's data or its answers behind
 * the form's back, press the booking button and then look at the dialogs, the balances and the
 * number of requests sent. That number is what proves that nothing was booked twice or without
 * consent. The phone's clock is installed before each test, so timers and the current day can be
 * moved. Balances carry over from one booking to the next within a test, so the order of the steps
 * counts.
 */
import { expect, type Page, type Route } from '@playwright/test'
import {
  act,
  calls,
  currentPage,
  failAfterwards,
  goBack,
  inApp,
  loseResponse,
  refuse,
  returnToApp,
  settled,
  startAs,
  startWithPushes,
} from '../app.ts'
import { holdRequests, openAddress } from '../payments/steps.ts'
import { test } from '../test.ts'
import { isOn } from './dialogSteps.ts'
import { button } from './hubSteps.ts'

/**
 * Covers dialogs as well as sheets that are open, and takes the last match. A string matches as
 * part of a button's name, so a short one such as 預約 may need an anchored pattern to avoid longer
 * labels.
 */
const answer = (page: Page, name: string | RegExp) =>
  page.locator('dialog[open], .sheet-modal.modal-in').getByRole('button', { name }).last().click()
/**
 * Yields three values for one kind of points: what the household has, what the booking takes and
 * what is left, as in 520, 120 and 400.
 */
const balance = (page: Page, kind: string) =>
  currentPage(page).getByRole('group', { name: kind }).getByRole('definition')
/**
 * Counts attempts that left the page, whatever became of their answers.
 */
const sent = (page: Page) => calls(page, '/Facilities/sendReservation')

/**
 * Opens the row of the form, ticks one radio button and closes the sheet. A string must be the
 * radio's whole name; for a pattern `exact` has no effect, so anchors have to do that work.
 */
async function pick(page: Page, row: RegExp, item: string | RegExp) {
  await button(page, row).click()
  await page.getByRole('radio', { name: item, exact: true }).check()
  await answer(page, '完成')
}

/**
 * Expects the facility list in front and accepts the proposed date. Waiting for a time on the full
 * hour means that the slots have loaded; a fully booked day never shows one, so the test for that
 * case takes these steps by itself.
 */
async function openForm(page: Page, facility: RegExp) {
  await button(page, facility).click()
  await button(page, '我要預約').click()
  await answer(page, '完成')
  await expect(button(page, /起迄時間.*:00-/)).toBeVisible()
  await settled(page)
}

// The phone's day has just begun and lies ahead of the sandbox's, so "today" has all of its slots at any hour.
test.beforeEach(({ page }) => page.clock.install({ time: new Date().setHours(24, 5) }))

test("a failure of the phone's calendar is told over the records of the booking", async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await act(page, 'setCalendarFault', { step: 'createCalendar' })
  await openForm(page, /KTV/)
  await button(page, '確定預約').click()
  await answer(page, '加入行事曆')
  // The calendar comes after the booking, so its failure must not hide that the booking was made:
  // the message lies over the records.
  await expect(page.getByText('行事曆建立錯誤')).toBeVisible()
  await isOn(page, '預約明細')
})

test('the first time that is not full is proposed', async ({ page }) => {
  await page.route('**/getReservationInfo*', async (route) => {
    // The real answer is fetched and cut down to the slots from 19:00 on. Comparing the times as
    // strings works because their hours have two digits.
    const answer = (await (await route.fetch()).json()) as { Data: { timeStr: string }[] }
    await route.fulfill({ json: { ...answer, Data: answer.Data.filter(({ timeStr }) => timeStr >= '19:00') } })
  })
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await openForm(page, /KTV/)
  // 19:00 is still in the answer but full, so the proposal moves on to 20:00.
  await expect(button(page, /起迄時間.*20:00-21:00/)).toBeVisible()
})

test('a fully booked day says so at once, and another day can be chosen', async ({ page }) => {
  let days = 0
  await page.route('**/getReservationInfo*', async (route) => {
    const answer = (await (await route.fetch()).json()) as { Data: { timeStr: string }[] }
    // The first answer keeps nothing but 19:00, which is full, so the day has no free slot. Later
    // answers pass whole.
    const isFull = days++ === 0
    await route.fulfill({
      json: { ...answer, Data: answer.Data.filter(({ timeStr }) => !isFull || timeStr === '19:00') },
    })
  })
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await button(page, /KTV/).click()
  await button(page, '我要預約').click()
  await answer(page, '完成')
  await expect(button(page, /起迄時間.*已額滿/)).toBeDisabled()
  await expect(button(page, '今日已無可預約時段')).toBeDisabled()
  // Confirming the date loads the times again, and 10:00 is proposed as the first free hour.
  await button(page, /日期/).click()
  await answer(page, '完成')
  await expect(button(page, /起迄時間.*10:00-11:00/)).toBeVisible()
  await expect(button(page, '確定預約')).toBeEnabled()
})

test('a booking spends points, and cancelling it gives them back', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await button(page, /KTV/).click()
  await button(page, '加入常用').click()
  await button(page, '顯示更多').click()
  await button(page, '我要預約').click()
  await answer(page, '完成')
  await button(page, /起迄時間.*10:00-11:00/).click()
  await expect(page.getByRole('button', { name: /19:00.*已額滿/ })).toBeAttached()
  // The first tap sets the start, the second the end, and the sheet then asks to confirm the
  // range.
  await answer(page, /^22:00/)
  await answer(page, /^24:00/)
  await answer(page, /確認選擇時間 22:00~24:00/)
  await pick(page, /人數/, '3人')
  // An hour costs 60 points whatever the number of people, so two hours take 120 of the 520 and
  // leave 400.
  await expect(balance(page, '一般點數')).toHaveText(['520點', '120點', '400點'])

  // The second click of the pair must not send another booking; the count of one request below
  // checks it.
  await button(page, '確定預約').dblclick()
  // The wait is set up before the answer that starts the download, and awaited after it, so that a
  // quick download is not missed.
  const download = page.waitForEvent('download')
  await answer(page, '加入行事曆')
  expect((await download).suggestedFilename()).toBe('Dovrin_公設預約提醒.ics')
  await expect(page.getByText('已加入行事曆')).toBeVisible()
  // Articles in hidden parts of the page may hold the same booking, so only visible ones count.
  const booking = currentPage(page).getByRole('article').filter({ hasText: '22:00-24:00', visible: true })
  await expect(booking).toContainText(/人數：3人\s+一般點數：120點/)
  expect(await sent(page)).toHaveLength(1)
  // Asks the host through the app's own endpoint, so the balance is checked independently of what
  // the page displays.
  const points = () =>
    inApp(page, async () => {
      const { tabletPointGetTabletPoint } = await import('@/backend/endpoints/households')
      return (await tabletPointGetTabletPoint()).Data?.[0]?.PointDetail[0]?.point
    })
  expect(await points()).toBe(400)

  await booking.getByRole('button', { name: '取消此預約' }).click()
  await answer(page, '確認')
  await expect(page.getByText('取消預約成功')).toBeVisible()
  await answer(page, '確定')
  await expect(booking).toContainText(/取消預約.*取消人員：林怡君/)
  // The 120 points have come back: 400 + 120 = 520.
  expect(await points()).toBe(520)

  await button(page, '關閉').click()
  // The facility was added to the favourites before it was booked, so it now comes first in the
  // list.
  await expect(currentPage(page).getByRole('tabpanel').getByRole('button').first()).toContainText('KTV 包廂')
  await settled(page)
  await button(page, '返回').click()
  await expect(page.getByRole('navigation').getByRole('button', { name: '首頁' })).toBeInViewport()
})

test('a household that is short of points may add cash points, which any change unticks', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await openForm(page, /KTV/)
  await pick(page, /戶別/, /^A 棟 8 樓之 1\[點數：10]/)
  await expect(button(page, '點數不足無法預約')).toBeDisabled()
  const cash = currentPage(page).getByRole('checkbox', { name: '使用現金點數繼續扣點' })
  await cash.check()
  // The price is 60 and the household has 10, so 50 would have to come from cash points. There are
  // none, which leaves -50 and keeps the button disabled.
  await expect(balance(page, '現金點數')).toHaveText(['0點', '50點', '-50點'])
  await expect(button(page, '點數不足無法預約')).toBeDisabled()
  await pick(page, /人數/, '2人')
  // The consent was given for one price and one balance, so changing the number of people
  // withdraws it.
  await expect(cash).not.toBeChecked()
})

test('a facility that charges at entry only reminds of missing points', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await openForm(page, /健身房/)
  await pick(page, /戶別/, /^A 棟/)
  // The household has too few points, but here that leads to a question and not to a disabled
  // button. Putting it off sends nothing.
  await button(page, '確定預約').click()
  await answer(page, '稍候')
  expect(await sent(page)).toHaveLength(0)

  await refuse(page, '**/sendReservation')
  await button(page, '確定預約').click()
  // The anchors are needed because an unanchored 預約 would also match longer button names.
  await answer(page, /^預約$/)
  await expect(page.getByText('預約失敗')).toBeVisible()
  await answer(page, '確定')
  await expect(button(page, '確定預約')).toBeEnabled()
})

// In both cases the booking is made at the host and the page does not learn of it. The test
// therefore expects one record and one request, not a second try.
for (const [what, lose] of [
  ['a lost answer', loseResponse],
  ["a host's failure", failAfterwards],
] as const)
  test(`after ${what} the resident can look before booking again`, async ({ page }) => {
    await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
    await openForm(page, /KTV/)
    await lose(page, '/sendReservation')
    await button(page, '確定預約').click()
    await expect(page.getByText('可能已經成功')).toBeVisible()
    // One hour was charged, 520 - 60 = 460, and another would leave 400. The `s` flag lets the
    // pattern run across line breaks.
    await expect(currentPage(page)).toContainText(/460.*60.*400/s) // the points that are left, and what another would cost
    await answer(page, '查看預約明細')
    await expect(currentPage(page).getByRole('article').filter({ hasText: 'KTV', visible: true })).toHaveCount(1)
    expect(await sent(page)).toHaveLength(1)
  })

test('after a lost answer another booking of the day is sent only after a question', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await openForm(page, /KTV/)
  await loseResponse(page, '/sendReservation')
  await button(page, '確定預約').click()
  await answer(page, '返回')
  // The question comes before the request, so declining it leaves the count at the one booking
  // whose answer was lost.
  await button(page, '確定預約').click()
  await expect(page.getByText('上一次可能已經成功')).toBeVisible()
  await answer(page, '取消')
  await expect(button(page, '確定預約')).toBeEnabled()
  expect(await sent(page)).toHaveLength(1)
})

test('cash points replace what the family has spent meanwhile only after a question', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await openForm(page, /KTV/)
  // The form still believes in 520 points while 40 are left, less than the 60 it needs. Pressing
  // the button is what brings this to light.
  await act(page, 'spendAtClubhouse', { household: '1203', points: '480' })
  await button(page, '確定預約').click()
  await expect(page.locator('dialog[open]')).toContainText('點數不足無法預約')
  await answer(page, '確定')
  await expect(button(page, '點數不足無法預約')).toBeDisabled()
  expect(await sent(page)).toHaveLength(0)
  // Cash points need two separate consents here: the tick in the form and the question after the
  // button. Then a single booking is sent.
  await currentPage(page).getByRole('checkbox', { name: '使用現金點數繼續扣點' }).check()
  await button(page, '確定預約').click()
  await answer(page, '確定預約')
  await answer(page, '不需要')
  expect(await sent(page)).toHaveLength(1)
})

test('a booking asks when points have run short meanwhile, not when there are enough again', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await openForm(page, /健身房/)
  // Leaves 10 of the 520 points, unknown to the form until the button is pressed.
  await act(page, 'spendAtClubhouse', { household: '1203', points: '510' })
  await button(page, '確定預約').click()
  await expect(page.locator('dialog[open]')).toContainText('您的點數不足，是否仍要預約')
  await answer(page, '稍候')
  expect(await sent(page)).toHaveLength(0)
  // With 310 points there is enough again, so the next attempt must end in a booking without the
  // warning about missing points.
  await act(page, 'addHouseholdPoints', { household: '1203', points: '300' })
  await button(page, '確定預約').click()
  await answer(page, '預約') // the page doesn't know yet
  await expect(page.getByText('預約成功')).toBeVisible()

  await act(page, 'spendAtClubhouse', { household: '1203', points: '300' })
  // The check at the end is a negative one and would pass at once on the old page. The new balance
  // must have arrived and been rendered first, so the wait is set up before the return that
  // triggers it.
  const balances = page.waitForResponse(/GetTabletPoint/)
  await returnToApp(page)
  await (await balances).finished()
  await page.waitForTimeout(200)
  await expect(currentPage(page)).not.toContainText('點數不足') // for the booking that has taken them
})

test('a closed day is refused in the picker, which stays where it was turned to', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await button(page, /桌球室/).click() // open on Mondays, Wednesdays and Fridays
  await button(page, '我要預約').click()
  const wheel = (name: string) => page.getByRole('listbox', { name, exact: true })
  // A year ahead no day has passed yet, so a refusal can only be about the weekday. Home then
  // turns to the first day of the month.
  await wheel('年').press('ArrowDown')
  await wheel('日').press('Home')
  const day = page.getByText(/^\d+月\d+日 ?星期.$/)
  // The day after an open Monday, Wednesday or Friday is always a closed one, so a single step is
  // enough.
  if (/[一三五]$/.test(await day.innerText())) await wheel('日').press('ArrowDown')
  const closed = await day.innerText()
  await answer(page, '完成')
  // The last three characters of the label are the weekday, which the message repeats.
  await expect(page.getByText(`${closed.slice(-3)}未開放`)).toBeVisible()
  await answer(page, '確定')
  await expect(day).toHaveText(closed)
  // From a closed day at most two steps lead to an open one, as from Saturday over Sunday to
  // Monday.
  while (!/[一三五]$/.test(await day.innerText())) await wheel('日').press('ArrowDown')
  await answer(page, '完成')
  await expect(button(page, '確定預約')).toBeVisible()
})

test("a refusal shows the server's reason and leads back to the list", async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await button(page, /桌遊室/).click()
  await button(page, '我要預約').click()
  await answer(page, '完成')
  await button(page, '確定預約').click()
  await expect(page.getByText('您還有借用的物品尚未歸還')).toBeVisible()
  // The booking button of this facility works as usual; the refusal comes from the host, and its
  // dialog offers the way back to the list.
  await answer(page, '回公設列表')
  await expect(button(page, '預約明細')).toBeVisible()
})

test('slots that failed to reload, or whose start has passed, cannot be booked', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await openForm(page, /健身房/)
  // Puts the phone at 06:01 of its own day, which is the day after the machine's, so that the
  // proposed start has passed.
  await page.clock.setSystemTime(new Date().setHours(24 + 6, 1))
  await button(page, '確定預約').click()
  // Registered between the click and the answer, so that it is the reload asked for in the dialog
  // that fails. The form must then offer neither the old times nor the button.
  await refuse(page, '**/getReservationInfo*')
  await answer(page, '重新選擇')
  await expect(button(page, '再試一次')).toBeVisible()
  await expect(button(page, /起迄時間.*無時段/)).toBeDisabled()
  await expect(button(page, '確定預約')).toBeDisabled()
  expect(await sent(page)).toHaveLength(0)
})

test('the form cannot be left while the booking is sent, so its outcome is never missed', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await openForm(page, /KTV/)
  // The promise resolves with the intercepted route, and the request stays held until `continue`
  // is called on it. That keeps the form in the state of sending for as long as the test needs.
  const held = new Promise<Route>((resolve) => void page.route('**/sendReservation', resolve))
  await button(page, '確定預約').click()
  const request = await held
  await page.goBack()
  // The clock is installed, so timers that a step back may have started are run here, before the
  // answer is let through.
  await page.clock.runFor(1000)
  await settled(page)
  await request.continue()
  // The question about the calendar appears, so the step back has not closed the form and the
  // outcome was shown.
  await answer(page, '不需要')
  await isOn(page, '預約明細')
  // After the booking, Back skips the form and leads to the list, so the same booking cannot be
  // sent again from there.
  await page.goBack()
  await expect(button(page, '預約明細')).toBeVisible()
})

test('the server charges what the form estimated, whatever the rule', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  // The balances build on each other: 520 - 50 = 470, then 470 - 10 = 460. Changing the order or
  // adding a booking changes all figures after it.
  const bookings = [
    { name: '瑜珈教室', left: ['520點', '50點', '470點'], charged: '一般點數：50點' }, // lists only cash points
    { name: '交誼廳', left: ['470點', '10點', '460點'], charged: '一般點數：10點' }, // for any number of people
  ]
  for (const { name, left, charged } of bookings) {
    await openForm(page, new RegExp(name))
    await pick(page, /人數/, '2人')
    await expect(balance(page, '一般點數')).toHaveText(left)
    await button(page, '確定預約').click()
    await answer(page, '不需要')
    await expect(currentPage(page).getByRole('article').filter({ hasText: name })).toContainText(charged)
    await button(page, '關閉').click()
  }

  // Moves the phone on by one more day, to five past midnight.
  await page.clock.setSystemTime(new Date().setHours(48, 5))
  await openForm(page, /烤肉區/)
  await currentPage(page).getByRole('checkbox', { name: '使用現金點數繼續扣點' }).check()
  // The 460 points that are left are used up, and the remaining 140 of the price of 600 are taken
  // as cash points.
  await expect(balance(page, '一般點數')).toHaveText(['460點', '460點', '0點'])
  await expect(balance(page, '現金點數').nth(1)).toHaveText('140點')
  await button(page, '確定預約').click()
  await answer(page, '確定預約')
  await answer(page, '不需要')
  await expect(currentPage(page).getByRole('article').filter({ hasText: '烤肉區' })).toContainText(
    '一般點數：460點 現金點數：140點',
  )
})

test('the time sheet opens at the chosen time, and the way back keeps the type of facility', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await currentPage(page).getByRole('tab', { name: '運動類' }).click()
  await openForm(page, /健身房/)
  await button(page, /起迄時間/).click()
  await answer(page, /^22:00/)
  await answer(page, /^24:00/)
  await answer(page, /確認選擇時間/)
  // A sheet that is still sliding out counts as well; opening the next one before it has gone
  // could find the old buttons.
  await expect(page.locator('.sheet-modal.modal-in, .sheet-modal.modal-out')).toHaveCount(0)
  await button(page, /起迄時間/).click()
  // A soft check notes a failure and goes on, so the way back below is tested in any case. The
  // sheet has to be scrolled to 22:00, since the button exists wherever the list stands.
  await expect.soft(page.getByRole('button', { name: /^22:00/ })).toBeInViewport()

  // Back with the sheet open closes just the sheet. The form is still in front, and two more steps
  // lead over the details to the list, where the chosen tab is kept.
  await page.goBack()
  await isOn(page, '公設預約')
  await button(page, '返回').click()
  await isOn(page, '健身房')
  await button(page, '返回').click()
  await expect(currentPage(page).getByRole('tab', { selected: true })).toHaveText('運動類')
})

test('a full hour can be chosen neither as the start nor within the time', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await openForm(page, /KTV/)
  await button(page, /起迄時間/).click()
  await expect(page.getByRole('button', { name: '19:00 已額滿' })).toBeDisabled()
  await answer(page, /^18:00/)
  // With a start at 18:00, an end at 20:00 would include the full hour from 19:00. An end at 19:00
  // is allowed, because 19:00 is then the limit and not a booked hour.
  await expect(page.getByRole('button', { name: '20:00 已額滿' })).toBeDisabled()
  await answer(page, /^19:00/)
  await answer(page, /確認選擇時間 *18:00~19:00/)
  await expect(button(page, /起迄時間.*18:00-19:00/)).toBeVisible()
})

test('the senior club pays with member points, in English too', async ({ page }) => {
  // Set before the app's scripts run, so it starts in English. The household is then activated
  // from the sandbox, before the community page is opened.
  await page.addInitScript(() => localStorage.setItem('language', 'en'))
  await startAs(page, 'yijun', '/sandbox/')
  await act(page, 'activateHousehold', { household: '7301' })
  await page.goto('/#/communityMain')
  await button(page, /switch community/i).tap()
  await page.getByRole('dialog').getByRole('button', { name: 'Velmoor' }).click()
  await button(page, 'Facilities').click()
  await button(page, /水療池/).click()
  // The points fail to load, which must end in an offer to try again and not in a form that treats
  // the balance as nothing.
  await refuse(page, '**/Construction/*/Points*', { code: 500000 })
  await button(page, /^Book$/).click()
  await answer(page, /Done|Finish/)
  await expect(button(page, 'Try again')).toBeVisible() // the page tries once more by itself before
  await page.unrouteAll()
  await button(page, 'Try again').click() // not a balance of 0
  // Once the refusal is lifted, the real figures appear: 120 - 50 = 70.
  await expect(balance(page, 'Member points')).toHaveText(['120 pts', '50 pts', '70 pts'])
})

test("the longest label of a facility's facts has one line on a small phone", async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 740 })
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await button(page, /KTV 包廂/).click()
  const label = currentPage(page).getByText('開放線上預約名額')
  await expect(label).toBeVisible()
  // The height of one line in pixels; a label that wrapped would make the box taller.
  expect((await label.boundingBox())?.height).toBe(24)
})

test('offline, the records say so and go back to the list, whose rows stay', async ({ page, context }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await button(page, '預約明細').click() // loads the page's script, which a phone has installed
  await isOn(page, '預約明細')
  await page.goBack()
  await isOn(page, '公設預約')

  await context.setOffline(true)
  await button(page, '預約明細').click()
  await expect(page.getByText('網路狀態異常').last()).toBeVisible()
  // The records could not load, so the app is back on the list, which keeps its rows and adds a
  // note to retry.
  await isOn(page, '公設預約')
  await expect(currentPage(page).locator('.retry-note')).toBeVisible()
  await expect(button(page, /KTV/)).toBeVisible()
})

test('a look at another page keeps the chosen time and people, or says that they are gone', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await openForm(page, /KTV/)
  await button(page, /起迄時間.*10:00-11:00/).click()
  await answer(page, /^22:00/)
  await answer(page, /^24:00/)
  await answer(page, /確認選擇時間 22:00~24:00/)
  await pick(page, /人數/, '3人')
  // Opens a bill above the form. After the step back both the time and the number of people must
  // still be chosen.
  await openAddress(page, '/billDetail/1001')
  await goBack(page)
  await expect(button(page, /起迄時間.*22:00-24:00/)).toBeVisible()
  await expect(button(page, /人數.*3人/)).toBeVisible()

  // The date is changed twice before the first times have loaded.
  const slots = await holdRequests(page, '**/getReservationInfo*')
  // The answers are held back, so the second change of the date is made while the first one's
  // times are still outstanding. Waiting for each count makes sure that the requests really
  // overlap.
  for (const count of [1, 2]) {
    await button(page, /^日期/).click()
    await answer(page, '完成')
    await expect.poll(slots.count).toBe(count)
  }
  slots.release()
  await expect(button(page, /起迄時間.*22:00-24:00/)).toBeVisible()
  await expect(button(page, /人數.*3人/)).toBeVisible()

  await openAddress(page, '/billDetail/1001')
  await page.route('**/getReservationInfo*', async (route) => {
    const response = await route.fetch()
    // The quotes limit the replacement to whole values. The start at 22:00 disappears from the
    // slots, so the choice cannot be kept and the message has to name the time and people that
    // were lost.
    await route.fulfill({ response, body: (await response.text()).replaceAll('"22:00"', '"21:30"') })
  })
  await goBack(page)
  await expect(page.getByText('您選擇的 22:00-24:00（3人）已無法預約')).toBeVisible()
})

/** Others have booked these starts. */
const takeTimes = (page: Page, ...times: string[]) =>
  page.route('**/getReservationInfo*', async (route) => {
    // A start that is missing from the answer counts as taken; the other slots stay as the sandbox
    // gave them.
    const answer = (await (await route.fetch()).json()) as { Data: { timeStr: string }[] }
    await route.fulfill({ json: { ...answer, Data: answer.Data.filter(({ timeStr }) => !times.includes(timeStr)) } })
  })

test('the open time sheet keeps its times while earlier ones go, and asks again for a start that has gone', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await openForm(page, /KTV/)
  await button(page, /起迄時間/).click()
  // The pressed end side shows that the sheet has accepted a start and now waits for the end.
  const endSide = page.getByRole('button', { name: /^結束時間/, pressed: true })
  const confirm = page.getByRole('button', { name: /確認選擇時間/ })
  await answer(page, /^14:00/)
  await expect(endSide).toBeVisible()
  await answer(page, /^16:00/)
  await expect(confirm).toHaveText(/14:00~16:00/)
  await openAddress(page, '/billDetail/1001')
  // Slots before the chosen range vanish, which shifts the positions of the later ones. The range
  // must stay at 14:00 to 16:00 all the same.
  await takeTimes(page, '11:00', '12:00')
  await goBack(page)
  await expect(confirm).toHaveText(/14:00~16:00/)

  await openAddress(page, '/billDetail/1001')
  // The route registered last answers first, so 11:00 and 12:00 are free again and 14:00, the
  // chosen start, is gone. The sheet then goes back to asking for a start.
  await takeTimes(page, '14:00')
  await goBack(page)
  await expect(confirm).toBeDisabled()
  await answer(page, /^15:00/)
  await expect(endSide).toBeVisible()
  await answer(page, /^17:00/)
  await confirm.click()
  await expect(button(page, /起迄時間.*15:00-17:00/)).toBeVisible()
})

test('a time that others have booked meanwhile is not sent, and the form proposes another', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await openForm(page, /KTV/)
  // Counts the readings after the form has loaded. It has to stay at one: the reading that finds
  // 10:00 taken also supplies the new proposal of 11:00.
  let readings = 0
  await page.route('**/getReservationInfo*', async (route) => {
    readings++
    const answer = (await (await route.fetch()).json()) as { Data: { timeStr: string }[] }
    await route.fulfill({ json: { ...answer, Data: answer.Data.filter(({ timeStr }) => timeStr !== '10:00') } })
  })
  await button(page, '確定預約').click()
  await expect(page.getByText('您選擇的 10:00-11:00（1人）已無法預約')).toBeVisible()
  await answer(page, '確定')
  expect(await sent(page)).toHaveLength(0)
  await expect(button(page, /起迄時間.*11:00-12:00/)).toBeVisible()
  expect(readings).toBe(1)
  await button(page, '確定預約').click()
  await answer(page, '不需要')
  await expect(currentPage(page).getByRole('article').filter({ hasText: 'KTV' })).toContainText('11:00-12:00')
})

test('a booking at a higher price is sent only after a question with both prices', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await openForm(page, /KTV/)
  await expect(currentPage(page).getByText('60點').first()).toBeVisible()
  await page.route('**/getFacilitiesList*', async (route) => {
    const response = await route.fetch()
    // The word boundary keeps the replacement from touching prices that merely begin with 60, such
    // as 600.
    await route.fulfill({ response, body: (await response.text()).replaceAll(/"point":60\b/g, '"point":80') })
  })
  await button(page, '確定預約').click()
  await expect(page.getByText('本次扣點 原本 60點 現在 80點')).toBeVisible()
  await answer(page, '取消')
  expect(await sent(page)).toHaveLength(0)
  // Declining sends nothing, but the form has taken over the new price.
  await expect(currentPage(page).getByText('80點').first()).toBeVisible()

  // Nobody has chosen the proposed time, so another date may have another.
  await takeTimes(page, '10:00')
  await button(page, /^日期/).click()
  await answer(page, '完成')
  await expect(button(page, /起迄時間.*11:00-12:00/)).toBeVisible()
  // The form already shows 80 points, so no question about the price stands between this click and
  // the booking.
  await button(page, '確定預約').click()
  await expect(page.getByText('預約成功')).toBeVisible()
})

test('the details of a facility follow the office after a return', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await button(page, /KTV/).click()
  await expect(currentPage(page)).toContainText('60點 / 戶')
  await page.route('**/getFacilitiesList*', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replaceAll(/"point":60\b/g, '"point":80') })
  })
  await returnToApp(page)
  await expect(currentPage(page)).toContainText('80點 / 戶')

  await page.unrouteAll()
  // An answer without any facility means that the one shown is no longer offered, so the details
  // close with a reason and the list is in front.
  await page.route('**/getFacilitiesList*', (route) => route.fulfill({ json: { Status: 1, Data: [] } }))
  await returnToApp(page)
  await expect(page.getByText('這項設施目前無法預約')).toBeVisible()
  await isOn(page, '公設預約')
})

test('cash points are never taken unasked, whether the price has risen or the balance is unknown', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await openForm(page, /KTV/)
  // Leaves 520 - 450 = 70 points: enough for the price of 60 that the form shows, too few for the
  // 80 that comes later.
  await act(page, 'spendAtClubhouse', { household: '1203', points: '450' })
  // With the balance unknown the booking must fail rather than go out, since the form cannot tell
  // whether cash points would be needed.
  await refuse(page, '**/GetTabletPoint*', { code: 500001 })
  await button(page, '確定預約').click()
  await expect(page.getByText('預約失敗')).toBeVisible()
  await answer(page, '確定')
  await page.unrouteAll()

  await page.route('**/getFacilitiesList*', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replaceAll(/"point":60\b/g, '"point":80') })
  })
  await button(page, '確定預約').click()
  // Now the balance can be read and the price is 80, so 70 points fall short. The form reports
  // this, leaves the tick for cash points off and sends nothing.
  await expect(page.locator('dialog[open]')).toContainText('點數不足無法預約')
  await answer(page, '確定')
  await expect(currentPage(page).getByRole('checkbox', { name: '使用現金點數繼續扣點' })).not.toBeChecked()
  expect(await sent(page)).toHaveLength(0)
})

test('a booking that somebody at home has cancelled counts as cancelled', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  await openForm(page, /KTV/)
  await button(page, '確定預約').click()
  await answer(page, '不需要')
  const cancel = button(page, '取消此預約').first()
  await expect(cancel).toBeVisible()
  // Cancels through the endpoint and not through the page, so the page goes on offering a button
  // for a booking that is already cancelled.
  await inApp(page, async () => {
    const { facilitiesGetResHistory, facilitiesSetCancelReservation } = await import('@/backend/endpoints/facilities')
    // Only entries with status 1 are cancelled. A refusal for one of them is swallowed, so that
    // the loop reaches the others.
    for (const { res_id, res_status } of (await facilitiesGetResHistory({ com_id: '18030501' })).Data ?? [])
      if (res_status === 1) await facilitiesSetCancelReservation({ res_id }).catch(() => undefined)
  })
  // The host has nothing left to cancel, yet the resident has what was wanted, so the page reports
  // success and the button disappears.
  await cancel.click()
  await answer(page, '確認')
  await expect(page.getByText('取消預約成功')).toBeVisible()
  await answer(page, '確定')
  await expect(cancel).toHaveCount(0)
})

test('the push about a visit leads to it once nothing else is booked', async ({ page }) => {
  await startWithPushes(page, 'yijun')
  // Each visit may bring its own push, so the last matching notice is the one that is followed.
  for (const household of ['1203', '801']) await act(page, 'enterFacility', { household })
  await page
    .getByRole('button', { name: /您已進入/ })
    .last()
    .click()
  // There is no upcoming booking to show, so the records open on the tab with past visits.
  await expect(currentPage(page).getByRole('tab', { selected: true })).toHaveText('歷史明細')
})
