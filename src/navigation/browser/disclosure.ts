import { $getLocalStorageControl } from '@/base/deviceRecord'
import { EnvConfig } from '@/base/env'
import { $getURLParameter, addQuery } from '@/base/queryParameters'
import { $getLocalStorage } from '@/base/storage'
import { storedProfile } from '@/backend/community/communityList'
import { authenticationDovrinGetECToken } from '@/backend/endpoints/signIn'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { parseAddress } from '@/device/openAddress'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import type { Trust } from '@/shell/webPages'
import { runOnSite } from './pageScripts'
import { $DomainUrlCheck, siteKinds, type SiteKind } from './sites'

// The one place that gives web pages the device code, tokens and personal data. The device code is a credential: it
// can be exchanged for a device token. There are two rules:
// - An address that asks for data (`ZQTParam`, form prefill) gets it only if it is trusted, whichever site it names.
// - The maker's sites get their credentials whoever linked to them, but an untrusted address can't choose where in
//   the URL they end up.

const deviceCode = () => $getLocalStorageControl('code')

/** Tokens are left out on purpose: not even a trusted link can ask for one. */
function linkValue(source: string) {
  if (source === 'code') return deviceCode()
  if (source !== 'uid') return ''
  return String(storedProfile()?.pinfo?.a_uid ?? '')
}

/** Replaces the final `ZQTParam=name:source,…` of a trusted link with the values that it asks for. */
export function $exportUrlParam(url: string, { trusted }: Trust) {
  if (!trusted) return url
  const added = ($getURLParameter('ZQTParam', url) ?? '')
    .split(',')
    .map((pair) => pair.split(':'))
    .map(([name = '', source = '']) => ({ name, value: linkValue(source) }))
    .filter(({ value }) => value)
    .map(({ name, value }) => `&${encodeURIComponent(name)}=${encodeURIComponent(value)}`)
    .join('')
  const [link = ''] = url.split('ZQTParam=')
  if (link.endsWith('?')) return link + added.slice(1)
  return link.includes('?') && link.endsWith('&') ? link.slice(0, -1) + added : link
}

function formValues() {
  const { defaultCommunity, loginStatus, personalInfo } = useAppStore()
  const member = loginStatus ? personalInfo : null
  return Object.entries({
    communityName: defaultCommunity?.community,
    name: member?.Name ?? '',
    phoneNumber: member?.Phone ?? '',
    email: member?.Email ?? '',
    deviceCode: deviceCode(),
  })
}

/** Only the page that shows a form: `formResponse` would submit it unseen. */
const formPage = /^(u\/\d+\/)?d\/(e\/)?[\w-]+\/viewform$/

/** Prefills a trusted Google form: `?name=entry.12` becomes `?entry.12=` and the member's name. */
export function fetchURL(address: string, { trusted }: Trust) {
  const url = parseAddress(address)
  if (!trusted || !url?.href.startsWith(EnvConfig.FormsUrl)) return address
  if (!formPage.test(url.pathname.slice(new URL(EnvConfig.FormsUrl).pathname.length))) return address
  const { searchParams } = url
  const asked = formValues()
    .map(([key, value]) => ({ key, value, field: searchParams.get(key) }))
    .filter(({ field }) => field !== null)
  for (const { key, value, field } of asked) {
    searchParams.delete(key)
    if (field && value !== undefined) searchParams.set(field, value)
  }
  return url.href
}

/**
 * The information station expects "?token=" even after a query, which makes the token part of the last value. So an
 * untrusted address gets it only on the station's hash routes, and with "&" to end that value first.
 */
export function addStationToken(address: string, { trusted }: Trust) {
  if (!$DomainUrlCheck(address, 'informationStation')) return address
  const token = `?token=${encodeURIComponent($getLocalStorageControl('AuthorizationToken'))}`
  if (trusted) return address + token
  if (!address.startsWith(EnvConfig.CMSUrl)) return address
  return address + (address.includes('?') ? '&' : '') + token
}

/** The sign-in codes that the app has fetched. Any other one is somebody else's. */
const ownCodes = new Set<string>()

/** Fetches a one-time code that signs the member in at the storefront. */
export async function fetchStorefrontCode() {
  const code = dataOf(await authenticationDovrinGetECToken())
  ownCodes.add(code.OneTimeCode)
  return code
}

/** Whose identity a storefront address brings along, if any. */
export function identityIn(address: string) {
  const { searchParams } = new URL(address)
  const codes = searchParams.getAll('appAuth').filter(Boolean)
  const devices = searchParams.getAll('deviceCode')
  if (!codes.length && !devices.length) return undefined
  const isOwn = codes.every((code) => ownCodes.has(code)) && devices.every((code) => code === deviceCode())
  return isOwn ? 'own' : 'foreign'
}

/** Tells the storefront who comes. An identity that the address brings along is dropped: it could be an attacker's. */
export async function addStorefrontIdentity(address: string, { trusted }: Trust) {
  if (!$DomainUrlCheck(address, 'ecWeb')) return address
  const url = new URL(address)
  for (const name of ['appAuth', 'isNewAuth', 'serviceAccountId', 'deviceCode']) url.searchParams.delete(name)
  // The identity would land in the fragment, which browsers carry along through redirects to other sites.
  if (!trusted) url.hash = ''
  const code = useAppStore().loginStatus ? await whileWaiting(fetchStorefrontCode()).catch(() => null) : null
  return addQuery(url.href, {
    appAuth: code?.OneTimeCode ?? '',
    ...(code && { isNewAuth: 'true', serviceAccountId: code.UserInfo?.ServiceAccountId ?? '' }),
    deviceCode: deviceCode(),
  })
}

const sitesWithLoginFlag: SiteKind[] = ['informationStation', 'marlo99', 'taxi', 'quiz', 'game', 'EvChargingCashier']

/** Adds the login flag and the app version for the sites that expect them. */
export function addAppInfo(page: string) {
  const { loginStatus, version } = useAppStore()
  const isOn = (site: SiteKind) => $DomainUrlCheck(page, site)
  let address = page
  if (sitesWithLoginFlag.some(isOn)) address = addQuery(address, { appAuthLogin: loginStatus })
  if (isOn('ecWeb') || isOn('taxi')) address = addQuery(address, { appVersion: version })
  return address
}

/** Cuts what the functions above may have appended to a value read from a page's address. */
export const withoutCredentials = (value: string) => value.replace(/\?(token|appAuth\w*)=.*/s, '')

const siteOf = (address: string, kinds: SiteKind[]) => kinds.find((kind) => $DomainUrlCheck(address, kind))

/** Sets the device code as a cookie in a loaded page of the maker's sites. */
export function shareDeviceCode(browser: BrowserInstance, address: string) {
  const site = siteOf(address, siteKinds)
  if (site) runOnSite(browser, site, `document.cookie = ${JSON.stringify(`code=${deviceCode()}`)}`)
}

/** Puts the sign-in record into the session storage of the maker's sites that need it. */
export function shareMembership(browser: BrowserInstance, address: string) {
  const site = siteOf(address, ['quiz', 'game', 'EvChargingCashier', 'constructionService'])
  if (!site || !useAppStore().loginStatus) return
  runOnSite(browser, site, `sessionStorage.setItem('Membership', ${JSON.stringify($getLocalStorage('Membership'))})`)
}
