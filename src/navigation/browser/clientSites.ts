import { watch } from 'vue'
import { $sleep, listOf } from '@/base/data'
import { addQuery, $getURLParameter } from '@/base/queryParameters'
import { parseRecord, storePlain } from '@/base/storage'
import { authOAuthClient } from '@/backend/endpoints/signIn'
import { dataOf, descriptionOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { pressBackKey } from '@/device/lifeCycle'
import { parseAddress } from '@/device/openAddress'
import { $confirm, wantsRetry } from '@/shell/dialogs/dialogs'
import { loginScreenOpen } from '@/shell/router/screens'
import { t } from '../texts'
import { textOf, type PageMessage } from './pageMessages'
import { raiseInPage } from './pageScripts'
import { isOurs } from './sites'

// A partner site that signs the member in with an OAuth code from the app.

interface Client {
  clientId: string
  uri: string
}

const watchKey = 'oauthWatchStatus'

/** The sites authorised since the last sign-out; null if none ever was. */
function authorisedClients(): Client[] | null {
  const stored = localStorage.getItem(watchKey)
  if (!stored) return null
  const list = parseRecord<Client[]>(stored)
  return Array.isArray(list) ? listOf(list) : []
}

/** Records a site as authorised. */
function markAuthRedirect(clientId: string, redirectUri: string) {
  const uri = `https://${parseAddress(redirectUri)?.host ?? ''}`
  const others = authorisedClients()?.filter((client) => client.clientId !== clientId) ?? []
  storePlain(watchKey, [...others, { clientId, uri }])
}

/** Whether the site may still have the session of a member who signed out or never authorised it. */
export const isUnauthorised = (address: string) =>
  authorisedClients()?.every(({ uri }) => parseAddress(uri)?.host !== parseAddress(address)?.host) ?? false

interface AuthRequest {
  clientId: string
  targeturl: string
  browsertitle: string
  /** The addresses that may have led to the request; empty if the app itself did. */
  askers: string[]
}

const failed = 'OAuthClient 請求失敗'

/** Requests an OAuth code for a partner site; returns the code or the error. */
const askForCode = (clientId: string) =>
  authOAuthClient(clientId)
    .then(dataOf)
    .catch((failure: unknown) => ({ error: descriptionOf(failure) || failed }))

/** Whether only the partner, our own sites or the app have asked for the sign-in at the partner's `site`. */
export function isAskedByPartner(askers: string[], site: string) {
  const { host = '' } = parseAddress(site) ?? {}
  return askers.every((asker) => isOurs(asker) || parseAddress(asker)?.host === host)
}

/** The windows in which the member has declined a sign-in. */
const declinedIn = new WeakSet<BrowserInstance>()

/** Leaves the sign-in page, which would wait for ever. If the page before leads here by itself, Back is no way out. */
function leaveSignIn(browser: BrowserInstance) {
  if (declinedIn.has(browser)) return browser.close()
  declinedIn.add(browser)
  pressBackKey()
}

/**
 * The URL that signs the member in at a partner site. If the host gives no code for it, an error message shows. Unless the
 * partner, our own sites or the app ask for it, the member is asked first. `browser` shows the sign-in page, if there is
 * one.
 */
export async function authorisedAddress(request: AuthRequest, browser?: BrowserInstance): Promise<string | undefined> {
  const { clientId, targeturl, askers } = request
  const client = await askForCode(clientId)
  if ('error' in client) return (await wantsRetry()) ? authorisedAddress(request, browser) : undefined
  if (isAskedByPartner(askers, client.RedirectUri)) {
    markAuthRedirect(clientId, client.RedirectUri)
    return addQuery(client.RedirectUri, { code: client.Code, targeturl })
  }
  const { host = '' } = parseAddress(client.RedirectUri) ?? {}
  if (browser && useAppStore().browserInFront !== browser) return undefined // the member has left the page
  const question = { confirmText: t('Links.SignInAtPartner', { host }), confirmButton: t('Links.SignIn') }
  const isAccepted = await $confirm(question)
  if (isAccepted === false && browser) leaveSignIn(browser)
  if (!isAccepted) return undefined
  const staysThere = parseAddress(targeturl, client.RedirectUri)?.host === host
  // with a new code, as the first may have expired during the question
  return authorisedAddress({ ...request, targeturl: staysThere ? targeturl : '', askers: [] })
}

const timeToResume = 1000

/** Hides the window behind the login screen. Leaving that without signing in cancels the visit. */
function askToSignIn(browser: BrowserInstance, request: AuthRequest) {
  const store = useAppStore()
  if (store.browserInFront !== browser) return
  browser.close()
  store.setMemberAuthRedirect({ mode: 'inAppAuth', ...request })
  void loginScreenOpen()
  const stop = watch(
    () => store.loginPageOpen,
    async (isOpen) => {
      if (isOpen) return
      stop()
      await $sleep(timeToResume)
      store.setMemberAuthRedirect({})
    },
  )
}

const timeToRead = 2000

/** Handles a page's request to sign the member in at a partner site, and opens that site in its place. */
export async function inAppAuthRedirect(
  address: string,
  askers: string[],
  browser: BrowserInstance,
  isStillShown: () => boolean,
) {
  const read = (name: string) => $getURLParameter(name, address) ?? ''
  const request = { clientId: read('client'), targeturl: read('targeturl'), browsertitle: read('browsertitle'), askers }
  if (!request.clientId) return
  const hasRead = $sleep(timeToRead)
  const isMember = useAppStore().loginStatus
  const next = isMember && (await authorisedAddress(request, browser))
  if (isMember && !next) return
  await hasRead
  if (!isStillShown()) return
  if (next) browser.load(next, { replace: true })
  else askToSignIn(browser, request)
}

/** Handles the taxi service's sign-in request, which doesn't leave its page. */
export async function handleInAppAuthRequest(message: PageMessage, browser: BrowserInstance) {
  const clientId = textOf(message.clientId)
  if (!clientId) return
  if (!useAppStore().loginStatus)
    return askToSignIn(browser, {
      clientId,
      targeturl: textOf(message.targetUrl),
      browsertitle: textOf(message.browserTitle),
      askers: [],
    })
  const client = await askForCode(clientId)
  const detail = 'error' in client ? client : { code: client.Code, clientId }
  raiseInPage(browser, 'inAppReceiveCode', detail, 'taxi')
}
