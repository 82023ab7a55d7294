import { expect, type Page } from '@playwright/test'
import { act, button, currentPage, goBack, inApp, settled, startAs } from '../app.ts'
import { total } from '../homeservice/checkoutSteps.ts'
import { startCheckout, step } from '../homeservice/orderSteps.ts'
import { openAddress } from '../payments/steps.ts'
import { test } from '../test.ts'

const answer = (page: Page, name: string) =>
  page.locator('dialog[open], .sheet-modal.modal-in').getByRole('button', { name }).last().click()

/** Opens the points page of a household, and goes back. */
async function expectPoints(page: Page, household: number, ...texts: RegExp[]) {
  await openAddress(page, `/communityInfo/communityPoint/${household}/total`)
  for (const text of texts) await expect(currentPage(page)).toContainText(text)
  await goBack(page)
}

test("a booking shows on the household's points page", async ({ page }) => {
  await startAs(page, 'yijun')
  await expectPoints(page, 1203, /一般點數\s*520/)
  await openAddress(page, '/facility/facilityList/18030501')
  await button(page, /KTV/).click()
  await button(page, '我要預約').click()
  await answer(page, '完成')
  await settled(page)
  await button(page, '確定預約').click()
  await answer(page, '不需要')
  await expect(currentPage(page)).toContainText('預約明細')
  await expectPoints(page, 1203, /一般點數\s*460/, /公設預約\s*-60\s*公設使用：KTV 包廂/)
})

test('a coupon that was bought with points lowers the next order', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning', 'zhihao')
  await expect(total(page)).toHaveText('$3,360')
  await inApp(page, async () => (await import('@/shell/router/screens')).closeScreens())

  await act(page, 'addMemberPoints', { member: 'zhihao', points: '200' })
  await openAddress(page, '/myBonus/redeemCoupons/31')
  await button(page, '我要兌換').click()
  await button(page, /使用180/).click()
  await answer(page, '確定')
  await answer(page, '前往我的優惠券')
  await expect(currentPage(page)).toContainText('居家清潔 200 元折價券')

  await inApp(page, async () => {
    const props = await (await import('@/sampleAddresses')).prepareSample('checkOutCleaning')
    await (await import('@/shell/router/screens')).serviceScreenOpen('serviceCheckout', props)
  })
  await expect(step(page).locator('.discount-list')).toContainText(/優惠券\s*折抵\$200/)
  await expect(total(page)).toHaveText('$3,160')
})
