import { $getURLParameter } from '@/base/queryParameters'
import { loadPersonalInfo } from '@/backend/endpoints/account'
import { errorCode } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { fetchDeviceToken } from '@/backend/session/tokens'
import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { openInSystem } from '@/device/openAddress'
import { shareContent } from '@/device/sharing/share'
import { loginScreenOpen } from '@/shell/router/screens'
import { t } from '../texts'
import { withoutCredentials } from './disclosure'
import { pageRequests } from './pageRequests'

// Web pages also send commands to the app through the URLs that they load.

const shareTexts = new Map([
  ['quiz', (title: string) => t('InfoQuiz.ShareDefaultText', { quizTitle: title })],
  ['municipal', (title: string) => t('Browser.ShareMunicipalNews', { title })],
])

const shareText = (type: string, title: string) => shareTexts.get(type)?.(title) ?? t('Browser.ShareNews', { title })

const instructionOf = (address: string) => $getURLParameter('ZQTMethod', address)

/** Opens the share sheet if the URL asks for it and has one of these types. */
export function followShare(address: string, types: string[]) {
  const read = (name: string) => withoutCredentials($getURLParameter(name, address) ?? '')
  if (instructionOf(address) !== 'share' || !types.includes(read('type'))) return
  void shareContent({ text: shareText(read('type'), read('title')), url: address.split('?')[0] })
}

/** Any page can say that the session has ended. Leaving the login screen would end a valid one, so the host decides. */
async function askToSignInAgain() {
  const store = useAppStore()
  const failure: unknown = store.loginStatus && (await loadPersonalInfo().catch((error: unknown) => error))
  if (!store.loginStatus || errorCode(failure) === 401000) await loginScreenOpen()
}

const instructions = new Map<string | null, () => unknown>([
  ['close', () => undefined],
  ['error', () => undefined],
  ['timeout', () => fetchDeviceToken().catch(() => undefined)],
  ['unbindMember', askToSignInAgain],
])

/** Every command except sharing closes the window. */
export function followInstruction(address: string, browser: BrowserInstance) {
  const follow = instructions.get(instructionOf(address))
  if (!follow) return
  const isInFront = useAppStore().browserInFront === browser
  browser.close()
  if (isInFront) follow()
}

const isAppLink = (address: string) => /^redezedavared:|pluspay-(dovrin|fm)/i.test(address)

/** Opens a non-http URL: a deep link, a phone number, another app. */
export function openScheme(address: string) {
  const scheme = /^intent:.*scheme=([^;]+)/.exec(address)?.[1]
  const named = scheme ? address.replace(/^intent/, scheme).replace(/#Intent.*/, '') : address
  return isAppLink(named)
    ? pageRequests.openByUrlScheme?.(named)
    : openInSystem(named.replace(/^dovrinfile:/, 'https:'))
}
