/*
 * Plays through household alarms and the guard mode of a home, from the push to the closed alarm
 * and the home armed again. The tests change the simulated household with act() behind the app's
 * back, and hold, lose or forge responses with routes, then check what the alarm page, the guard
 * page, the home page and the dialogs say. Two rules run through them: the app must not call a
 * home safe or armed without knowing it, and must tell people when closing alarms has disarmed
 * their home. Routes and waits are set up before the step that sends the request.
 */
import { expect, type Page } from '@playwright/test'
import {
  act,
  calls,
  currentPage,
  failAfterwards,
  forgetCalls,
  goBack,
  inApp,
  loseResponse,
  refuse,
  returnToApp,
  settled,
  startAs,
  startWithPushes,
  tab,
} from '../app.ts'
import { press } from '../member/steps.ts'
import { holdRequests } from '../payments/steps.ts'
import { test } from '../test.ts'
import { button } from './hubSteps.ts'

const modeSwitch = (page: Page, name: string) => currentPage(page).getByRole('switch', { name })
const guardBox = (page: Page) => currentPage(page).locator('.guard-box')
const alarms = (page: Page) => currentPage(page).locator('.private-alarm-card')
/** On the home page. */
const card = (page: Page, hasText: string | RegExp) => page.locator('.alarm-card', { hasText })

/**
 * Taps the first button of the dialog with this title, then expects no dialog at all. It therefore
 * doesn't suit a place where a second dialog is to stay or follow.
 */
async function dismiss(page: Page, title: string) {
  await page.getByRole('dialog', { name: title }).getByRole('button').first().click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
}

test('an alarm push leads to closing the alarms and arming the home again', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await card(page, /瓦斯/).click()
  await expect(button(page, /A 棟 8 樓之 1/)).toBeVisible()
  await expect(guardBox(page)).toContainText('異常')

  // Closing fails twice in different ways, first at the unit and then at the host, and each
  // failure has its own message. The alarm has to stay open after both, or the button for the next
  // try would be gone.
  await act(page, 'setIndoorUnit', { household: '801', connection: 'deaf' })
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  await dismiss(page, '無法關閉警報')
  await act(page, 'setIndoorUnit', { household: '801', connection: 'online' })
  await refuse(page, '**/Event/Close')
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  await dismiss(page, '遠端關閉失敗')
  await page.unroute('**/Event/Close')
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  await press(page, '前往設定')

  await modeSwitch(page, '外出模式').click()
  await expect(page.getByText('要啟用「外出模式」嗎？')).toBeVisible()
  await press(page, '確定')
  await expect(currentPage(page).locator('.active')).toHaveText('外出模式')
  await button(page, '查看此戶設定紀錄').click()
  // A list of patterns checks the number and order of the rows as well: the arming comes above the
  // disarming that closing the alarms has caused.
  await expect(currentPage(page).locator('.list-row')).toHaveText([/外出模式啟動.*林怡君/, /解除防盜/])
  await settled(page)
  await button(page, '返回').click()
  await expect(modeSwitch(page, '外出模式')).toBeChecked()
  await settled(page)
  await button(page, '返回').click()
  await expect(guardBox(page)).toContainText('外出模式')
  await expect(alarms(page)).toHaveText([/廚房瓦斯偵測\s*正常/])
})

test('an alarm that the host lists later than its push is told of at once, and until it is closed', async ({
  page,
}) => {
  // With these answers, the list, the badge and the summary all deny that there is an open alarm.
  // Whatever the page shows of one must come from the push.
  const unlisted = [
    ['**/PrivateBAAlert/Event?*', { EventList: [], LastId: null }],
    ['**/PrivateBAAlert/Event', { EventList: [], LastId: null }],
    ['**/Event/Badge*', { LevelBadge: [{ Level: 4, Count: 0 }] }],
    ['**/HotUnfinished', { PrivateBAAlert: null, PublicBAAlert: null }],
  ] as const
  for (const [path, Data] of unlisted) await page.route(path, (route) => route.fulfill({ json: { Status: 1, Data } }))
  await startWithPushes(page, 'yijun', '/')
  // This household has no guard mode, so only the list can tell.
  await act(page, 'raiseHouseholdAlarm', { household: '307', sensor: 'button' })
  await card(page, '浴室的求救按鈕被按下').click()
  await expect(alarms(page)).toHaveText([/浴室的求救按鈕被按下\s*異常/])
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await page.getByRole('alert').getByText('瓦斯濃度過高').click()
  await expect(guardBox(page)).toContainText('異常')
  await expect(button(page, '關閉所有警報')).toBeVisible()
  // By now the empty answers have had time to arrive. They must not wipe out the alarm that the
  // push has told of.
  await settled(page)
  await expect(guardBox(page)).toContainText('異常')
  await expect(alarms(page)).toHaveText([/瓦斯濃度過高\s*異常/])

  for (const [path] of unlisted) await page.unroute(path)
  // The row changes from the push's words to the name of the sensor once the real list is read. No
  // step here asks for that, so the app has to read again by itself, hence the longer timeout.
  await expect(alarms(page)).toHaveText([/廚房瓦斯偵測/], { timeout: 20_000 })
  await act(page, 'resolveHouseholdAlarms', { household: '801' })
  await returnToApp(page)
  await expect(guardBox(page)).toContainText('居家模式')
})

test('the page of a household closes when the office ends its binding to this phone', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=307')
  await expect(currentPage(page)).toContainText('青禾居-C 棟 3 樓之 7')
  await act(page, 'cancelBinding', { household: '307' })
  await expect(page.getByText('C 棟 3 樓之 7已由管理室取消綁定')).toBeVisible()
  await dismiss(page, '系統訊息')
  await expect(tab(page, '首頁')).toBeVisible()
  // Neither the page nor anything else in the main view may still name the community of the
  // household that has gone.
  await expect(page.locator('#main-view')).not.toContainText('青禾居')
})

test('the home page stays when the office ends the binding of a household', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine')
  // Steps back to the home page first, so that the binding ends while no page of that household is
  // open. Unlike in the test above, the app then has nothing to leave.
  await goBack(page)
  await settled(page)
  await act(page, 'cancelBinding', { household: '307' })
  await dismiss(page, '系統訊息')
  await expect(currentPage(page)).toContainText('晴川苑')
})

test('a switch shows a mode only once the unit has taken it', async ({ page }) => {
  await startAs(page, 'yijun', '/#/guard/?comId=18030501&tabletId=801')
  await modeSwitch(page, '就寢模式').click()
  await press(page, '取消')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  // The switch was tapped, but the question was declined, so the old mode has to be shown still.
  // The refused request below must end the same way.
  await expect(modeSwitch(page, '居家模式')).toBeChecked()

  await refuse(page, '**/GuardSetting')
  await modeSwitch(page, '就寢模式').click()
  await press(page, '確定')
  await dismiss(page, '家中室內機目前無回應')
  await expect(modeSwitch(page, '居家模式')).toBeChecked()
  await expect(modeSwitch(page, '就寢模式')).not.toBeChecked()

  // The unit is disarmed, but the response is lost; then it is armed, and the host fails.
  for (const [fail, isArmed] of [
    [loseResponse, false],
    [failAfterwards, true],
  ] as const) {
    // Both rounds tap the same switch, so their order matters: the first finds it on and turns it
    // off, the second finds it off and turns it on. The app can't tell success from failure in
    // either, and has to show what the unit really did once the message is closed.
    await fail(page, '/GuardSetting')
    await modeSwitch(page, '居家模式').click()
    await press(page, '確定')
    await expect(page.getByRole('dialog')).toContainText('保全模式可能已經變更')
    await dismiss(page, '無法確認是否成功')
    await expect(modeSwitch(page, '居家模式')).toBeChecked({ checked: isArmed })
  }
})

test('what the unit does only after the message has come shows once that is closed', async ({ page }) => {
  // Aborts the next request to the path and returns a function that sends the very same request
  // later, from outside the page, where the page's routes don't apply. With "times: 1", a further
  // request of the app would go through. It has to be called before the tap that sends the
  // request.
  async function delay(path: string) {
    const sent = page.waitForRequest(`**${path}`)
    await page.route(`**${path}`, (route) => route.abort(), { times: 1 })
    return async () => expect(await page.request.fetch(await sent)).toBeOK()
  }
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  const closeAlarms = await delay('/Event/Close')
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  await expect(page.getByRole('dialog')).toContainText('請重新設定保全')
  // The host hasn't got the request yet, so the alarm is still open behind the message. After
  // closeAlarms(), closing the message has to lead to a fresh reading, which finds the home
  // disarmed.
  await expect(guardBox(page)).toContainText('異常')
  await closeAlarms()
  await press(page, '稍後')
  await expect(guardBox(page)).toContainText('保全未設定')

  await button(page, '更改保全模式').click()
  const arm = await delay('/GuardSetting')
  await modeSwitch(page, '外出模式').click()
  await press(page, '確定')
  await expect(page.getByRole('dialog')).toContainText('保全模式可能已經變更')
  // The same order as above, for arming: the message comes while the unit is unchanged, then the
  // request takes effect, and the switch follows once the message is closed.
  await expect(modeSwitch(page, '外出模式')).not.toBeChecked()
  await arm()
  await dismiss(page, '無法確認是否成功')
  await expect(modeSwitch(page, '外出模式')).toBeChecked()
})

test('a home that may be disarmed without a response is to be armed again', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await expect(guardBox(page)).toContainText('異常')
  // Set only after the page shows the alarm. The app gets no answer to its request, yet has to ask
  // for the home to be armed again, since it may well be disarmed.
  await loseResponse(page, '/Event/Close')
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  await expect(page.getByRole('dialog')).toContainText('請重新設定保全')
  await expect(guardBox(page)).toContainText('保全未設定')
  await press(page, '前往設定')
  await expect(modeSwitch(page, '居家模式')).not.toBeChecked()
})

test('the question whether the home is disarmed stays on top if the mode cannot be read', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await expect(guardBox(page)).toContainText('居家模式')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await expect(guardBox(page)).toContainText('異常')
  // The mode was read before and can't be read from here on, so the failure meets a page that
  // already knows a mode and an open alarm.
  await refuse(page, '**/GuardStatus/**')
  await loseResponse(page, '/Event/Close')
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  await expect(guardBox(page)).toContainText('家中室內機目前無回應')
  // The pattern stands in a list, so this also demands that there is exactly one dialog. A second
  // one about the unit that doesn't answer would fail it.
  await expect(page.getByRole('dialog')).toHaveText([/請重新設定保全/])
  await press(page, '前往設定')
  await expect(button(page, '再試一次')).toBeVisible()
})

test('a home is not called safe before its indoor unit has answered', async ({ page }) => {
  // Does nothing until a request for the mode arrives, then becomes the function that lets that
  // request go on. A later request would replace it, so a call frees the latest one.
  let answer = () => {}
  await page.route('**/GuardStatus/**', async (route) => {
    await new Promise<void>((resolve) => (answer = resolve))
    await route.continue()
  })
  await startAs(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await expect(currentPage(page).getByText('無告警紀錄')).toBeVisible()
  // The list has come and is empty, but that alone is not enough: the mode is still being held
  // back.
  await expect(currentPage(page).getByText('住宅安全')).toHaveCount(0)
  answer()
  await expect(currentPage(page).getByText('住宅安全')).toBeVisible()
})

test("a failed list never says that the home is safe, nor shows another household's alarms", async ({ page }) => {
  await refuse(page, '**/PrivateBAAlert/Event?*')
  await startAs(page, 'yijun', '/#/cloudMachine/AlarmList')
  await expect(button(page, '再試一次')).toBeVisible()
  await expect(currentPage(page).getByText('住宅安全')).toBeHidden()
  await page.unroute('**/PrivateBAAlert/Event?*')
  await button(page, '再試一次').click()
  await expect(alarms(page)).toHaveCount(10)
  // Scrolling to the last of the ten rows loads the rest, 13 in all. The longer list also makes
  // sure that the switch of household below has something to replace.
  await alarms(page).last().scrollIntoViewIfNeeded()
  await expect(alarms(page)).toHaveCount(13)

  await button(page, /切換戶別/).click()
  await press(page, '青禾居-C 棟 3 樓之 7')
  await expect(alarms(page)).toHaveText([/緊急求救按鈕/])
  // This household has no guard mode and no open alarm, so the box has nothing to tell.
  await expect(guardBox(page)).toBeHidden()
})

test("the home page's card opens the same alarms, and goes once they are closed", async ({ page }) => {
  await startAs(page, 'shufen', '/')
  await card(page, /大門磁簧/).click()
  await expect(alarms(page)).toHaveText([/廚房瓦斯偵測\s*異常/, /大門磁簧\s*異常/])
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  await press(page, '稍後')
  await expect(guardBox(page)).toContainText('保全未設定')
  await button(page, '返回').click()
  await expect(currentPage(page).getByRole('heading', { name: '住宅告警紀錄' })).toBeHidden()
  await expect(button(page, /廚房瓦斯偵測/)).toBeHidden()
})

test('the guard page no longer shows a mode that closing the alarms has ended', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/guard/?comId=18030501&tabletId=801')
  await expect(modeSwitch(page, '居家模式')).toBeChecked()
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await page.getByText('瓦斯濃度過高').click()
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  await press(page, '稍後')
  await expect(guardBox(page)).toContainText('保全未設定')
  // The guard page was below all this time and had 居家模式 switched on. It must not come back with
  // what it knew before.
  await page.goBack()
  await expect(modeSwitch(page, '居家模式')).not.toBeChecked()
})

test("a push leaves another household's list alone, and a tap on it shows its own household", async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await button(page, /切換戶別/).click()
  await press(page, '青禾居-C 棟 3 樓之 7')
  await expect(alarms(page)).toHaveText([/緊急求救按鈕/])
  // Empties the record of requests, so that the count below covers just the push and the tap.
  // Together they may read the list once: a second request would mean that the push also made the
  // list of the other household load.
  await forgetCalls(page)
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await page.getByText('瓦斯濃度過高').click()
  await expect(alarms(page)).toHaveText([/廚房瓦斯偵測\s*異常/])
  expect(await calls(page, '/v3.42/PrivateBAAlert/Event')).toHaveLength(1)

  // This time the push is about the household on the screen, so its alarm joins the list without a
  // tap.
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'door' })
  await expect(alarms(page)).toHaveText([/廚房瓦斯偵測/, /大門磁簧/])
})

test('the worst open alarm of a home comes first, and the question whether to close them names each', async ({
  page,
}) => {
  // Raised in the order gas, door, window, but expected as gas, window, door. That is neither the
  // order of raising nor its reverse, so sorting by time alone would fail in both directions.
  for (const sensor of ['gas', 'door', 'window']) await act(page, 'raiseHouseholdAlarm', { household: '801', sensor })
  await startAs(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await expect(alarms(page)).toHaveText([/廚房瓦斯偵測/, /陽台落地窗/, /大門磁簧/])
  await button(page, '關閉所有警報').click()
  await expect(page.getByRole('dialog')).toContainText(/廚房瓦斯偵測：瓦斯.*\n陽台落地窗：落地窗.*\n大門磁簧：大門/)
})

test('alarms and guard mode are read again on a return to the app', async ({ page }) => {
  await page.route('**/sandbox/pushes*', (route) => route.abort()) // in the background, a push doesn't reach the app
  await startAs(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await expect(currentPage(page).getByText('住宅安全')).toBeVisible()
  await settled(page)
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await returnToApp(page)
  await expect(guardBox(page)).toContainText('異常')

  await act(page, 'resolveHouseholdAlarms', { household: '801' })
  await returnToApp(page)
  await button(page, '更改保全模式').click()
  await expect(modeSwitch(page, '居家模式')).toBeChecked()
  await settled(page)
  // Changes the mode by a forged answer. Nothing tells the app of it, so the switch can go off
  // only because the return makes it read again.
  await page.route('**/GuardStatus/**', (route) => route.fulfill({ json: { Status: 1, Data: { Mode: 0 } } }))
  await returnToApp(page)
  await expect(modeSwitch(page, '居家模式')).not.toBeChecked()
})

test('alarms and guard mode are read again while somebody watches them', async ({ page }) => {
  // Puts the page's timers under the test's control before the app starts. The 15 seconds below
  // then pass at once, and whatever the app has planned for that span runs.
  await page.clock.install()
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await startAs(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await expect(guardBox(page)).toContainText('異常')
  await act(page, 'resolveHouseholdAlarms', { household: '801' })
  await page.clock.fastForward(15_000)
  await expect(guardBox(page)).toContainText('居家模式')
  // The alarm is still listed, but as a normal one: the repeated reading covers the list as well
  // as the box.
  await expect(alarms(page)).toHaveText([/廚房瓦斯偵測\s*正常/])

  await button(page, '更改保全模式').click()
  await expect(modeSwitch(page, '居家模式')).toBeChecked()
  await settled(page)
  await act(page, 'setGuardMode', { household: '801', mode: '2' })
  await page.clock.fastForward(15_000)
  await expect(modeSwitch(page, '外出模式')).toBeChecked()
})

test('the guard mode stays in its place, as the last known one, while the indoor unit does not answer', async ({
  page,
}) => {
  await page.clock.install()
  await startAs(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await expect(guardBox(page)).toContainText(/目前保全模式\s*居家模式/)
  // Compared with the box after the unit has gone silent. Its position and size must be equal, so
  // that nothing on the page jumps when the text changes.
  const place = await guardBox(page).boundingBox()
  await act(page, 'setIndoorUnit', { household: '801', connection: 'offline' })
  await page.clock.fastForward(15_000)
  await expect(currentPage(page).getByText('住宅安全')).toHaveCount(0)
  await expect(guardBox(page)).toContainText(/家中室內機目前無回應\s*先前：居家模式/)
  expect(await guardBox(page).boundingBox()).toEqual(place)
  // The text expected after the return is already on the page, so that check would pass even
  // without a new reading. Waiting for this response makes it count.
  const isReadAgain = page.waitForResponse('**/GuardStatus/**')
  await returnToApp(page)
  await isReadAgain
  await expect(guardBox(page)).toContainText(/家中室內機目前無回應\s*先前：居家模式/)
  // A unit that stays silent is told of in the box, and not by a dialog for each further reading.
  await expect(page.getByRole('dialog')).toHaveCount(0)

  await act(page, 'setIndoorUnit', { household: '801', connection: 'online' })
  await page.clock.fastForward(15_000)
  await expect(guardBox(page)).toContainText(/目前保全模式\s*居家模式/)
})

test('whoever reads about old alarms keeps their place when another one is raised', async ({ page }) => {
  // These 13 alarms come on top of 13 that the household has already. The list loads them in
  // batches of ten, which gives the counts 10, 20 and 26 below.
  for (let alarm = 0; alarm < 13; alarm++) await act(page, 'raiseHouseholdAlarm', { household: '1203', sensor: 'door' })
  await act(page, 'resolveHouseholdAlarms', { household: '1203' })
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=1203')
  for (const count of [10, 20, 26]) {
    await expect(alarms(page)).toHaveCount(count)
    await alarms(page).last().scrollIntoViewIfNeeded()
  }
  // The new alarm goes on top and moves the other rows down by one: the row at index 17 here is at
  // 18 afterwards, and must still be in view.
  await alarms(page).nth(17).scrollIntoViewIfNeeded()
  const isReadAgain = page.waitForRequest(/MaxId=/)
  // The older batches can't be read again from now on. The list has to grow to 27 while keeping
  // the rows it has, instead of falling back to the first ten until the rest arrives.
  await page.route(/MaxId=/, () => {}) // never answers
  await act(page, 'raiseHouseholdAlarm', { household: '1203', sensor: 'gas' })
  await isReadAgain
  await expect(alarms(page)).toHaveCount(27)
  await expect(alarms(page).nth(18)).toBeInViewport()
})

test('an empty battery, which the home page does not warn of, joins the list at once', async ({ page }) => {
  await page.route('**/HotUnfinished', (route) => route.fulfill({ json: { Status: 1, Data: null } }))
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await expect(currentPage(page).getByText('住宅安全')).toBeVisible()
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'battery' })
  await expect(alarms(page)).toHaveText([/臥室窗磁簧/])
  // The battery has its row in the list, but doesn't turn the state of the home into 異常.
  await expect(guardBox(page)).toContainText('居家模式')
})

test('an alarm that somebody else closes is over on its page, too', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await expect(guardBox(page)).toContainText('異常')
  await expect(alarms(page)).toHaveText([/廚房瓦斯偵測\s*異常/])
  await page.waitForTimeout(1000) // for the last request about the push
  await act(page, 'resolveHouseholdAlarms', { household: '801' })
  // Reads the open alarms directly instead of waiting for the next regular reading. The
  // household's page has to follow this shared reading.
  await inApp(page, async () => (await import('@/backend/live/openAlarms')).useOpenAlarms().read()) // as every minute
  await expect(alarms(page)).toHaveText([/廚房瓦斯偵測\s*正常/])
  await expect(guardBox(page)).not.toContainText('異常')
})

test('an open alarm shows although ten closed ones are newer', async ({ page }) => {
  const Event = {
    CommunityId: '18030501',
    TabletId: 1203,
    TagName: '水箱',
    TagLevel: 3,
    CreatedTime: '2026/01/02 03:04',
  }
  // Only the summary knows this alarm, while the list answers with its ten newest. The page has to
  // put the two together: 10 + 1 = 11 rows, with the open one first.
  await page.route('**/HotUnfinished', (route) =>
    route.fulfill({ json: { Status: 1, Data: { PrivateBAAlert: { Event } } } }),
  )
  await startAs(page, 'yijun', '/#/cloudMachine/AlarmList')
  await expect(guardBox(page)).toContainText('異常')
  await expect(button(page, '關閉所有警報')).toBeVisible()
  await expect(alarms(page)).toHaveCount(11)
  await expect(alarms(page).first()).toHaveText(/水箱\s*異常/)

  // Now the list has it, below newer ones that are closed.
  await page.route('**/PrivateBAAlert/Event?*', async (route) => {
    const response = await route.fetch()
    const json = (await response.json()) as { Data: { EventList: object[] } }
    // Turns the fifth entry of the real answer into the same alarm. Now it is in both sources and
    // must be counted once, so there are 10 rows, and it still has to be moved up to the first
    // place.
    Object.assign(json.Data.EventList[4] ?? {}, Event, { IsNormal: false })
    await route.fulfill({ response, json })
  })
  await returnToApp(page)
  await expect(alarms(page)).toHaveCount(10)
  await expect(alarms(page).first()).toHaveText(/水箱\s*異常/)
})

test('nobody is called safe while the list has more, and the open alarms can’t be read', async ({ page }) => {
  // The first ten rows hold no open alarm, but there are more to load, and the summary that could
  // tell of those fails. The box has to admit that it doesn't know.
  await page.route('**/HotUnfinished', (route) => route.abort())
  await startAs(page, 'yijun', '/#/cloudMachine/AlarmList')
  await expect(alarms(page)).toHaveCount(10)
  await expect(guardBox(page)).toContainText('無法確認', { timeout: 20_000 })
})

test('nobody is called safe while the indoor unit doesn’t answer', async ({ page }) => {
  await startAs(page, 'jiahao', '/#/cloudMachine/AlarmList')
  await dismiss(page, '家中室內機目前無回應')
  // With an exact match, the text has to stand by itself, without any words about safety in the
  // same element.
  await expect(page.getByText('無告警紀錄', { exact: true })).toBeVisible()
})

test('an alarm shows although the services and the indoor unit cannot be reached', async ({ page }) => {
  await refuse(page, '**/Service/OpenStatus?*')
  // The unit goes offline before the app starts, so there is no earlier mode to fall back on. The
  // alarm from the push has to show regardless.
  await act(page, 'setIndoorUnit', { household: '801', connection: 'offline' })
  await startWithPushes(page, 'yijun', '/')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await card(page, /瓦斯/).click()
  await dismiss(page, '家中室內機目前無回應')
  await expect(guardBox(page)).toContainText('異常')
  await expect(alarms(page)).toHaveText([/廚房瓦斯偵測\s*異常/])
})

test('an alarm that is closed leaves no mark on the page below it', async ({ page }) => {
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await startAs(page, 'yijun', '/#/communityMain')
  // Looked up in the tab bar and merely expected to be in the page, whether or not it can be seen.
  const mark = tab(page, '首頁').getByText('需要留意')
  await expect(mark).toBeAttached()
  await page.getByRole('alert').getByText('廚房瓦斯偵測').click()
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  await press(page, '稍後')
  await expect(guardBox(page)).toContainText('保全未設定')
  await page.goBack()
  await expect(mark).toHaveCount(0)
})

test('what must be read after closing alarms does not cover the next one', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/billList/')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await page.getByRole('alert').getByText('瓦斯濃度過高').click()
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  const outcome = page.getByRole('dialog', { name: '已關閉警報' })
  await expect(outcome).toBeVisible()
  // The outcome of the first closing is still open when another household raises an alarm. It has
  // to step aside for that household's page and return with its own page, since nobody has
  // answered it yet.
  await act(page, 'raiseHouseholdAlarm', { household: '307', sensor: 'button' })
  await page.getByRole('alert').getByText('浴室的求救按鈕被按下').click()
  await expect(currentPage(page)).toContainText('C 棟 3 樓之 7')
  await expect(outcome).toBeHidden()
  await page.goBack()
  await expect(outcome).toBeVisible()
})

test('an alarm that comes in after the question is named, and closed at the second word', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'door' })
  await button(page, '關閉所有警報').click()
  // Raised between the question and the answer, so the person has agreed to close the door alarm
  // without knowing of the gas.
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await press(page, '關閉警報')
  const news = page.getByRole('dialog', { name: '又有新的告警' })
  await expect(news).toContainText(/廚房瓦斯偵測：瓦斯濃度過高\s*警報還沒有關閉/)
  // The first word must not have sent anything. The gas alarm has to be named before it may be
  // closed.
  expect(await calls(page, '/v3.42/PrivateBAAlert/Event/Close')).toHaveLength(0)

  // However many more come in, that was the last question.
  await page.route('**/Event/Close', async (route) => {
    await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'button' })
    await route.continue()
  })
  await press(page, '關閉警報')
  await expect(news).toContainText(/緊急求救按鈕：浴室的求救按鈕被按下\s*發生時正在關閉警報，也一併關閉了/)
  await press(page, '確定')
  await press(page, '稍後')
  await expect(alarms(page)).toHaveText([/緊急求救按鈕\s*正常/, /廚房瓦斯偵測\s*正常/, /大門磁簧\s*正常/])
})

test('an alarm that is closed before the list has it is not called a new one', async ({ page }) => {
  const list = '**/PrivateBAAlert/Event?*'
  const answer = page.waitForResponse(list)
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=1203')
  // Keeps the list as it was before the alarm and replays it from here on. With the summary empty
  // too, the alarm is known from its push alone: 10 rows of the list and 1 more make 11.
  const json = (await (await answer).json()) as object
  await page.route(list, (route) => route.fulfill({ json }))
  await page.route('**/HotUnfinished', (route) => route.fulfill({ json: { Status: 1, Data: null } }))
  await act(page, 'raiseHouseholdAlarm', { household: '1203', sensor: 'gas' })
  await expect(alarms(page)).toHaveCount(11)
  await button(page, '關閉所有警報').click()
  // The real list is back just before the closing, and has the alarm for the first time. As the
  // page has shown it already, the app must not ask about it again as a new one, but go straight
  // to the outcome.
  await page.unroute(list)
  await press(page, '關閉警報')
  await expect(page.getByRole('dialog')).toContainText('目前保全模式已解除')
})

test('a howling alarm can be closed although the list of alarms cannot be read, or takes too long', async ({
  page,
}) => {
  await refuse(page, '**/PrivateBAAlert/Event?*')
  await startWithPushes(page, 'yijun', '/')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await card(page, /瓦斯/).first().click() // its push can't be matched
  await expect(button(page, '再試一次')).toBeVisible()
  await expect(guardBox(page)).toContainText('異常')
  await page.unroute('**/PrivateBAAlert/Event?*')
  await button(page, '再試一次').click()
  await expect(alarms(page)).toHaveCount(1)

  await button(page, '關閉所有警報').click()
  // Before it closes anything, the app looks for new alarms, and that reading now hangs. It has to
  // give up waiting at some point, or the alarm would go on howling.
  await page.route('**/PrivateBAAlert/Event?*', () => {}) // never answers
  await press(page, '關閉警報')
  await expect(page.getByRole('dialog', { name: '已關閉警報' })).toBeVisible()
})

test("an alarm in the household's list is not added once more while the summary of all alarms lacks it", async ({
  page,
}) => {
  await page.route('**/HotUnfinished*', (route) => route.fulfill({ json: { Status: 1, Data: null } }))
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await expect(guardBox(page)).toContainText('異常')
  await returnToApp(page)
  await settled(page)
  // A second copy would come only with a later reading, so checking the count straight away could
  // miss it.
  await page.waitForTimeout(1000) // the list is read again
  await expect(alarms(page)).toHaveCount(1)
})

test('an alarm can be closed although the same question waits below it', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'door' })
  await button(page, '關閉所有警報').click()
  await expect(page.getByRole('dialog')).toContainText('是否關閉所有警報')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await page.getByRole('alert').getByText('瓦斯濃度過高').click()
  // Waits until the notice is gone before the question is asked a second time. The first question
  // still waits on the page below, and must not keep this one from opening or being answered.
  await expect(page.getByRole('alert')).toHaveCount(0)
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  await expect(page.getByRole('dialog', { name: '已關閉警報' })).toBeVisible()
})

test("the notices of other alarms don't cover the button that closes these", async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/billList/')
  await act(page, 'raiseHouseholdAlarm', { household: '1203', sensor: 'gas' })
  await act(page, 'raiseHouseholdAlarm', { household: '1203', sensor: 'door' })
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'button' })
  await page.getByRole('alert').getByText('浴室的求救按鈕被按下').click()
  // Four notices were raised. Opening the alarm of one household leaves two, which have to lie
  // clear of the button.
  await expect(page.getByRole('alert')).toHaveCount(2)
  // A click waits until the button itself would receive it. If a notice kept covering the button,
  // this would fail after five seconds.
  await button(page, '關閉所有警報').click({ timeout: 5000 })
  await expect(page.getByRole('dialog')).toContainText('是否關閉所有警報')
})

test("an alarm's notice stays while its page loads behind another one", async ({ page }) => {
  const events = '**/PrivateBAAlert/Event?*'
  await refuse(page, events)
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await expect(button(page, '再試一次')).toBeVisible()
  // Covers the alarm page, whose first reading has failed, with the guard page. The push then
  // makes the covered page load, which must not count as somebody having seen the alarm.
  await button(page, '更改保全模式').click()
  await settled(page)
  await page.unroute(events)
  const isLoaded = page.waitForResponse(events)
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await isLoaded
  // Gives a notice that is wrongly taken away the time to go, as the check below would otherwise
  // pass too early.
  await page.waitForTimeout(500)
  await expect(page.getByRole('alert')).toContainText('瓦斯濃度過高')
})

test('a question that was left open disarms no home that the family has armed again', async ({ page }) => {
  await page.route('**/sandbox/pushes*', (route) => route.abort()) // in the background, a push doesn't reach the app
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'door' })
  await startAs(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await button(page, '關閉所有警報').click()
  // The alarm is closed and the home armed while the question is still open, and no push tells the
  // app. Closing now would disarm the home for nothing, so the app has to look again before it
  // sends anything.
  await act(page, 'resolveHouseholdAlarms', { household: '801' })
  await act(page, 'setGuardMode', { household: '801', mode: '2' })
  await press(page, '關閉警報')
  await expect(page.getByText('警報已經關閉了')).toBeVisible()
  await expect(guardBox(page)).toContainText('外出模式')
  expect(await calls(page, '/v3.42/PrivateBAAlert/Event/Close')).toHaveLength(0)
})

test("another household's alarm doesn't make the app read this one's whole history", async ({ page }) => {
  await startAs(page, 'yijun', '/')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await startAs(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=1203')
  await expect(guardBox(page)).toContainText('保全未設定')
  // One batch has to do. An open alarm elsewhere is no reason to load batch after batch in search
  // of it here.
  await expect(alarms(page)).toHaveCount(10)
})

test('whoever leaves while the alarms are being closed hears that the home is disarmed, also after a restart', async ({
  page,
}) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'door' })
  await button(page, '關閉所有警報').click()
  let answer = () => {}
  const isAnswered = new Promise<void>((resolve) => (answer = resolve))
  await page.route('**/Event/Close', async (route) => {
    // The host handles the request at once, and just its response is held back until answer() is
    // called. The home is therefore disarmed already while the app still waits and the person
    // moves on to another household.
    const response = await route.fetch()
    await isAnswered
    await route.fulfill({ response })
  })
  await press(page, '關閉警報')
  await act(page, 'raiseHouseholdAlarm', { household: '1203', sensor: 'gas' })
  await page.getByText('瓦斯濃度過高').click()
  await expect(currentPage(page)).toContainText('B 棟 12 樓之 3')
  answer()
  const outcome = page.getByRole('dialog', { name: '已關閉警報' })
  await page.goBack()
  await expect(outcome).toContainText(/A 棟 8 樓之 1\s*目前保全模式已解除/)

  // Covers the outcome before anybody has answered it, so that it is still due when the app
  // restarts.
  await act(page, 'raiseHouseholdAlarm', { household: '307', sensor: 'button' })
  await page.getByRole('alert').getByText('浴室的求救按鈕被按下').click()
  await expect(currentPage(page)).toContainText('C 棟 3 樓之 7')
  await expect(outcome).toBeHidden()

  // After a restart, it doesn't cover another home's alarm, and tells only what still holds.
  await page.reload()
  // Opening and leaving the choice of household proves that no dialog lies over this page after
  // the reload.
  await button(page, /切換戶別/).click()
  await press(page, '取消')
  await inApp(page, async () => (await import('@/shell/router/views')).goHome())
  await expect(page.getByRole('dialog', { name: '已關閉警報' })).toContainText('A 棟 8 樓之 1')
  await press(page, '前往設定')
  await expect(currentPage(page)).toContainText('A 棟 8 樓之 1')
  await expect(modeSwitch(page, '居家模式')).not.toBeChecked()

  // Looking doesn't arm it.
  await goBack(page)
  await expect(outcome).toContainText('A 棟 8 樓之 1')
  await press(page, '前往設定')
  await modeSwitch(page, '居家模式').click()
  await press(page, '確定')
  await expect(modeSwitch(page, '居家模式')).toBeChecked()
  // The app has armed the home just before, which settles the matter. That the home is disarmed
  // again now has nothing to do with closing alarms, and must not bring the message back.
  await act(page, 'setGuardMode', { household: '801', mode: '0' }) // the family has come home
  await goBack(page)
  expect(await page.evaluate(() => localStorage.getItem('disarmedHomes'))).toBeNull()
  // The message is absent already, so the check needs a pause in which it could wrongly appear.
  await page.waitForTimeout(500)
  await expect(outcome).toHaveCount(0)
})

test('a step back that is meant for the wait leaves the message that comes at that moment', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'door' })
  await button(page, '關閉所有警報').click()
  const closing = await holdRequests(page, '**/Event/Close')
  await press(page, '關閉警報')
  // The step back must happen while the request is under way, so this waits until it is being
  // held.
  await expect.poll(closing.count).toBe(1)
  await page.goBack()
  // Goes back within the page at the moment the dialog is added, which is sooner than the test
  // could react from outside. The observer disconnects first, so that this happens once.
  await page.evaluate(() => {
    const observer = new MutationObserver(() => {
      if (!document.querySelector('.device-dialog[open]')) return
      observer.disconnect()
      history.back()
    })
    observer.observe(document.body, { childList: true })
  })
  closing.release()
  const message = page.getByRole('dialog', { name: '已關閉警報' })
  await expect(message).toBeVisible()
  await page.waitForTimeout(500)
  await expect(message).toBeVisible()
  // A later step back, with the message in plain view, is meant for the message and closes it.
  await page.goBack()
  await expect(message).toHaveCount(0)
})

test('a unit that disarms the home only after a restart is noticed', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'door' })
  await button(page, '關閉所有警報').click()
  // The request never gets an answer and never reaches the host. The reload below cuts it off, so
  // the app restarts without knowing whether the home is disarmed.
  await page.route('**/Event/Close', () => {}) // under way
  const isSent = page.waitForRequest('**/Event/Close')
  await press(page, '關閉警報')
  await isSent
  await page.reload()
  await expect(guardBox(page)).toContainText('異常')
  // Stands in for the unit, which carries out the closing after the restart. The app has to
  // connect this with the request it sent before, and bring the message on the next return.
  await act(page, 'setGuardMode', { household: '801', mode: '0' })
  await act(page, 'resolveHouseholdAlarms', { household: '801' })
  await returnToApp(page)
  await expect(page.getByRole('dialog', { name: '已關閉警報' })).toContainText('A 棟 8 樓之 1')
})

test('of two homes that were disarmed before a restart, both are named', async ({ page }) => {
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'door' })
  await act(page, 'raiseHouseholdAlarm', { household: '1203', sensor: 'gas' })
  await startAs(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  // Leaves the first closing hanging and lets the second one through, as the route answers for a
  // single request. One home is thus in doubt, while the other is known to be disarmed.
  await page.route('**/Event/Close', () => {}, { times: 1 }) // under way
  const isSent = page.waitForRequest('**/Event/Close')
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  await isSent

  await startAs(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=1203')
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  await expect(page.getByRole('dialog', { name: '已關閉警報' })).toContainText('B 棟 12 樓之 3')
  // The first home is disarmed late, as if its request had arrived after all. After the reload,
  // both messages are due.
  await act(page, 'resolveHouseholdAlarms', { household: '801' })
  await act(page, 'setGuardMode', { household: '801', mode: '0' })
  await page.reload()
  const message = page.getByRole('dialog', { name: '已關閉警報' })
  // The household on the reopened page is the other one, yet this home is named first. The second
  // message must wait until the person has come back from arming the first.
  await expect(message).toHaveText(/A 棟 8 樓之 1/)
  await press(page, '前往設定')
  await expect(modeSwitch(page, '居家模式')).toBeVisible()
  await expect(message).toHaveCount(0)
  await page.goBack()
  await expect(message).toHaveText(/B 棟 12 樓之 3/)
})

test('of two closings of a home, one message tells, and none once it is armed again', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  const message = page.getByRole('dialog', { name: '已關閉警報' })
  async function closeAlarms() {
    // Makes sure that the message of an earlier closing is gone. Otherwise the check at the end
    // could find that one and pass before the new closing is done.
    await expect(message).toHaveCount(0)
    await button(page, '關閉所有警報').click()
    await press(page, '關閉警報')
    await expect(message).toBeVisible()
  }
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'door' })
  await closeAlarms()
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await page.getByRole('alert').getByText('瓦斯濃度過高').click()
  await closeAlarms()
  await act(page, 'raiseHouseholdAlarm', { household: '307', sensor: 'button' })
  await page.getByRole('alert').getByText('浴室的求救按鈕被按下').click()
  await expect(message).toHaveCount(0)
  await act(page, 'setGuardMode', { household: '801', mode: '2' })
  // The step back must lead to a reading of the mode, which finds the home armed. Without this
  // wait and the pause after it, the absence of the message would prove nothing, as it was hidden
  // already.
  const isRead = page.waitForResponse('**/GuardStatus/18030501/801')
  await page.goBack()
  await isRead
  await page.waitForTimeout(500)
  await expect(message).toHaveCount(0)
})

test('after a restart, no message about the past covers a new alarm', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'door' })
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  await expect(page.getByRole('dialog', { name: '已關閉警報' })).toBeVisible()
  // The message is still open and unanswered when the new alarm comes, so after the reload both
  // want the screen. The alarm has to win, and its question must be the one dialog there is.
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await page.reload()
  await button(page, '關閉所有警報').click()
  await expect(page.getByRole('dialog')).toHaveText([/是否關閉所有警報/])
  await press(page, '不關閉')

  // With the alarm over, nothing stands before the message any more. The home is still disarmed,
  // so it has to come now.
  await act(page, 'resolveHouseholdAlarms', { household: '801' })
  await returnToApp(page)
  await expect(page.getByRole('dialog', { name: '已關閉警報' })).toContainText('請重新設定保全')
})

test('the message that the home is disarmed goes once the app returns and the family has armed it', async ({
  page,
}) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  const message = page.getByRole('dialog', { name: '已關閉警報' })
  await expect(message).toBeVisible()
  // A return by itself must not close the message, since the reading finds the home still
  // disarmed. It may go only after the mode has changed, as below.
  await returnToApp(page)
  await expect(guardBox(page)).toContainText('保全未設定')
  await expect(message).toBeVisible()
  await act(page, 'setGuardMode', { household: '801', mode: '2' })
  await returnToApp(page)
  await expect(message).toHaveCount(0)
  await expect(guardBox(page)).toContainText('外出模式')
  // The remembered home has to go as well as the message, or a restart would bring it back. It is
  // polled, as the entry may be removed slightly later.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('disarmedHomes'))).toBeNull()
})

test('a mode that changes while its question is open is shown, and not overridden', async ({ page }) => {
  await startAs(page, 'yijun', '/#/guard/?comId=18030501&tabletId=801')
  await modeSwitch(page, '就寢模式').click()
  await expect(page.getByText('要切換成「就寢模式」嗎？')).toBeVisible()
  await act(page, 'setGuardMode', { household: '801', mode: '0' })
  // The return reads the mode while the question is open. Declining must then leave the newly read
  // mode, in which both switches are off, and not restore the one from before the question.
  await returnToApp(page)
  await press(page, '取消')
  await expect(modeSwitch(page, '就寢模式')).not.toBeChecked()
  await expect(modeSwitch(page, '居家模式')).not.toBeChecked()

  await modeSwitch(page, '居家模式').click()
  // Here the app doesn't return in between, so it can't know of the change. It has to read the
  // mode between the answer and the request, and then leave the new mode alone.
  await act(page, 'setGuardMode', { household: '801', mode: '2' })
  await press(page, '確定')
  await dismiss(page, '保全模式已變更')
  await expect(modeSwitch(page, '外出模式')).toBeChecked()
  // Covers the whole test: neither the declined question nor the confirmed one may have sent a
  // setting.
  expect(await calls(page, '/Tablet/GuardSetting')).toHaveLength(0)
})

test('the badge of the alarms follows pushes and returns', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine')
  const row = button(page, /住宅告警紀錄/)
  await expect(row).toHaveText('住宅告警紀錄')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await expect(row).toHaveText(/1$/)
  await page.route('**/sandbox/pushes*', (route) => route.abort()) // in the background, a push doesn't reach the app
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'door' })
  // The second alarm has come without a push, so the badge can go from 1 to 2 only by being read
  // again.
  await returnToApp(page)
  await expect(row).toHaveText(/2$/)
  await page.getByRole('alert').getByRole('button', { name: '關閉' }).first().click()
  await row.click()
  await expect(currentPage(page)).toContainText('A 棟 8 樓之 1') // the first household has no open alarm
  await expect(guardBox(page)).toContainText('異常')
})

test("a tool's badge follows a push that comes on another page", async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/communityMain')
  const tool = button(page, /雲端室內機/)
  await button(page, '下一頁').click()
  // Waits until the page has turned before the next tap on the same button.
  await expect(button(page, '行事曆')).toBeInViewport()
  await button(page, '下一頁').click()
  await expect(tool).toBeInViewport()
  await tool.click()
  await expect(button(page, '保全設定')).toBeVisible()
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  // Closes the notice without opening the alarm, so that the alarm is still there to be counted in
  // the badge after the step back.
  await page.getByRole('alert').getByRole('button', { name: '關閉' }).click()
  await goBack(page)
  await expect(tool).toHaveText(/1/)
})

test('a home that the app cannot arm is not mistaken for another', async ({ page }) => {
  // The answer names another community than the one household 801 belongs to. The guard page must
  // not take that entry for this home's, so it sends people to the unit and offers no switch.
  await page.route('**/Community/Service/22', (route) =>
    route.fulfill({ json: { Status: 1, Data: { CommunityServices: [{ comId: '21090302', isCheck: true }] } } }),
  )
  await startAs(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await button(page, '更改保全模式').click()
  await expect(currentPage(page)).toContainText('請直接在家中室內機設定')
  await expect(page.getByRole('switch')).toHaveCount(0)
})
