/*
 * Checks whether a shared service links to the app or to the storefront, and when the referral
 * code goes along.
 */
import { expect, it } from 'vitest'
import { serviceLink } from './shareService'

const app = '/hosts/launch/launchApp.html?page=LS_A_Intro&param=s_id:8;'
const storefront = '/hosts/storefront/category/3/8/'

// Address mode 2 and order mode 3 lead to the app, the latter without the code. In the
// storefront's query the code must be encoded, or "A&B" would end at the ampersand.
it.each([
  ['household service', 1, 2, 'AB12', `${app}discount:AB12;channel:15;`],
  ['household service without a code', 1, 2, '', app],
  ['consultation service', 3, 1, 'AB12', app],
  ['ordinary service', 1, 1, 'A&B', `${storefront}?discount=A%26B&channel=15`],
  ['ordinary service without a code', 1, 1, undefined, storefront],
])('links to a %s', (_, order_mode_id, id, code, link) => {
  const service = { service_id: 8, type_parent: 3, order_mode_id, serviceAddressMode: { id } }
  expect(serviceLink(service, { code, parameter: 'discount' })).toBe(location.origin + link)
})
