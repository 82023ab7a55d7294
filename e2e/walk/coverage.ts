import type { Page } from '@playwright/test'
import type { Sample } from '../../sandbox/area.ts'
import { inApp } from '../app.ts'

/** Names of the app's routes that none of the sample addresses leads to. */
export async function routesWithoutSample(page: Page, samples: Pick<Sample, 'address'>[]) {
  await page.locator('.page-current').first().waitFor()
  return inApp(
    page,
    async (addresses) => {
      const router = (await import('@/shell/router/views')).routerOf('main')
      // The router's own matching, which its types leave out.
      const matcher = router as unknown as { findMatchingRoute(address: string): { name: string } | undefined }
      const covered = addresses.map((address) => matcher.findMatchingRoute(address)?.name)
      return router.routes.map(({ name }) => name).filter((name) => !covered.includes(name))
    },
    ['/emptypage/', ...samples.map(({ address }) => address)],
  )
}
