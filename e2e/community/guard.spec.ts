import { expect, type Page } from '@playwright/test'
import {
  act,
  calls,
  currentPage,
  forgetCalls,
  loseResponse,
  refuse,
  returnToApp,
  settled,
  startAs,
  startWithPushes,
  tab,
} from '../app.ts'
import { press } from '../member/steps.ts'
import { test } from '../test.ts'
import { button } from './hubSteps.ts'

const modeSwitch = (page: Page, name: string) => currentPage(page).getByRole('switch', { name })
const guardBox = (page: Page) => currentPage(page).locator('.guard-box')
const alarms = (page: Page) => currentPage(page).locator('.private-alarm-card')

async function dismiss(page: Page, title: string) {
  await page.getByRole('dialog', { name: title }).getByRole('button').first().click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
}

test('an alarm push leads to closing the alarms and arming the home again', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await page.getByText('瓦斯濃度過高').click()
  await expect(button(page, /A 棟 8 樓之 1/)).toBeVisible()
  await expect(guardBox(page)).toContainText('異常')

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
  await expect(currentPage(page).locator('.list-row')).toHaveText([/外出模式啟動.*林怡君/, /解除防盜/])
  await settled(page)
  await button(page, '返回').click()
  await expect(modeSwitch(page, '外出模式')).toBeChecked()
  await settled(page)
  await button(page, '返回').click()
  await expect(guardBox(page)).toContainText('外出模式')
  await expect(alarms(page)).toHaveText([/廚房瓦斯偵測\s*正常/])
})

test('the page of a household closes when the office ends its binding to this phone', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=307')
  await expect(currentPage(page)).toContainText('青禾居-C 棟 3 樓之 7')
  await act(page, 'cancelBinding', { household: '307' })
  await expect(page.getByText('C 棟 3 樓之 7已由管理室取消綁定')).toBeVisible()
  await dismiss(page, '系統訊息')
  await expect(tab(page, '首頁')).toBeVisible()
  await expect(page.locator('#main-view')).not.toContainText('青禾居')
})

test('a switch shows a mode only once the unit has taken it', async ({ page }) => {
  await startAs(page, 'yijun', '/#/guard/?comId=18030501&tabletId=801')
  await modeSwitch(page, '就寢模式').click()
  await press(page, '取消')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(modeSwitch(page, '居家模式')).toBeChecked()

  await refuse(page, '**/GuardSetting')
  await modeSwitch(page, '就寢模式').click()
  await press(page, '確定')
  await dismiss(page, '家中室內機目前無回應')
  await expect(modeSwitch(page, '居家模式')).toBeChecked()
  await expect(modeSwitch(page, '就寢模式')).not.toBeChecked()

  // The unit is disarmed, but the response is lost.
  await loseResponse(page, '/GuardSetting')
  await modeSwitch(page, '居家模式').click()
  await press(page, '確定')
  await expect(page.getByRole('dialog')).toContainText('保全模式可能已經變更')
  await dismiss(page, '無法確認是否成功')
  await expect(modeSwitch(page, '居家模式')).not.toBeChecked()
})

test('what the unit does only after the message has come shows once that is closed', async ({ page }) => {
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
  await expect(guardBox(page)).toContainText('異常')
  await closeAlarms()
  await page.getByRole('dialog').getByRole('button', { name: '返回' }).click()
  await expect(guardBox(page)).toContainText('保全未設定')

  await button(page, '更改保全模式').click()
  const arm = await delay('/GuardSetting')
  await modeSwitch(page, '外出模式').click()
  await press(page, '確定')
  await expect(page.getByRole('dialog')).toContainText('保全模式可能已經變更')
  await expect(modeSwitch(page, '外出模式')).not.toBeChecked()
  await arm()
  await dismiss(page, '無法確認是否成功')
  await expect(modeSwitch(page, '外出模式')).toBeChecked()
})

test('a home that may be disarmed without a response is to be armed again', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await expect(guardBox(page)).toContainText('異常')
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
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await expect(guardBox(page)).toContainText('異常')
  await refuse(page, '**/GuardStatus/**')
  await loseResponse(page, '/Event/Close')
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  await expect(guardBox(page)).toBeHidden()
  await expect(page.getByRole('dialog')).toHaveText([/請重新設定保全/])
  await press(page, '前往設定')
  await expect(button(page, '再試一次')).toBeVisible()
})

test("a failed list never says that the home is safe, nor shows another household's alarms", async ({ page }) => {
  await refuse(page, '**/PrivateBAAlert/Event?*')
  await startAs(page, 'yijun', '/#/cloudMachine/AlarmList')
  await expect(button(page, '再試一次')).toBeVisible()
  await expect(currentPage(page).getByText('住宅安全')).toBeHidden()
  await page.unroute('**/PrivateBAAlert/Event?*')
  await button(page, '再試一次').click()
  await expect(alarms(page)).toHaveCount(10)
  await alarms(page).last().scrollIntoViewIfNeeded()
  await expect(alarms(page)).toHaveCount(13)

  await button(page, /切換戶別/).click()
  await press(page, '青禾居-C 棟 3 樓之 7')
  await expect(alarms(page)).toHaveText([/緊急求救按鈕/])
  await expect(guardBox(page)).toBeHidden()
})

test("the home page's card opens the same alarms, and goes once they are closed", async ({ page }) => {
  await startAs(page, 'shufen', '/')
  await button(page, /廚房瓦斯偵測/).click()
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
  await page.goBack()
  await expect(modeSwitch(page, '居家模式')).not.toBeChecked()
})

test("a push leaves another household's list alone, and a tap on it shows its own household", async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/cloudMachine/AlarmList?tabletId=801')
  await button(page, /切換戶別/).click()
  await press(page, '青禾居-C 棟 3 樓之 7')
  await expect(alarms(page)).toHaveText([/緊急求救按鈕/])
  await forgetCalls(page)
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await page.getByText('瓦斯濃度過高').click()
  await expect(alarms(page)).toHaveText([/廚房瓦斯偵測\s*異常/])
  expect(await calls(page, '/v3.42/PrivateBAAlert/Event')).toHaveLength(1)

  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'door' })
  await expect(alarms(page)).toHaveText([/大門磁簧/, /廚房瓦斯偵測/])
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
  await page.route('**/GuardStatus/**', (route) => route.fulfill({ json: { Status: 1, Data: { Mode: 0 } } }))
  await returnToApp(page)
  await expect(modeSwitch(page, '居家模式')).not.toBeChecked()
})
