/*
 * Checks that half-filled forms survive what happens around them: pushes, pages opened above,
 * being left and reopened, a change of community and the loss of a home. The tests type into a
 * form, move away by a push or by the app's own `openPage`, come back and read the same field
 * again. Locators are resolved anew at each use, so one made at the start also finds the field of
 * a form that was opened later. A draft belongs to one community and ends when the form is sent.
 */
import { expect, type Page } from '@playwright/test'
import { act, currentPage, goBack, inApp, returnToApp, settled, startAs, startWithPushes, tab } from '../app.ts'
import { test } from '../test.ts'
import { answer, dialog, isOn } from './dialogSteps.ts'
import { button } from './hubSteps.ts'

const news = (page: Page) => page.getByRole('button', { name: /管理室有 \d+ 件您的包裹/ })

/**
 * The community shown as 晴川苑; the other one used below, 21090302, is 青禾居.
 */
const comId = '18030501'

// Both forms go through the same steps. `as const` keeps the page names as literal types, so
// `openPage` gets a known name and not just any string.
for (const [form, name, address, field] of [
  ['visitor', 'visitorRegistration', '/#/visitor/visitorRegistration', '訪客/廠商名稱'],
  ['feedback', 'feedbackAdd', '/#/feedback/feedbackAdd', '描述'],
] as const)
  test(`a half-filled ${form} form outlives a push and the page behind it, until it is sent`, async ({ page }) => {
    await startWithPushes(page, 'yijun', `${address}/${comId}`)
    const text = currentPage(page).getByLabel(field)
    await text.fill('陳先生')
    await settled(page)
    await act(page, 'deliverParcel', { household: '1203' })
    await news(page).click()
    await isOn(page, '我的包裹')
    // This puts a second page above the form, so two steps back are needed to reach it again.
    await button(page, '申請入櫃').first().click()
    await isOn(page, '入櫃申請與進度查詢')
    await goBack(page)
    await isOn(page, '我的包裹')
    await goBack(page)
    await expect(text).toHaveValue('陳先生')

    // Now the form itself is left. What the reopened one shows must come from a kept draft, not
    // from a page that was merely covered.
    await goBack(page)
    await settled(page)
    // The function runs in the browser, where the test's variables do not exist, so name and
    // community are handed over as an argument.
    await inApp(page, async ({ name, comId }) => (await import('@/shell/router/views')).openPage(name, { comId }), {
      name,
      comId,
    })
    await expect(text).toHaveValue('陳先生')
  })

test('a half-typed gas reading outlives two pages above it, with its household', async ({ page }) => {
  await startAs(page, 'yijun', `/#/communityGas/${comId}`)
  await button(page, 'B 棟 12 樓之 3').click()
  // Chooses a household other than the one first shown. Its last reading of 3470 is what tells
  // later that the choice was kept along with the typed 3471.
  await answer(page, 'A 棟 8 樓之 1')
  const reading = currentPage(page).getByRole('textbox')
  await expect(currentPage(page)).toContainText('3470 度')
  await reading.fill('3471')
  for (const name of ['informationStation', 'favorites'] as const) {
    await settled(page)
    await inApp(page, async (name) => (await import('@/shell/router/views')).openPage(name), name)
  }
  await goBack(page)
  await goBack(page)
  await expect(reading).toHaveValue('3471')
  await expect(currentPage(page)).toContainText('3470 度')

  await goBack(page)
  await settled(page)
  await inApp(page, async (comId) => (await import('@/shell/router/views')).openPage('communityGas', { comId }), comId)
  await expect(reading).toHaveValue('3471')
})

test('a visitor form that was left proposes a new time of arrival, but keeps a chosen one until it has passed', async ({
  page,
}) => {
  // Hours beyond 23 roll over into the next day: 24 + 12 is noon on the day after the start.
  const setTime = (hours: number) => page.clock.setSystemTime(new Date(2027, 0, 5, hours))
  await page.clock.install({ time: new Date(2027, 0, 5, 9) })
  await startAs(page, 'yijun')
  async function openForm() {
    await settled(page)
    await inApp(
      page,
      async (comId) => (await import('@/shell/router/views')).openPage('visitorRegistration', { comId }),
      comId,
    )
  }
  const arrival = currentPage(page).getByRole('combobox', { name: '預計抵達時間' })
  await openForm()
  // The proposal lies two hours ahead: 11:00 for a form opened at 9, and 14:00 once it is noon.
  await expect(arrival).toContainText('01/05 11:00')
  await setTime(12)
  // A return that comes before the app listens has no effect, so the return itself is repeated.
  // The short inner timeout lets a vain attempt give way to the next one quickly.
  await expect(async () => {
    await returnToApp(page)
    await expect(arrival).toContainText('01/05 14:00', { timeout: 500 })
  }).toPass({ timeout: 10_000 }) // the app listens only some time after its start

  await goBack(page)
  await setTime(24 + 12)
  await openForm()
  await expect(arrival).toContainText('01/06 14:00')
  // Confirming the picker without turning it is enough to make the proposed 14:00 a chosen time.
  await arrival.click()
  await answer(page, '完成')
  // At 13:00 a fresh proposal would be 15:00, so 14:00 shows that the choice was kept. At 15:00 it
  // has passed, and the form proposes 17:00 again by the two-hour rule.
  for (const [hour, time] of [
    [13, '01/06 14:00'],
    [15, '01/06 17:00'],
  ] as const) {
    await goBack(page)
    await setTime(24 + hour)
    await openForm()
    await expect(arrival).toContainText(time)
  }
})

test('a half-filled visitor stays in its own community', async ({ page }) => {
  await startAs(page, 'yijun', `/#/visitor/visitorRegistration/${comId}`)
  const name = currentPage(page).getByLabel('訪客/廠商名稱')
  const openForm = async (comId: string) => {
    await settled(page)
    await inApp(
      page,
      async (comId) => (await import('@/shell/router/views')).openPage('visitorRegistration', { comId }),
      comId,
    )
    // Both forms have the same field label, so the community's name must be seen first; otherwise
    // `name` could still read the form that is being left.
    await expect(currentPage(page)).toContainText(comId === '18030501' ? '晴川苑' : '青禾居')
  }
  await name.fill('陳先生')
  await openForm('21090302')
  await expect(name).toHaveValue('')
  await name.fill('林小姐')
  await openForm(comId)
  // The first draft is back unchanged after the second was typed, so the two neither overwrite nor
  // replace each other.
  await expect(name).toHaveValue('陳先生')
})

test('whoever follows a push behind the thanks comes back to an empty form', async ({ page }) => {
  await startWithPushes(page, 'yijun', `/#/feedback/feedbackAdd/${comId}`)
  await page.getByRole('combobox').click()
  await page.getByRole('radio', { name: '其他' }).check()
  await answer(page, '完成')
  await page.getByLabel('描述').fill('大廳的燈不亮')
  await button(page, '提交').click()
  await expect(page.getByText('管理中心將盡快回覆')).toBeVisible()
  await act(page, 'deliverParcel', { household: '1203' })
  // The push is followed while the thanks are still open. They are answered afterwards, and the
  // parcels must then be in front.
  await news(page).click()
  await answer(page, '確定')
  await isOn(page, '我的包裹')
  await settled(page)
  await goBack(page)
  await expect(page.getByLabel('描述')).toHaveValue('')
  // Sending the form once more shows that the category is empty too, since the combobox is marked
  // as invalid.
  await button(page, '提交').click()
  await expect(page.getByRole('combobox')).toHaveAttribute('aria-invalid', 'true')
})

test('a home that is gone takes its own pages along, and no form about another home', async ({ page }) => {
  await startWithPushes(page, 'yijun', `/#/feedback/feedbackAdd/${comId}`)
  const text = currentPage(page).getByLabel('描述')
  await text.fill('樓梯間的燈壞了')
  // Household 307 belongs to the other community, so the form stays with its text. It closes only
  // after 801 and 1203, both homes in its own community, are gone.
  await act(page, 'cancelBinding', { household: '307' })
  await answer(page, '確定')
  await expect(text).toHaveValue('樓梯間的燈壞了')
  for (const household of ['801', '1203']) await act(page, 'cancelBinding', { household })
  await expect(text).toHaveCount(0)
})

test('a form about a home that is gone closes without a push, and says why', async ({ page }) => {
  // Without pushes the app cannot hear of the loss at once; it finds out when the user returns to
  // it.
  await page.route('**/sandbox/pushes?*', (route) => route.abort())
  await startAs(page, 'yijun')
  const history = () => inApp(page, async () => (await import('@/shell/router/views')).routerOf('main').history)
  // Each row holds the homes to cancel, the community they belong to and the pages beneath the
  // form. The order matters: the second round removes the last homes, so the community page has to
  // go along with the form.
  for (const [homes, comId, before] of [
    [['307'], '21090302', []],
    [['801', '1203'], '18030501', ['/communityMain']],
  ] as const) {
    if (before.length) await tab(page, '社區').click()
    await settled(page)
    await inApp(
      page,
      async (comId) => (await import('@/shell/router/views')).openPage('visitorRegistration', { comId }),
      comId,
    )
    await expect(currentPage(page).getByLabel('訪客/廠商名稱')).toBeVisible()
    expect(await history()).toEqual(['/', ...before, `/visitor/visitorRegistration/${comId}`])
    for (const household of homes) await act(page, 'cancelBinding', { household })
    await returnToApp(page)
    const reason = page.getByText('尚未開通此社區')
    // The message must be seen before its absence is checked, or the next line would pass before
    // it had even appeared.
    await expect(reason).toBeVisible()
    await expect(reason).toHaveCount(0) // nothing else takes the form's place meanwhile
    expect(await history()).toEqual(['/'])
    // Even with no home left, no dialog may open on top of the reason given.
    await expect(dialog(page)).toHaveCount(0)
  }
})
