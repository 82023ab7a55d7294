/*
 * Walks through the fuel price page and the station list in a real browser. The first test stays
 * in one session, from the diesel switch through the station list to a failed reload and back,
 * while the other two start from something absent: a forecast or a position. Whatever has to hold
 * while the app loads, such as the granted position or a rewritten answer, is put in place before
 * startAs.
 */
import { expect } from '@playwright/test'
import { act, button, currentPage, setFault, startAs } from '../app.ts'
import { test } from '../test.ts'

test('the switch changes the forecast, and a station offers directions', async ({ page, context }) => {
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 25.0238, longitude: 121.4683 })
  await startAs(page, 'visitor', '/#/zoduzavo/gasStationPrice')
  await expect(page.getByRole('row', { name: '95無鉛 30 29.95' })).toBeVisible()
  await expect(page.locator('.forecast')).toHaveText(/漲\s*0.3\s*元/)
  await button(page, '柴油').click()
  await expect(page.locator('.forecast')).toHaveText(/跌\s*0.2\s*元/)

  await button(page, '加油站位置查詢').click()
  await expect(page.locator('.station-row')).toHaveCount(5)
  await button(page, '中油 文化路站').click()
  await expect(page.getByText('是否啟用導航模式')).toBeVisible()
  await button(page, '關閉').click()

  // The fault comes on once the list has loaded, so only the reload fails. It is lifted, and both
  // forecasts set to 0, while the list is still in front: the price page must show the new
  // forecast on return, not the 0.2 drop it had before.
  await setFault(page, '*', 'error')
  await button(page, '重新整理').click()
  await expect(currentPage(page).getByText('發生了些錯誤')).toBeVisible()
  await setFault(page, '*')
  await act(page, 'setFuelForecast', { oil: '0', diesel: '0' })
  await currentPage(page).getByRole('button', { name: '返回' }).click()
  await expect(page.locator('.forecast')).toHaveText('不調漲')
})

test('without a forecast, the page claims none', async ({ page }) => {
  await page.route('**/Oil/GetOilPrice', async (route) => {
    const answer = await route.fetch()
    const body = (await answer.json()) as { Data: object }
    // Only the prediction is emptied. The prices stay real, so the price row can prove that the
    // page has loaded before the absence of a forecast is checked.
    await route.fulfill({ json: { ...body, Data: { ...body.Data, OilPrediction: null } } })
  })
  await startAs(page, 'visitor', '/#/zoduzavo/gasStationPrice')
  await expect(page.getByRole('row', { name: '95無鉛 30 29.95' })).toBeVisible()
  await expect(page.getByText(/不調漲|預測/)).toHaveCount(0)
})

test('without a position the list asks for location services', async ({ page }) => {
  await startAs(page, 'visitor', '/#/zoduzavo/gasStationList')
  await expect(page.getByText('請確認定位服務已開啟')).toBeVisible()
})
