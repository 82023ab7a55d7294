import { expect } from '@playwright/test'
import { startAs, tab } from '../app.ts'
import { test } from '../test.ts'

test('the back key closes what is on top first, then goes back, then leaves', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Button')
  const guideline = page.getByRole('heading', { name: 'Button 按鈕' })
  await page.getByRole('button', { name: '底部面板與兩個按鈕' }).click()
  const sheet = page.getByRole('dialog')
  await expect(sheet).toBeVisible()

  await page.goBack()
  await expect(sheet).toBeHidden()
  await expect(guideline).toBeVisible()

  await page.goBack()
  await expect(guideline).toHaveCount(0)
  await expect(tab(page, '首頁')).toHaveAttribute('aria-current', 'page')

  await page.goBack()
  await expect(page).toHaveURL(/sandbox/)
})

test('the back key leaves a web page inside the app before it leaves the page below', async ({ page }) => {
  await page.addInitScript(() => Reflect.deleteProperty(URL, 'canParse')) // as on phones with iOS 16
  await startAs(page, 'visitor')
  await tab(page, '到府服務').dblclick() // a second tap opens no second one
  const storefront = page.frameLocator('iframe').getByText('居家清潔')
  await expect(storefront).toBeVisible()
  await page.goBack()
  await expect(storefront).toHaveCount(0)
  await expect(tab(page, '首頁')).toBeVisible()
})
