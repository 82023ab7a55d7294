/*
 * Visits the sample pages under several conditions, such as failing hosts or another language, and
 * expects `Walker` to find no problem on them. Each condition gets its own tests, one per share of
 * samples. A last test checks that the samples cover the routes.
 */
import { expect } from '@playwright/test'
import { startAs } from '../app.ts'
import { test } from '../test.ts'
import { routesWithoutSample } from './coverage.ts'
import { allSamples, samplesToWalk, shareSize } from './samples.ts'
import { Walker, type Conditions } from './walker.ts'

const walks: Record<string, Conditions> = {
  'with all hosts failing': { fault: 'error' },
  'with all hosts answering nonsense': { fault: 'nonsense' },
  'in Chinese': { checksAccessibility: true },
  'in English at 360 px': { language: 'en', width: 360 },
}

function walk(name: string, conditions: Conditions) {
  for (let start = 0; start < samplesToWalk.length; start += shareSize) {
    const share = samplesToWalk.slice(start, start + shareSize)
    test(`pages ${start + 1} to ${start + share.length} work ${name}`, async ({ page, uncaughtErrors }, info) => {
      test.setTimeout(30_000 + share.length * 10_000)
      const walker = new Walker(page, uncaughtErrors, conditions)
      for (const sample of share) {
        const label = `${sample.address} as ${sample.as}`
        const problems = await test.step(label, () => walker.visit(sample))
        // Taken before the next visit replaces the page. Each run of other characters becomes one
        // hyphen, so "/a/b as yijun" gives "-a-b-as-yijun.png".
        if (problems.length) await page.screenshot({ path: info.outputPath(`${label.replace(/\W+/g, '-')}.png`) })
        expect.soft(problems, label).toEqual([])
      }
    })
  }
}

for (const [name, conditions] of Object.entries(walks)) walk(name, conditions)

test.describe(() => {
  // Only a phone's browser enlarges texts. The sandbox keeps the community's time.
  test.use({ isMobile: true, timezoneId: 'America/Los_Angeles' })
  // `textSize` also turns on the search for unreachable controls, which the other walks skip.
  walk('abroad, with the largest text on the smallest phone', {
    language: 'en',
    width: 320,
    height: 568,
    textSize: 144,
  })
})

test('every route has a sample address in sandbox/areas/', async ({ page }) => {
  await startAs(page, 'visitor')
  // Takes `allSamples`, since a walk narrowed by WALK would make the routes left out look
  // uncovered.
  expect(await routesWithoutSample(page, allSamples)).toEqual([])
})
