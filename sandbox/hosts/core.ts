/*
 * Joins the route lists of the core modules into one host and answers the app's redirect links
 * itself. Such a link is matched by its full path before the id is looked up in a fixed table.
 */
import type { Host } from '../endpoint.ts'
import { account } from './core/account.ts'
import { authentication } from './core/authentication.ts'
import { cards } from './core/cards.ts'
import { community } from './core/community.ts'
import { communityTools } from './core/communityTools.ts'
import { device } from './core/device.ts'
import { households } from './core/households.ts'
import { invoices } from './core/invoices.ts'
import { notices } from './core/notices.ts'
import { rewards } from './core/rewards.ts'
import { transactionPin } from './core/transactionPin.ts'
import { verification } from './core/verification.ts'
import { partnerRoute } from './sites.ts'

/** The web pages behind `/App/RedirectPage?id=`. */
const redirectPages = new Map([
  ['1', '/hosts/help/dovrin/contact.html'],
  ['2', '/hosts/help/dovrin/weather-station.html'],
])

export const core: Host = {
  base: '/api',
  patch: ['POST', 'DELETE'],
  take(_, address, __, response) {
    // For id=1 this yields the contact page. An id outside the table and an address that doesn't
    // match both yield undefined.
    const location = redirectPages.get(/^\/api\/v3\.41\/App\/RedirectPage\?id=(\d+)/.exec(address)?.[1] ?? '')
    if (location) response.writeHead(302, { location }).end()
    // True means that the redirect was sent. Otherwise nothing has been written to the response.
    return location !== undefined
  },
  routes: [
    ...account,
    ...authentication,
    ...cards,
    ...community,
    ...communityTools,
    ...device,
    ...households,
    ...invoices,
    ...notices,
    ...rewards,
    ...transactionPin,
    ...verification,
    partnerRoute,
  ],
}
