import { expect, type Locator, type Page } from '@playwright/test'
import { inApp } from '../app.ts'

export const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true, level: 1 })

/** Opens the sheet of the bill on screen and chooses a way to pay. */
export async function payBy(page: Page, way: string) {
  await expect(page.getByRole('button', { name: '前往繳費' })).not.toHaveAttribute('aria-busy')
  await page.getByRole('button', { name: '前往繳費' }).click()
  await page.getByRole('button', { name: way }).click()
}

/** What the scanner's decoder reads in a screenshot. */
const scan = async (page: Page, holder: Locator) =>
  inApp(
    page,
    async (base64) => {
      const decoder = await (await import('@/device/camera/decoder')).loadDecoder()
      const picture = await (await fetch(`data:image/png;base64,${base64}`)).blob()
      return (await decoder.detect(picture)).map(({ rawValue }) => rawValue).join()
    },
    (await holder.screenshot()).toString('base64'),
  )

/** Scans each barcode until it reads like the text below it: the first screenshot can be too early. */
export async function scanBarcodes(page: Page, count: number, holders = 'figure:visible') {
  await expect(page.locator(holders).locator('.code-drawing svg')).toHaveCount(count)
  const codes: string[] = []
  for (const holder of await page.locator(holders).all()) {
    const caption = /^[^\s]+/.exec((await holder.innerText()).trim())?.[0] ?? 'no text'
    await expect.poll(() => scan(page, holder)).toBe(caption)
    codes.push(caption)
  }
  return codes
}

/** Opens a page the way a tapped push does, once the router is idle. */
export const openAddress = (page: Page, address: string) =>
  inApp(
    page,
    async (address) => {
      const router = (await import('@/shell/router/views')).routerOf('main')
      while (!router.allowPageChange) await new Promise(requestAnimationFrame)
      router.navigate(address)
      await new Promise((resolve) => router.once('pageAfterIn', resolve))
    },
    address,
  )

/** Delays the matching requests until `release` is called. */
export async function holdRequests(page: Page, pattern: string) {
  let count = 0
  let release: () => void = () => undefined
  const released = new Promise<void>((resolve) => (release = resolve))
  await page.route(pattern, async (route) => {
    count++
    await released
    await route.fallback()
  })
  return { count: () => count, release }
}

/** Gives the browser a screen brightness, at first 0.4. Returns a function that lists the levels set by the app. */
export async function fakeBrightness(page: Page) {
  const levels: number[] = []
  await page.exposeFunction('callBrightness', (method: string, options: { brightness: number }) => {
    if (method === 'setBrightness') levels.push(options.brightness)
    return { brightness: levels.at(-1) ?? 0.4 }
  })
  await page.addInitScript(`window.Capacitor = {
    PluginHeaders: [
      { name: 'ScreenBrightness', methods: ['getBrightness', 'setBrightness'].map((name) => ({ name, rtype: 'promise' })) },
    ],
    nativePromise: (plugin, method, options) => callBrightness(method, options),
  }`)
  return () => levels
}
