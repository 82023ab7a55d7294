/*
 * Tests the walk itself: it plants one known fault at a time in a sample page and expects the
 * Walker to report it. breakPage registers the HTML inside the running app, and the next visit to
 * the sample page inserts it, so it must be called before walker.visit. Visits without a planted
 * fault come before and after and must report nothing. Further tests cover the walk's conditions,
 * large text on a small screen and the search for routes without a sample.
 */
import { expect, type Page } from '@playwright/test'
import zhTW from '../../src/i18n/zhTW.json' with { type: 'json' }
import { inApp, startAs } from '../app.ts'
import { test } from '../test.ts'
import { routesWithoutSample } from './coverage.ts'
import { Walker } from './walker.ts'

// The walk over every page is only worth its time if each of its checks can fail.

const sample = { title: '', address: '/setting/changePassword', as: 'yijun' }

/** Adds HTML to the sample page the next time it opens. */
const breakPage = (page: Page, html: string) =>
  inApp(
    page,
    async (html) => {
      const router = (await import('@/shell/router/views')).routerOf('main')
      // The handler has a name so that it can take itself off after one use. Other pages leave it
      // in place, and it waits until the sample page is built.
      router.on('pageInit', function add({ el, route }) {
        if (route.name !== 'changePassword') return
        router.off('pageInit', add)
        // Scripts in a fragment made this way run when they are inserted, whereas those set
        // through innerHTML do not.
        el.querySelector('.page-content')?.prepend(document.createRange().createContextualFragment(html))
      })
    },
    html,
  )

/**
 * The code runs only after a request has been answered, so an error in it comes as a rejected
 * promise once the page is already there.
 */
const later = (code: string) => `<script>fetch('/sandbox/people').then(() => { ${code} })</script>`

/**
 * Most patterns are anchored at the start, so the report has to begin with the right kind of
 * problem and not just mention it somewhere.
 */
const faults: [html: string, problem: RegExp][] = [
  [`<script>throw new Error('broken')</script>`, /^uncaught error: broken/],
  [later(`throw new Error('after loading')`), /^uncaught error: after loading/],
  ['<p>General.NoSuchText</p>', /^raw text key General.NoSuchText/],
  ['<button aria-label="General.NoSuchLabel">x</button>', /^raw text key General.NoSuchLabel/],
  ['<p>共 undefined 件</p>', /^"undefined"/],
  ['<p>共 null 件</p>', /^"null"/],
  ['<p>共 {Count} 件</p>', /^"{Count}"/],
  ['<input aria-label="金額" value="NaN">', /^"NaN"/],
  ['<p style="width: 420px">寬</p>', /^scrolls sideways/],
  ['<div class="skeleton-rows">…</div>', /^still loading/],
  ['<span class="spinner">…</span>', /^still loading/],
  [
    `<script>fetch('/hosts/core/api/Mistyped').then((response) => response.text())</script>`,
    /^404 from .*This host has no path/,
  ],
  ['<img src="/missing.png" alt="">', /^404 from \/missing.png/],
  [`<p>${zhTW.General.ErrorMessage}</p>`, /^shows the error/],
  ['<p style="color: #bbb">太淡了</p>', /^WCAG color-contrast/],
  ['<img src="/favicon.svg" width="40">', /^WCAG image-alt/],
]

test('the walk finds each kind of fault, and blames only the page that has it', async ({ page, uncaughtErrors }) => {
  test.slow()
  const conditions = { checksAccessibility: true, patience: 8000 }
  const walker = new Walker(page, uncaughtErrors, conditions)
  expect(await walker.visit(sample)).toEqual([])
  for (const [html, problem] of faults) {
    // Only the two loading faults have a pattern that matches this text. They get 500 ms, as their
    // placeholder never goes away and a long wait would gain nothing. The others keep 8000 ms.
    conditions.patience = problem.test('still loading') ? 500 : 8000
    await breakPage(page, html)
    // One matching report is enough, since a planted fault may cause others too. The HTML is the
    // message, so a failure names its fault.
    expect.soft(await walker.visit(sample), html).toContainEqual(expect.stringMatching(problem))
  }
  expect(await walker.visit({ ...sample, address: '/no/such/page' })).toEqual([expect.stringMatching(/^did not open/)])
  // An empty report here shows that neither the planted faults nor the address that did not open
  // cling to later visits.
  expect(await walker.visit(sample)).toEqual([])

  // Reported between two visits, the error must turn up in the next one, and as its only problem.
  await inApp(page, async () => (await import('@/shell/page/reportIfBug')).reportIfBug(new TypeError('caught')))
  expect(await walker.visit(sample)).toEqual([expect.stringMatching(/^\[crash log\].*caught/)])
})

test('the walk runs under the conditions that it names', async ({ page, uncaughtErrors }) => {
  const walker = new Walker(page, uncaughtErrors, { language: 'en', width: 360, fault: 'error' })
  expect(await walker.visit({ ...sample, view: 'serviceScreen' })).toEqual([])
  await expect(page.locator('#service-screen').getByRole('heading', { name: 'Change password' })).toBeInViewport()
  // Asks the API directly: the 500 proves that the fault is in force, so the empty report above
  // came about in spite of it.
  expect((await page.request.get('/hosts/core/api/Account/PersonalInfo')).status()).toBe(500)
  await expect(page.locator('html')).toHaveAttribute('lang', 'en')
  await expect(page.locator('html')).toHaveCSS('width', '360px')
})

test.describe(() => {
  test.use({ isMobile: true })

  test('with large text, the walk finds buttons that no finger reaches', async ({ page, uncaughtErrors }) => {
    const walker = new Walker(page, uncaughtErrors, { width: 320, height: 568, textSize: 144 })
    expect(await walker.visit(sample)).toEqual([])
    // A sits 400 pixels to the right on a screen of 320, in a box that cannot scroll. B hangs
    // below the lower edge, C lies under a paragraph, and D is pushed along by wide text in a box
    // of 200 pixels. For D only the end of the report is fixed.
    const faults = {
      '<div style="overflow: clip"><button style="margin-left: 400px">A</button></div>': /^off the screen: .* A$/,
      '<button style="position: fixed; bottom: -100px">B</button>': /^off the screen: .* B$/,
      '<div style="position: relative"><button>C</button><p style="position: absolute; inset: 0">c</p></div>':
        /^covered by <p .* C$/,
      '<div style="width: 200px; overflow: clip; white-space: nowrap"><b style="font-size: 50px">WWW</b><button>D</button></div>':
        /D$/,
    }
    for (const [html, problem] of Object.entries(faults)) {
      await breakPage(page, html)
      expect.soft(await walker.visit(sample), html).toContainEqual(expect.stringMatching(problem))
    }
  })
})

test('a route without a sample address is found', async ({ page }) => {
  await startAs(page, 'visitor')
  // With a single sample, its own route counts as covered and the login route must be listed as
  // missing.
  const missing = await routesWithoutSample(page, [sample])
  expect(missing).toContain('memberLogin')
  expect(missing).not.toContain('changePassword')
})
