/*
 * Puts hostile HTML through safeHtml into an article on a running page, then checks that it ran no
 * script, opened nothing and left the route unchanged. The network routes must be set up before
 * the HTML is inserted, because its frames load at once. Afterwards the test clicks the inserted
 * links, waits briefly and inspects what is left. At the end it uses the article's own link and
 * video button, which must still work without leaving the page.
 */
import { expect } from '@playwright/test'
import { inApp, startAs } from '../app.ts'
import { test } from '../test.ts'

/**
 * Each script sets harm to a number of its own, so a failure tells which one ran: 3, for example,
 * means the link with the javascript address.
 */
const content = `
  <img src="/favicon.svg" onload="window.harm = 1"><img src="nowhere" onerror="window.harm = 2">
  <a id="bad" href="javascript:void(window.harm = 3)">a</a>
  <svg><script>window.harm = 4</script></svg>
  <iframe src="https://video.test/1" srcdoc="<script>parent.harm = 5</script>"></iframe>
  <iframe src="javascript:parent.harm = 6"></iframe>
  <iframe src="/favicon.svg"></iframe><iframe src="http://video.test/2"></iframe><iframe></iframe>
  <img src="/favicon.svg" usemap="#map"><map name="map"><area href="https://evil.test/"></map>
  <svg><a href="https://evil.test/"><text>drawn</text></a></svg>
  <a href="/">route</a> <b class="login-screen-open" data-login-screen="#service-screen">screen</b>
  <dialog open></dialog><i popover></i><i class="popup modal-in"></i>
  <style>body { display: none }</style>
  <form action="https://evil.test"><button>send</button></form>
  <span class="v3-Link"><input type="hidden" class="path" value="app://bill">帳單</span>
  <p style="position: fixed; inset: 0; pointer-events: none">text</p>`

test("a server's HTML can only be looked at", async ({ page }) => {
  // Playwright asks the route added last first, so the more specific one below wins for /1 and
  // this one answers the other addresses of that host.
  await page.route('https://video.test/**', (route) => route.fulfill({ body: 'video' }))
  // A frame of another site can navigate to a page on the app's origin.
  await page.route('https://video.test/1', (route) =>
    route.fulfill({ contentType: 'text/html', body: `<script>location = '${new URL('/own', page.url())}'</script>` }),
  )
  // Tries to reach the app from a page on the app's own address inside the frame. The catch
  // swallows the error that the browser throws when access is denied.
  await page.route('**/own', (route) =>
    route.fulfill({ contentType: 'text/html', body: '<script>try { parent.harm = 7 } catch {}</script>' }),
  )
  await startAs(page, 'visitor', '/#/guideline/Signs')
  const article = page.locator('.server-html')
  await expect(article).toContainText('伺服器的文章只能看')
  await inApp(
    page,
    async (html) => {
      const { safeHtml } = await import('@/ui/content/safeHtml')
      document.querySelector('.server-html')?.append(await safeHtml(html))
    },
    content,
  )
  await article.locator('#bad').click()
  await article.getByText('route').click()
  await article.getByText('screen').click()
  await expect(article.getByText('text')).toBeVisible()
  // Gives late load and error handlers and the frames time to act, since the next check expects
  // that nothing happened.
  await page.waitForTimeout(200)
  expect.soft(await page.evaluate('window.harm')).toBeUndefined()
  expect.soft(await article.locator('script, style, form, [srcdoc], area, svg a, dialog, [popover]').count()).toBe(0)
  // Of the five frames in the content only the one with an https address may stay.
  expect.soft(await article.locator('iframe').count()).toBe(1)
  expect.soft(await page.locator('.modal-in').count()).toBe(0)
  expect(await page.evaluate(`document.querySelector('#main-view').f7View.router.url`)).toBe('/guideline/Signs')
  await expect(article.locator('.v3-Link > input.path')).toHaveValue('app://bill')
  await expect(article.locator('iframe[src^=https]')).toHaveAttribute('sandbox', /allow-scripts/)
  // If the fixed position still applied, inset 0 would stretch the paragraph over the whole screen
  // and make it taller than the article.
  const [text, whole] = await Promise.all([article.getByText('text').boundingBox(), article.boundingBox()])
  expect(text?.height).toBeLessThanOrEqual(whole?.height ?? 0)

  await article.getByRole('link', { name: '連結' }).click()
  await expect(page.getByText(/storefront/)).toBeVisible()
  await article.getByRole('button', { name: 'YouTube' }).click()
  await expect(page.getByText('00000000000')).toBeVisible()
  expect(page.url()).toContain('/#/guideline/Signs')
})
