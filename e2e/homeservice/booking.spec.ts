/*
 * Plays the steps of one home service order in the browser, from the items through the notes, the
 * dates and the recipient up to the order form. A test opens an order, adds items and moves on,
 * and waits with arriveAt for the heading of the next step before it touches anything there.
 * Results are read from the page and from the stored draft, which keeps the chosen time, recipient
 * and total between steps. Failures, held requests, the network and the clock are changed ahead of
 * the action that is meant to meet them, so the order of the lines matters.
 */
import { expect, type Page } from '@playwright/test'
import { calls, setFault, startAs } from '../app.ts'
import { holdRequests } from '../payments/steps.ts'
import { test } from '../test.ts'
import { addItem, agreeAndGoOn, arriveAt, button, dialog, draftOf, next, startOrder, step } from './orderSteps.ts'

const hour = (page: Page, name: string) => page.getByRole('combobox', { name: `${name} 時` })

test('a span across the lunch break is noted, and survives a step back after a failed first visit', async ({
  page,
}) => {
  await startOrder(page, 'orderHousework')
  await addItem(page, '家事服務 1 小時', 3)
  // The fault is set after the item is added, so it is the opening of the dates that fails. It has
  // to be lifted again before the second attempt below.
  await setFault(page, 'ecommerce', 'error')
  await agreeAndGoOn(page)
  await arriveAt(page, '發生了些錯誤')
  await page.goBack()
  await arriveAt(page, '服務時數')
  await setFault(page, 'ecommerce')
  await next(page)
  await arriveAt(page, '期望服務日期')

  // Days that can't be chosen are disabled and left out, so nth(2) is the third selectable day,
  // not the third day shown. The locator is evaluated at every use, which is why it still works
  // after the step has been left and opened again.
  const dates = step(page).getByRole('button', { name: /週/, disabled: false })
  await dates.first().focus()
  // Moves the focus six days on from the first. The list has to scroll along, as a focused day
  // that is cut off at the edge fails the 0.99 ratio.
  for (let steps = 0; steps < 6; steps++) {
    await page.keyboard.press('Tab')
    await expect(step(page).locator('button:focus')).toBeInViewport({ ratio: 0.99 })
  }
  await hour(page, '開始時間').selectOption('10')
  // A start at 10 brings an end at 11 by itself. Moving the end to 15 makes the span 10:00 to
  // 15:00, which encloses the break from 12:00 to 13:00 and so triggers the notice.
  await expect(hour(page, '結束時間')).toHaveValue('11')
  await hour(page, '結束時間').selectOption('15')
  await dates.nth(2).click()
  await next(page)
  await expect(page.getByText('提醒您[12:00-13:00]並未提供服務')).toBeVisible()
  await button(page, '確定').click()
  await arriveAt(page, '訂購人資料')
  await expect(step(page).getByText(/週. 10:00 - 15:00/)).toBeVisible()

  await page.goBack()
  await arriveAt(page, '期望服務日期')
  await page.goBack()
  await arriveAt(page, '服務時數')
  await expect(page.getByText('已選擇數量：3')).toBeVisible()
  // Counted before the dates are opened again and compared with the count afterwards. 2 and 2 mean
  // that the return loads nothing new, so the day and hours below come from what was kept.
  const { length: requests } = await calls(page, '/v2/Main/GetServiceTimes')
  await next(page)
  await arriveAt(page, '期望服務日期')
  await expect(dates.nth(2)).toHaveAttribute('aria-pressed', 'true')
  await expect(hour(page, '開始時間')).toHaveValue('10')
  await expect(hour(page, '結束時間')).toHaveValue('15')
  expect([requests, (await calls(page, '/v2/Main/GetServiceTimes')).length]).toEqual([2, 2])
})

test('the notes come with the dates, which would push them down', async ({ page }) => {
  await startOrder(page, 'orderHousework')
  await addItem(page, '家事服務 1 小時', 3)
  // The hold has to be in place before the step opens, or the answer could arrive before the
  // placeholder rows are seen.
  const dates = await holdRequests(page, '**/GetServiceTimes*')
  await agreeAndGoOn(page)
  // Proves that the step is open and still waiting. Without it the hidden notes would prove
  // nothing, since toBeHidden also passes for an element that doesn't exist yet.
  await expect(step(page).locator('.skeleton-rows')).toBeVisible()
  const notes = step(page).getByText('注意事項')
  await expect(notes).toBeHidden()
  dates.release()
  await expect(notes).toBeVisible()
})

test('a booking left open for two nights keeps its day and time, but not the days that are over', async ({
  page,
  context,
}) => {
  // Comes before the app is opened, so that its dates and timers run on the controlled clock from
  // the start.
  await page.clock.install()
  await startOrder(page, 'orderHousework')
  await addItem(page, '家事服務 1 小時', 3)
  await agreeAndGoOn(page)
  await arriveAt(page, '期望服務日期')
  const dates = step(page).getByRole('button', { name: /週/, disabled: false })
  const chosen = step(page).getByRole('button', { name: /週/, pressed: true })
  const gone = await dates.first().innerText()
  // The third selectable day lies at least two days after the first, so it is still ahead once two
  // nights have passed. The first day would be gone.
  await dates.nth(2).click()
  await hour(page, '開始時間').selectOption('10')
  const kept = await chosen.innerText()

  // Hours above 23 roll over into later days: 48 + 8 is 08:00 two days from today, before the
  // chosen 10 o'clock.
  await page.clock.setSystemTime(new Date().setHours(48 + 8))
  await expect(dates.first()).not.toHaveText(gone, { useInnerText: true })
  await expect(chosen).toHaveText(kept, { useInnerText: true })
  await expect(hour(page, '開始時間')).toHaveValue('10')

  // The network goes first, so that the reload caused by the new date fails and shows the alert.
  // Once it is back, the dates load without a tap on the retry.
  await context.setOffline(true)
  // new Date() is the test runner's own clock, not the page's, so 240 + 8 means 08:00 ten days
  // from the real today and isn't added to the earlier jump.
  await page.clock.setSystemTime(new Date().setHours(240 + 8))
  await expect(step(page).getByRole('alert')).toContainText('再試一次')
  await context.setOffline(false)
  await expect(chosen).not.toHaveText(kept, { useInnerText: true })
  await expect(step(page).getByRole('alert')).toHaveCount(0)
})

test('a time that has passed while the page was open is replaced', async ({ page }) => {
  await startOrder(page, 'orderLamp')
  await addItem(page, '燈具安裝')
  // The proposed start is the next multiple of five minutes, 14:55 at 14:52. At 15:01 that is
  // over, so the first tap on the next button brings the notice, and the second goes on with
  // 15:05.
  await page.clock.setSystemTime('2027-03-04T14:52:00+08:00')
  await agreeAndGoOn(page)
  await arriveAt(page, '期望服務日期')
  await page.clock.setSystemTime('2027-03-04T15:01:00+08:00')
  await next(page)
  await expect(page.getByText('所選時間已過')).toBeVisible()
  await button(page, '確定').click()
  await next(page)
  await arriveAt(page, '訂購人資料')
  expect(await draftOf(page)).toMatchObject({ selectDateTime_start: { selectHour: '15', selectMinute: '05' } })
})

/**
 * Chooses a saved recipient by name and waits until the list has closed, so that the next tap
 * reaches the step and not the dialog.
 */
async function pickSaved(page: Page, name: string) {
  await button(page, '選擇常用收件人').click()
  await page.getByRole('radio', { name }).check()
  await button(page, '確定').click()
  await expect(dialog(page, '常用收件人')).toBeHidden()
}

test('a parcel to an island carries the surcharge that was accepted, until the options are opened again', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/service/serviceMode/logistics')
  await page.getByRole('button', { name: '黑貓宅急便寄件' }).click()
  await addItem(page, '60 公分以下', 2)
  await next(page)
  await expect(page.getByText('有項目未填完整')).toBeVisible()
  await page.getByRole('combobox', { name: '寄送包裹種類' }).click()
  await expect(button(page, '服飾配件')).toBeVisible()
  // A count of 0 is also true of a list that hasn't been drawn, so another kind of parcel is
  // awaited first.
  await expect(button(page, '活體植物')).toHaveCount(0)
  await button(page, '服飾配件').click()
  await agreeAndGoOn(page)
  await arriveAt(page, '期望服務日期')
  await next(page)
  await arriveAt(page, '配達資訊')

  await pickSaved(page, '陳秀琴')
  await next(page)
  await expect(page.getByText('您輸入的收件地址為離島地區，費用需加收$180元。')).toBeVisible()
  await button(page, '取消').click()
  // Declining the 180 leaves the total at 260 and the customer on this step, free to pick someone
  // else.
  expect(await draftOf(page)).toMatchObject({ priceTotal: 260 })

  await pickSaved(page, '吳海生')
  await next(page)
  // This address costs more, 330 instead of 180. Accepting it gives 260 + 330 = 590, the total
  // checked on the next step and in the draft.
  await expect(page.getByText('您輸入的收件地址為離島偏遠地區，費用需加收$330元。')).toBeVisible()
  await button(page, '確定').click()
  await arriveAt(page, '訂購人資料')
  await expect(step(page).getByRole('button', { name: /訂單總額 \$590/ })).toBeVisible()
  await page.goBack()
  await arriveAt(page, '配達資訊')
  // Fields that aren't named here may have any value, but the array has to match in length, so
  // there is exactly one recipient.
  expect(await draftOf(page)).toMatchObject({
    priceTotal: 590,
    packageType: { Code: '0004' },
    farAddData: { OutlyingIsland: true, FarSend: true },
    order_contacts: [{ name: '吳海生', area: '綠島鄉' }],
  })

  await page.goBack()
  await arriveAt(page, '期望服務日期')
  await page.goBack()
  await arriveAt(page, '包裹尺寸')
  await expect(button(page, /購物清單 \$260/)).toBeVisible()
  await expect(page.getByText('離島加價')).toHaveCount(0)
  // Opening the options takes the surcharge off again, 590 - 330 = 260. The recipient stays, as
  // the last line of the test shows.
  expect(await draftOf(page)).toMatchObject({ priceTotal: 260, farAddData: null })
  await next(page)
  await arriveAt(page, '期望服務日期')
  await next(page)
  await expect(page.getByRole('textbox', { name: '收件人姓名' })).toHaveValue('吳海生')
})

test('a typed recipient is checked, saved, found and deleted', async ({ page }) => {
  await startOrder(page, 'orderTwoParcels')
  await page.getByRole('combobox', { name: '寄送包裹種類' }).click()
  await button(page, '文件').click()
  await agreeAndGoOn(page)
  await arriveAt(page, '配達資訊')
  await next(page)
  await expect(step(page).locator('[aria-invalid]')).toHaveCount(4)

  const place = page.getByRole('combobox', { name: '收件人地址' })
  const street = page.getByRole('textbox', { name: '詳細地址' })
  await page.getByRole('textbox', { name: '收件人姓名' }).fill('王小明')
  await page.getByRole('textbox', { name: '收件人電話' }).fill('02-2345 6789')
  await street.fill('大坵村1號')
  await place.click()
  await button(page, '金門縣').click()
  await button(page, '烏坵鄉').click()
  await next(page)
  await expect(page.getByText('您輸入的地址不在配送範圍')).toBeVisible()

  await place.click()
  await button(page, '新北市').click()
  await expect(button(page, '板橋區')).toBeVisible()
  // Inside the address picker, a step back leads from the districts to the cities and doesn't
  // leave the form. The district is awaited first, so that there is a level to go back from.
  await page.goBack()
  await button(page, '臺北市').click()
  await button(page, '大安區').click()
  await expect(place).toHaveText('106 臺北市 大安區')
  await street.fill('新闢路1號')
  await next(page)
  await expect(page.getByText('取得五碼郵遞區號失敗，請稍後再試')).toBeVisible()

  await street.fill('台北市大安區復興南路一段1號')
  await page.getByRole('checkbox', { name: '加入常用收件人' }).check()
  // The refusal is used up after two requests, so a later attempt to save the recipient reaches
  // the backend.
  const refusal = { Status: 0, Data: null, ErrorMessage: { Code: 500000, Description: '' } }
  // The app sends a setting once more by itself.
  await page.route('**/SetPersonalFrequentlyUsed', (route) => route.fulfill({ json: refusal }), { times: 2 })
  await next(page)
  await expect(page.getByText('加入常用失敗')).toBeVisible()
  // A failed save keeps the customer on the recipient step, so one step back leads to the parcel
  // sizes. The tick has to survive that, as the next attempt saves because of it.
  await page.goBack()
  await arriveAt(page, '包裹尺寸')
  await next(page)
  await arriveAt(page, '配達資訊')
  await expect(page.getByRole('checkbox', { name: '加入常用收件人' })).toBeChecked()
  await next(page)
  await arriveAt(page, '訂購人資料')
  await page.goBack()
  await arriveAt(page, '配達資訊')

  await button(page, '選擇常用收件人').click()
  // The typed street repeated the city and district, with 台 for 臺. The saved entry has them once,
  // and a five-digit code in place of the 106 shown in the form.
  await expect(page.getByRole('radio', { name: /王小明.*106\d\d 臺北市大安區復興南路一段1號/ })).toBeChecked()
  await expect(page.getByRole('searchbox')).toBeFocused()
  // The phone was typed as 02-2345 6789, so 0223 finds it only if the dash is ignored.
  await page.getByRole('searchbox').fill('0223')
  await button(page, '編輯').click()
  await page.getByRole('checkbox', { name: '王小明' }).check()
  await button(page, '刪除').click()
  await button(page, '確定').click()
  await expect(page.getByText('刪除收件人成功')).toBeVisible()
  await page.goBack()
  await button(page, '選擇常用收件人').click()
  await expect(page.getByRole('radio')).toHaveCount(4)
})

test("a service's notes keep their line breaks, and can't run a script", async ({ page }) => {
  // Takes the real answer and replaces the two notes alone, so the rest of the service stays as it
  // is. It has to be registered before the order asks for the details.
  await page.route('**/GetMainDetail*', async (route) => {
    const answer = (await (await route.fetch()).json()) as { Data: object }
    const working_note = '<b>週日公休</b>\r\n請提早預約<img src="/none.png" onerror="document.title = \'run\'">'
    await route.fulfill({ json: { ...answer, Data: { ...answer.Data, working_note, warning_note: '<i>小心</i>' } } })
  })
  await startOrder(page, 'orderMattress')
  await addItem(page, '單人床墊')
  await agreeAndGoOn(page)
  await arriveAt(page, '注意事項')
  const note = step(page).locator('.server-html')
  // The bold tag is kept and the \r\n after it becomes a br, while the image loses its onerror,
  // which would have set the title to "run".
  await expect(note.locator('b + br')).toBeAttached()
  await expect(note.locator('[onerror]')).toHaveCount(0)
  await expect(page).not.toHaveTitle('run')
  // The other note is shown as plain text, with its tags visible as characters.
  await expect(page.getByText('<i>小心</i>')).toBeVisible()
})

// 19:41 is one minute past closing, so the start moves to the next day and to 10:10. At 14:52 the
// same day is still possible, from 14:55.
for (const [now, date, start] of [
  ['14:52', '03/04', '14:55'],
  ['19:41', '03/05', '10:10'],
] as const) {
  test(`at ${now}, a same-day service that closes at 19:40 starts on ${date} at ${start}`, async ({ page }) => {
    await startOrder(page, 'orderLamp')
    await addItem(page, '燈具安裝')
    // Set before the date step opens, because the start it proposes depends on the time at that
    // moment.
    await page.clock.setSystemTime(`2026-03-04T${now}:00+08:00`)
    await agreeAndGoOn(page)
    if (date !== '03/04') await expect(page.getByText('已超過2026/03/04可選擇的時間')).toBeVisible()
    await arriveAt(page, '期望服務日期')
    await next(page)
    const [selectHour, selectMinute] = start.split(':')
    expect(await draftOf(page)).toMatchObject({
      selectDate: `2026/${date}`,
      selectDateTime_start: { selectHour, selectMinute },
    })
  })
}
