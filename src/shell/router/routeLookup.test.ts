/*
 * Looks up the same addresses before and after the speed-up and expects equal routes, for the
 * app's page paths and for odd input.
 */
import Framework7 from 'framework7/lite'
import type { Router } from 'framework7/types'
import { expect, it } from 'vitest'
import { pagePaths } from '@/base/pagePaths'
import { speedUpRouteLookup } from './routeLookup'

interface WithRouter {
  router: { findMatchingRoute: (url: string) => Router.Route | undefined }
}

it('finds the same routes as framework7 does', () => {
  const routes = Object.entries(pagePaths).map(([name, path]) => ({ name, path, component: {} }))
  const { router } = new Framework7({ routes, init: false }) as unknown as WithRouter
  const urls = [
    ...Object.values(pagePaths).map((path) => path.replace(/:\w+\??/g, '5')),
    ...[
      '/CHAT/chatList?tab=1#end',
      '/communityMain/',
      '/communityMain/1/2/3/4',
      '/nothing',
      '//chat',
      'chat',
      '?a=1',
      '#',
      '',
    ],
  ]
  const find = () => urls.map((url) => router.findMatchingRoute(url))
  const expected = find()
  // Changes the router's prototype, so framework7's own results must be taken before this.
  speedUpRouteLookup(router)
  expect(find()).toEqual(expected)
  // If the lookups found nothing, the two lists would be equal and prove nothing.
  expect(new Set(expected.map((route) => route?.name)).size).toBeGreaterThan(150)
})
