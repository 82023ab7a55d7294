import type { Host } from '../endpoint.ts'
import { signInRoutes } from './accounts/signIn.ts'
import { socialLinkRoutes } from './accounts/socialLinks.ts'
import { upgradeRoutes } from './accounts/upgrade.ts'

/** Phone accounts, and the way from older social accounts to them. */
export const accounts: Host = {
  base: '/api',
  patch: ['POST'],
  routes: [...signInRoutes, ...upgradeRoutes, ...socialLinkRoutes],
}
