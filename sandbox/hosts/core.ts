import type { Host } from '../endpoint.ts'
import { account } from './core/account.ts'
import { authentication } from './core/authentication.ts'
import { community } from './core/community.ts'
import { device } from './core/device.ts'

export const core: Host = {
  base: '/api',
  patch: ['POST', 'DELETE'],
  routes: [...account, ...authentication, ...community, ...device],
}
