import { expect, type Page } from '@playwright/test'
import { inApp } from '../app.ts'

export const current = (page: Page) => page.locator('.view-main > .page-current')
export const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true, level: 1 })

/** Taps the back arrow once the page has finished sliding in. */
export async function back(page: Page) {
  const isIdle = () => inApp(page, async () => (await import('@/shell/router/views')).routerOf('main').allowPageChange)
  await expect.poll(isIdle).toBe(true)
  await current(page).getByRole('button', { name: '返回' }).click()
}

/** Opens the sheet of the bill on screen and chooses a way to pay. */
export async function payBy(page: Page, way: string) {
  await expect(page.getByRole('button', { name: '前往繳費' })).not.toHaveAttribute('aria-busy')
  await page.getByRole('button', { name: '前往繳費' }).click()
  await page.getByRole('button', { name: way }).click()
}

/** What the scanner's decoder reads in a screenshot of each barcode, beside the text below that barcode. */
export async function scanBarcodes(page: Page, count: number, holders = 'figure:visible') {
  await expect(page.locator(holders).locator('.code-drawing svg')).toHaveCount(count)
  const codes: { scanned: string; caption: string }[] = []
  for (const holder of await page.locator(holders).all()) {
    const scanned = await inApp(
      page,
      async (base64) => {
        const decoder = await (await import('@/device/camera/decoder')).loadDecoder(['code_39_standard'])
        const picture = await (await fetch(`data:image/png;base64,${base64}`)).blob()
        return (await decoder.detect(picture)).map(({ rawValue }) => rawValue).join()
      },
      (await holder.screenshot()).toString('base64'),
    )
    codes.push({ scanned, caption: (await holder.innerText()).split(' ')[0]?.trim() ?? '' })
  }
  expect(codes.map(({ scanned }) => scanned)).toEqual(codes.map(({ caption }) => caption))
  return codes.map(({ scanned }) => scanned)
}
