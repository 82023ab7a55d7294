/*
 * Follows parcels from the list through locker requests, locker opening and pick-up codes to
 * collection. Most tests start on a community's parcel list, act on a card found by its number,
 * and then check both the page reached and the card's new state. Several hold back, drop or
 * falsify a response, or let somebody else move the parcel midway, because a compartment may stand
 * open without the phone knowing. Requests are therefore intercepted, and waits for them set up,
 * before the tap that sends them.
 */
import { expect, type Page } from '@playwright/test'
import {
  act,
  calls,
  currentPage,
  failAfterwards,
  loseResponse,
  refuse,
  returnToApp,
  settled,
  startAs,
  startWithPushes,
} from '../app.ts'
import { fakeCamera } from '../media/camera.ts'
import { test } from '../test.ts'
import { answer, dialog, isOn } from './dialogSteps.ts'
import { button } from './hubSteps.ts'

const cards = (page: Page) => currentPage(page).locator('.parcel-card:visible')
/**
 * The text is matched as a part, so the number has to be given in full: 40 would also match #402.
 */
const card = (page: Page, number: number) => cards(page).filter({ hasText: `#${number}` })

async function tapOn(page: Page, number: number, name: string) {
  await settled(page)
  // The trial click scrolls the button into view and runs the usual checks without pressing it.
  // The real click follows once the layout has come to rest.
  const target = card(page, number).getByRole('button', { name })
  // Scrolling folds the banner ad away, which moves the button.
  await target.click({ trial: true })
  await page.evaluate(async () => {
    // The fold needs a few frames to start; asked too early, the list of animations would be
    // empty.
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
    const fold = document.querySelector('.page-current .list-top-ad')?.getAnimations() ?? []
    // A cancelled animation rejects its promise, which must not fail the step.
    await Promise.allSettled(fold.map(({ finished }) => finished))
  })
  await target.click()
}

/**
 * Expects the scanner's choice to be open already, and returns without waiting for the result.
 */
async function typeLockerCode(page: Page, code: string) {
  await answer(page, '手動輸入代碼')
  await page.getByRole('textbox', { name: '使用代碼啟動' }).fill(code)
  await answer(page, '確定')
}

test('a private parcel is released, gets a locker request, and is collected at the office', async ({ page }) => {
  await startAs(page, 'yijun', '/#/postal/18030501')
  // The tab names the total, 23, while the list itself holds 20 cards after the scroll.
  await expect(page.getByRole('tab', { name: '未領取' })).toContainText('23')
  await card(page, 410).scrollIntoViewIfNeeded()
  await expect(cards(page)).toHaveCount(20)

  await tapOn(page, 402, '申請入櫃')
  await isOn(page, '入櫃申請與進度查詢')
  await button(page, '申請入櫃').click()
  // A private parcel cannot go into a locker, so it has to be released before the request succeeds
  // further down.
  await expect(dialog(page)).toContainText('此為私人包裹')
  await answer(page, '確認')

  // Answered once without reaching the host, so the second attempt goes through for real.
  await page.route('**/cancelPrivacyPostalTag', (route) => route.fulfill({ json: { Status: 'fail' } }), { times: 1 })
  await tapOn(page, 402, '解除私人')
  await answer(page, '確定')
  await expect(dialog(page)).toContainText('解除失敗')
  await answer(page, '確定')
  await tapOn(page, 402, '解除私人')
  await answer(page, '確定')
  await expect(card(page, 402)).not.toContainText('私人包裹')

  await tapOn(page, 402, '申請入櫃')
  await isOn(page, '入櫃申請與進度查詢')
  await refuse(page, '**/CreateApplyStorage')
  await button(page, '申請入櫃').click()
  await answer(page, '立即申請')
  // The refused request leaves a dialog that can be dismissed, and the same page can then send the
  // request again.
  await answer(page, '取消')
  await page.unroute('**/CreateApplyStorage')
  await button(page, '申請入櫃').click()
  await answer(page, '立即申請')
  await expect(page.getByText('#402 已成功申請入櫃')).toBeVisible()
  await expect(card(page, 402)).toContainText('等待入櫃')

  await tapOn(page, 402, '管理室領取')
  // The pending request brings a warning but does not block collection at the office: its code
  // appears after the confirmation.
  await expect(dialog(page)).toContainText('#402 尚未完成入櫃')
  await answer(page, '確定')
  await expect(currentPage(page).locator('.code-drawing').first()).toBeVisible()
})

test('a locker request that somebody at home has made already succeeds', async ({ page }) => {
  await startAs(page, 'yijun', '/#/postal/18030501')
  await tapOn(page, 401, '申請入櫃')
  await isOn(page, '入櫃申請與進度查詢')
  await page.route('**/CreateApplyStorage', async (route) => {
    // The same request is sent twice. The host has already handled the first when the page's own
    // arrives, and the page must still report success.
    await route.fetch() // the other phone's
    await route.continue()
  })
  await button(page, '申請入櫃').click()
  await answer(page, '立即申請')
  await expect(page.getByText('#401 已成功申請入櫃')).toBeVisible()
  await expect(card(page, 401)).toContainText('等待入櫃')
})

test('a parcel that somebody at home has just collected gets no locker request', async ({ page }) => {
  await startAs(page, 'yijun', '/#/postal/18030501')
  await tapOn(page, 401, '申請入櫃')
  await isOn(page, '入櫃申請與進度查詢')
  await button(page, '申請入櫃').click()
  await expect(dialog(page)).toContainText('確定將此包裹申請入櫃')
  // The parcel is handed over while the question is open, so the page learns of it only from the
  // answer to its request.
  await act(page, 'handOverParcels', { household: '1203' })
  await answer(page, '立即申請')
  // The page then leaves for the list by itself, where the parcel is no longer among the
  // uncollected ones.
  await expect(page.getByText('包裹已領取', { exact: true })).toBeVisible()
  await isOn(page, '我的包裹')
  await expect(card(page, 401)).toHaveCount(0)
})

test('a locker request is cancelled, and an ended contract allows none', async ({ page }) => {
  await startAs(page, 'yijun', '/#/postal/18030501')
  await tapOn(page, 405, '等待入櫃')
  await button(page, '取消入櫃').click()
  await answer(page, '確認取消')
  await expect(card(page, 405)).toContainText('申請入櫃')

  // A second start with another community, whose locker contract has ended.
  await startAs(page, 'yijun', '/#/postal/21090302')
  await tapOn(page, 413, '申請入櫃')
  await isOn(page, '入櫃申請與進度查詢')
  await button(page, '申請入櫃').click()
  await expect(dialog(page)).toContainText('智慧櫃合約已到期')
})

test('a locker opens with the right code only', async ({ page }) => {
  await startAs(page, 'yijun', '/#/postal/18030501')
  for (const code of ['qc-88', 'zz9999']) {
    await tapOn(page, 403, '智慧櫃領取')
    await typeLockerCode(page, code)
    await expect(dialog(page)).toContainText('智慧櫃代碼錯誤')
    await answer(page, '確定')
  }
  // Both codes bring the same message, yet a single request went out, so one of them is turned
  // down on the phone.
  expect(await calls(page, '/v3.46/SmartLocker/PostalReceived')).toHaveLength(1)

  await tapOn(page, 403, '智慧櫃領取')
  await typeLockerCode(page, 'qc8801')
  // One code addresses all the parcels in that locker: #403 opens, while #406 is reported as a
  // fault.
  await expect(currentPage(page)).toContainText(/已開啟櫃位.*#403.*開櫃異常.*#406/)
  await button(page, '完成取貨').click()
  await answer(page, '確定')
  await isOn(page, '我的包裹')
  await page.getByRole('tab', { name: '已領取' }).click()
  await expect(card(page, 403)).toContainText('完成智慧櫃取貨')
})

test('a locker that may have opened without a response is named with all compartments', async ({ page }) => {
  // Used from the list and from the progress page. It loses the response anew each time, and the
  // warning has to name every compartment that may stand open.
  async function openWithoutResponse(compartments: string) {
    await loseResponse(page, '/PostalReceived')
    await button(page, '智慧櫃領取').first().click()
    await typeLockerCode(page, 'qc8801')
    await expect(dialog(page)).toContainText('櫃門可能已經開啟')
    await expect(dialog(page)).toContainText(compartments)
    await answer(page, '確定')
  }
  await startAs(page, 'yijun', '/#/postal/18030501')
  await card(page, 403).scrollIntoViewIfNeeded()
  await openWithoutResponse('#403 大廳 A - 03號\n#406 大廳 A - 11號')
  // The list was read again after the warning: #403 counts as collected, and #406 is left for the
  // second round.
  await expect(card(page, 403)).toHaveCount(0)

  await tapOn(page, 406, '完成入櫃')
  await isOn(page, '入櫃申請與進度查詢')
  // With #403 collected, #406 is the one compartment still in question.
  await openWithoutResponse('#406 大廳 A - 11號')
  await expect(currentPage(page)).toContainText('完成智慧櫃取貨')
})

test("a parcel's progress follows a locker that was opened from there", async ({ page }) => {
  await startAs(page, 'yijun', '/#/postal/18030501')
  await tapOn(page, 403, '完成入櫃')
  await answer(page, '確認')
  await isOn(page, '入櫃申請與進度查詢')
  await button(page, '智慧櫃領取').click()
  await typeLockerCode(page, 'qc8801')
  await isOn(page, '智慧櫃取貨')
  await button(page, '完成取貨').click()
  await answer(page, '確定')
  // Finishing leads back to the progress page the locker was opened from, and that page must show
  // the new state.
  await isOn(page, '入櫃申請與進度查詢')
  await expect(currentPage(page)).toContainText('完成智慧櫃取貨')
})

test('after a restart while a locker opens, the compartments are named', async ({ page }) => {
  await startAs(page, 'yijun', '/#/postal/18030501')
  await tapOn(page, 403, '智慧櫃領取')
  // Resolves once the host has opened the locker. The page's own request stays unanswered, as it
  // would if the app were closed at that moment.
  const opened = new Promise<void>((resolve) => {
    void page.route('**/PostalReceived', async (route) => {
      await route.fetch()
      resolve() // and no answer comes
    })
  })
  await typeLockerCode(page, 'qc8801')
  // Reloading before the host has acted could cancel the request and leave nothing to warn about.
  await opened
  await page.reload()
  await expect(dialog(page)).toContainText('櫃門可能已經開啟')
  await expect(dialog(page)).toContainText('#403 大廳 A - 03號\n#406 大廳 A - 11號')
  await answer(page, '查看')
  await expect(card(page, 403)).toContainText('完成智慧櫃取貨')
})

test('after a restart, the opened compartments are named until somebody has finished there', async ({ page }) => {
  await startAs(page, 'yijun', '/#/postal/18030501')
  await tapOn(page, 403, '智慧櫃領取')
  await typeLockerCode(page, 'qc8801')
  await isOn(page, '智慧櫃取貨')
  // Leaving for another address and coming back restarts the app without anybody having pressed
  // the finish button.
  await page.goto('/sandbox/people')
  await page.goto('/')
  await expect(dialog(page)).toContainText(/已開啟櫃位\n#403 大廳 A - 03\n[^]*開櫃異常\n#406 大廳 A - 11/)
})

test('a locker may be open although its host has failed, and a restart repeats the unread warning', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/postal/18030501')
  await tapOn(page, 403, '智慧櫃領取')
  // The locker opens first and the error follows, so a status of 500 must not be read as a locker
  // that stayed shut.
  await failAfterwards(page, '/PostalReceived', 500)
  await typeLockerCode(page, 'qc8801')
  await expect(dialog(page)).toContainText('櫃門可能已經開啟')
  // The warning was not answered before the reload, so it counts as unread and has to return.
  await page.reload()
  await expect(dialog(page)).toContainText('#403 大廳 A - 03號\n#406 大廳 A - 11號')
  await answer(page, '查看')
  await expect(card(page, 403)).toContainText('完成智慧櫃取貨')
})

test('the opened compartments wait below the pages of an alarm that came in front', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/postal/18030501')
  await tapOn(page, 403, '智慧櫃領取')
  // Registered before the code is typed, because the request could otherwise pass unnoticed.
  const opening = page.waitForRequest('**/PostalReceived')
  let answerNow = () => {}
  const isAnswered = new Promise<void>((resolve) => (answerNow = resolve))
  // Holds the request back until the alarm pages are open, so that the locker's answer arrives
  // while they are in front.
  await page.route('**/PostalReceived', async (route) => {
    await isAnswered
    await route.continue()
  })
  await typeLockerCode(page, 'qc8801')
  await opening
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await page.getByRole('alert').getByRole('button', { name: /瓦斯/ }).click()
  await button(page, '關閉所有警報').click()
  await answer(page, '關閉警報')
  await answer(page, '前往設定')
  await isOn(page, '保全設定')
  // The wait has to begin before the request is released, for the same reason as the one above.
  const answered = page.waitForResponse('**/PostalReceived')
  answerNow()
  await answered
  // Going back passes the alarm record first and then the opened compartments, so the answer put
  // its page underneath and did not interrupt the alarm.
  for (const title of ['住宅告警紀錄', '智慧櫃取貨']) {
    await page.goBack()
    await isOn(page, title)
  }
  await expect(currentPage(page)).toContainText(/已開啟櫃位.*#403/)
})

test("a parcel's privacy and locker request show as they are after a lost response", async ({ page }) => {
  await startAs(page, 'yijun', '/#/postal/18030501')
  // The host carries out the release but its answer is lost. The card must show what the host now
  // holds, not what it showed before.
  await loseResponse(page, '/cancelPrivacyPostalTag')
  await tapOn(page, 402, '解除私人')
  await answer(page, '確定')
  await expect(dialog(page)).toContainText('可能已經成功')
  await answer(page, '確定')
  await expect(card(page, 402)).not.toContainText('私人包裹')

  await tapOn(page, 405, '等待入櫃')
  await loseResponse(page, '/CancelApplyStorage')
  await button(page, '取消入櫃').click()
  await answer(page, '確認取消')
  await expect(dialog(page)).toContainText('可能已經成功')
  await answer(page, '確定')
  // An offer to request again proves that the cancellation went through.
  await expect(button(page, '重新申請入櫃')).toBeVisible()
})

test('an expiring code runs out, stays expired without a new one, and is renewed', async ({ page }) => {
  await startAs(page, 'yijun', '/#/postal/21090302')
  // Set before the code is fetched, so that it runs out within the test.
  await act(page, 'setPickUpCodeLife', { seconds: '3' })
  await tapOn(page, 411, '智慧櫃領取')
  await expect(dialog(page)).toContainText('您有多個包裹在智慧櫃')
  await answer(page, '確認')
  await expect(currentPage(page)).toContainText('QR Code已失效')

  // A success without a code in it. The expired code has to stay marked as expired and must not
  // count as renewed.
  await page.route('**/GetPickUpQRCode?*', (route) => route.fulfill({ json: { Status: 1, Data: {} } }), { times: 1 })
  await button(page, '重新產生').click()
  await expect(dialog(page)).toContainText('無法取得 QR Code')
  await answer(page, '確認')
  await expect(currentPage(page)).toContainText('QR Code已失效')

  await act(page, 'setPickUpCodeLife', { seconds: '120' })
  await button(page, '重新產生').click()
  // A life of 120 seconds has just begun, so the countdown reads between 01:50 and 01:59.
  await expect(currentPage(page)).toContainText(/01:5\d/)
})

test('a tapped push takes the warning about several parcels along, as nothing would follow it', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/postal/21090302')
  await tapOn(page, 411, '智慧櫃領取')
  await expect(dialog(page)).toContainText('您有多個包裹在智慧櫃')
  // This parcel is for the same household, and tapping its push moves on while the warning is
  // still waiting for an answer.
  await act(page, 'deliverParcel', { household: '307' })
  await page.getByRole('button', { name: /管理室有 \d+ 件您的包裹/ }).click()
  await expect(dialog(page)).toBeHidden()
})

for (const [fault, days] of Object.entries({ slow: -2, fast: 2 }))
  test(`a code counts down by the host on a phone whose clock is two days ${fault}`, async ({ page }) => {
    // One day is 86,400,000 ms, so the phone is 172,800,000 ms behind or ahead. An installed clock
    // goes on running, unlike a fixed one, and the countdown needs that.
    await page.clock.install({ time: Date.now() + days * 86_400_000 })
    await startAs(page, 'yijun', '/#/postal/21090302')
    await act(page, 'setPickUpCodeLife', { seconds: '90' })
    // Phones aren't shown the host's date
    await page.route('**/GetPickUpQRCode?*', async (route) => {
      const response = await route.fetch()
      const headers = response.headers()
      delete headers.date
      await route.fulfill({ response, headers })
    })
    await tapOn(page, 411, '智慧櫃領取')
    await answer(page, '確認')
    // Of 90 seconds, the display shows 01:29 down to 01:10 in the first moments. An error of two
    // days would show an expired code or a far longer time.
    await expect(currentPage(page)).toContainText(/01:[12]\d/)
  })

test('a pick-up by the fixed code asks before leaving, and ends with its confirmation', async ({ page }) => {
  await startAs(page, 'zhiming', '/#/postal/21021003')
  await tapOn(page, 414, '智慧櫃領取')
  await isOn(page, '智慧櫃取貨')
  await expect(currentPage(page)).toContainText('一樓 B櫃 08號')
  await button(page, '返回').click()
  // Leaving before the pick-up is confirmed asks first, and declining keeps the code page open for
  // the confirmation.
  await expect(dialog(page)).toContainText('取貨尚未完成')
  await answer(page, '取消')
  await button(page, '完成取貨').click()
  await answer(page, '確定')
  // That was the only parcel waiting, so the list is empty afterwards.
  await expect(currentPage(page)).toContainText('目前尚無資料')
})

test('a code goes once the office has taken the parcel out of the locker', async ({ page }) => {
  await startAs(page, 'zhiming', '/#/postal/21021003')
  await tapOn(page, 414, '智慧櫃領取')
  await isOn(page, '智慧櫃取貨')
  // The parcel moves from the locker to the office while the code is on show. Coming back to the
  // app makes the page notice, say why and leave.
  await act(page, 'moveLockerParcels', { household: '601', step: '5' })
  await returnToApp(page)
  await expect(page.getByText('管理室已將包裹取出智慧櫃')).toBeVisible()
  await isOn(page, '我的包裹')
  await expect(card(page, 414)).toContainText('管理室')
})

// The same course for both kinds of code. They differ in person, community, parcel and household,
// and the second has an extra question because several parcels are waiting.
for (const [kind, person, comId, number, household] of [
  ['a fixed', 'zhiming', '21021003', 414, '601'],
  ['an expiring', 'yijun', '21090302', 411, '307'],
] as const)
  test(`${kind} code goes once somebody at home has collected the parcel`, async ({ page }) => {
    await startAs(page, person, `/#/postal/${comId}`)
    await tapOn(page, number, '智慧櫃領取')
    if (person === 'yijun') await answer(page, '確認') // several parcels
    await expect(currentPage(page).getByRole('img', { name: /QR Code/ })).toBeVisible()
    await act(page, 'moveLockerParcels', { household, step: '4' })
    await returnToApp(page)
    await expect(page.getByText('包裹已領取', { exact: true })).toBeVisible()
    await isOn(page, '我的包裹')
    await expect(card(page, number)).toHaveCount(0)
  })

test('no network failure is reported if somebody at home has just collected the parcel', async ({ page }) => {
  await startAs(page, 'yijun', '/#/postal/21090302')
  await tapOn(page, 411, '智慧櫃領取')
  // The parcel is collected while the warning is still open, so the code is asked for too late.
  // The reason has to be given as a collected parcel, with no error dialog left behind.
  await act(page, 'moveLockerParcels', { household: '307', step: '4' })
  await answer(page, '確認') // several parcels
  await expect(page.getByText('包裹已領取', { exact: true })).toBeVisible()
  await isOn(page, '我的包裹')
  await expect(dialog(page)).toHaveCount(0)
})

/**
 * Started with pushes, since the tests using it depend on the page hearing of the collection.
 */
async function openFixedCode(page: Page) {
  await startWithPushes(page, 'zhiming', '/#/postal/21021003')
  await tapOn(page, 414, '智慧櫃領取')
  await isOn(page, '智慧櫃取貨')
}
const collectFixed = (page: Page) => act(page, 'moveLockerParcels', { household: '601', step: '4' })

test('a code page asks nothing more once its parcel has been collected', async ({ page }) => {
  await openFixedCode(page)
  await button(page, '返回').click()
  await expect(dialog(page)).toContainText('取貨尚未完成')
  // The question about leaving is open when the news arrives, and it has to disappear together
  // with the page it belongs to.
  await collectFixed(page)
  await isOn(page, '我的包裹')
  await expect(dialog(page)).toHaveCount(0)
})

test('Back from a tapped push shows no code of a parcel that has been collected', async ({ page }) => {
  await openFixedCode(page)
  let answer = () => {}
  // Within this test, answer releases the held request and hides the imported dialog helper of the
  // same name.
  const asked = new Promise<void>((resolve) => (answer = resolve))
  // Otherwise the page could leave by itself before the push is tapped.
  await page.route('**/ReceivedPostals*', (route) => asked.then(() => route.continue()), { times: 1 })
  await collectFixed(page)
  await page.getByRole('button', { name: /已從智慧櫃領取/ }).click()
  await expect(currentPage(page).getByRole('tab', { name: '已領取' })).toHaveAttribute('aria-selected', 'true')
  answer()
  await settled(page)
  await button(page, '返回').click()
  // The code page comes up for a moment on the way back and then gives way to the list by itself,
  // as its parcel is gone.
  await isOn(page, '智慧櫃取貨')
  await isOn(page, '我的包裹')
})

test('a pick-up that the locker has reported already can still be confirmed', async ({ page }) => {
  await page.route('**/sandbox/pushes?*', (route) => route.abort()) // or the page would know
  await startAs(page, 'zhiming', '/#/postal/21021003')
  await tapOn(page, 414, '智慧櫃領取')
  await isOn(page, '智慧櫃取貨')
  await collectFixed(page)
  // The page still shows the code, and confirming has to end normally although the host already
  // counts the parcel as collected.
  await button(page, '完成取貨').click()
  await answer(page, '確定')
  await isOn(page, '我的包裹')
  await expect(dialog(page)).toHaveCount(0)
})

test('a failed list offers a retry, and a push reloads the page on its tab', async ({ page }) => {
  await refuse(page, '**/ReturnPostals?*')
  // The last part of the address selects the returns tab, which has to stay selected when the push
  // reloads the page.
  await startWithPushes(page, 'yijun', '/#/postal/18030501/2')
  await expect(button(page, '再試一次')).toBeVisible()
  await page.unroute('**/ReturnPostals?*')
  await act(page, 'deliverParcel', { household: '1203' })
  // One more than the 23 at the start, so the reload also refreshed the count on a tab that is not
  // open.
  await expect(currentPage(page).getByRole('tab', { name: '未領取' })).toContainText('24')
  await expect(cards(page)).toContainText(['等待中', '已退貨', '取消'])
})

test('a retry also reloads which parcels are in a locker', async ({ page }) => {
  // Both sources of locker information fail, and the retry has to ask for them again, or #403
  // would be shown without its locker button.
  await refuse(page, '**/v4/Postal/*')
  await refuse(page, '**/SmartLocker/*')
  await startAs(page, 'yijun', '/#/postal/18030501')
  await expect(button(page, '再試一次')).toBeVisible()
  await page.unrouteAll()
  await button(page, '再試一次').click()
  await expect(card(page, 403)).toContainText(/智慧櫃領取.*完成入櫃/)
})

test('a push waits for a scanned code, so that the opened compartments are shown', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/postal/18030501')
  const showToCamera = await fakeCamera(page)
  await showToCamera('QC8801')
  async function scanAndGetPush() {
    await tapOn(page, 403, '智慧櫃領取')
    // Recognising the code from the camera picture can take longer than the usual limit.
    await expect(dialog(page)).toContainText('確認取貨？', { timeout: 15_000 })
    await act(page, 'deliverParcel', { household: '1203' })
    await expect(page.getByText('管理室有 1 件您的包裹。').last()).toBeAttached()
  }
  await scanAndGetPush()
  await answer(page, '取消')
  // The new count appears after the question was declined, so the reload was put off and not
  // dropped.
  await expect(currentPage(page).getByRole('tab', { name: '未領取' })).toContainText('24')

  // The first notice has to be gone, or the second round could mistake it for its own.
  await expect(page.getByText('管理室有 1 件您的包裹。')).toHaveCount(0)
  await scanAndGetPush()
  await answer(page, '確定')
  await expect(currentPage(page)).toContainText(/已開啟櫃位.*#403/)
})

test("a push of another community closes the scanner, and marks only that community's parcels", async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/postal/18030501')
  await tapOn(page, 403, '智慧櫃領取')
  await expect(page.locator('.code-scanner')).toBeVisible()
  // Listening starts before the delivery, so a request marking the wrong community would be
  // recorded as well.
  const marked: unknown[] = []
  page.on('request', (request) => request.url().endsWith('/MarkPostalAsRead') && marked.push(request.postDataJSON()))
  await act(page, 'deliverParcel', { household: '307' })
  await expect(card(page, 411)).toBeVisible()
  await expect(page.locator('.code-scanner')).toHaveCount(0)
  // Exactly one request, and it names the community of the push, not the one that was open.
  expect(marked).toEqual([{ ComId: '21090302' }])
})

test('the tab is kept on the way back from the code page over the request page', async ({ page }) => {
  await startAs(page, 'yijun', '/#/postal/21090302/2')
  // The address asks for the returns tab, but the tab chosen by hand has to win on the way back.
  await page.getByRole('tab', { name: '未領取' }).click()
  await tapOn(page, 411, '完成入櫃')
  await answer(page, '確認')
  await isOn(page, '入櫃申請與進度查詢')
  await button(page, '智慧櫃領取').click()
  for (const title of ['智慧櫃取貨', '入櫃申請與進度查詢']) {
    await isOn(page, title)
    await button(page, '返回').click()
  }
  await expect(card(page, 411)).toBeVisible()
})

test('a response without a history offers a retry, not a locker request', async ({ page }) => {
  // The status says success but the list is null. Reading that as an empty history would offer a
  // request for a parcel that already has one.
  const json = { Status: 1, Data: { ApplyStorageRecordList: null, TotalApplyStorage: 0 } }
  await page.route('**/GetApplyStorageRecord?*', (route) => route.fulfill({ json }))
  await startAs(page, 'yijun', '/#/postal/18030501')
  await tapOn(page, 405, '等待入櫃')
  await expect(button(page, '再試一次')).toBeVisible()
  await expect(button(page, '申請入櫃')).toHaveCount(0)
})
