/*
 * Covers a visit to the storefront from its opening to its close. enterStorefront makes the
 * hand-off id, and the same id given to followStorefront ties the reports on closing and on
 * signing in to that opening. A sign-in takes two steps: `receive` keeps the tokens from a page
 * message, and syncLogin later takes them out and signs the app in. Without a hand-off id nothing
 * is reported, but the sign-in still works.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { addQuery } from '@/base/queryParameters'
import type { MemberTokens } from '@/backend/session/membership'
import { completeSignIn } from '@/backend/session/signIn'
import { useAppStore } from '@/backend/store/appStore'
import { succeeded } from '@/device/platform'
import { createHandoffId, getEcWebPageType, normalizeLoginMethod, reportEcWebEvent } from './storefrontReports'
import type { Entry } from '@/shell/webPages'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { textOf, type PageMessage } from './pageMessages'

/** Adds the entry point and a hand-off id to a storefront address, and logs the opening. */
export function enterStorefront(page: string, { entryPoint, entryDetail }: Entry) {
  const { loginStatus } = useAppStore()
  const handoffId = createHandoffId()
  const address = addQuery(page, {
    ...(entryPoint && { entry_point: entryPoint }),
    ...(entryDetail && { entry_detail: entryDetail }),
    handoff_id: handoffId,
  })
  void reportEcWebEvent('ecweb_open', {
    entry_point: entryPoint,
    entry_detail: entryDetail,
    handoff_id: handoffId,
    target_page: getEcWebPageType(page),
    login_state: loginStatus ? 'member' : 'guest',
  })
  return { address, handoffId }
}

/**
 * Gives null unless both tokens are there. The dates are passed on even if they are empty.
 */
function readTokens(message: PageMessage): MemberTokens | null {
  const tokens = {
    AccessToken: textOf(message.AccessToken),
    RefreshToken: textOf(message.RefreshToken),
    CreateDate: textOf(message.CreateDate),
    AccessTokenExpireDate: textOf(message.AccessTokenExpireDate),
    RefreshTokenExpireDate: textOf(message.RefreshTokenExpireDate),
  }
  return tokens.AccessToken && tokens.RefreshToken ? tokens : null
}

interface WebLogin {
  tokens: MemberTokens
  method: string
  /** The tokens' lifetime counts from here, however long the window stays open. */
  receivedAt: number
}

const methodNames = new Map([
  ['google', 'Google'],
  ['apple', 'Apple'],
  ['register', 'Register'],
  ['guest_order', 'GuestOrder'],
])

/** Signs the app in with the storefront's tokens. Resolves to whether it is signed in. */
async function syncEcWebLogin({ tokens, method, receivedAt }: WebLogin) {
  // Checked again here, as the app may have been signed in since the message came.
  if (useAppStore().loginStatus) return false
  const isKept = await succeeded(whileWaiting(completeSignIn(tokens, { receivedAt })))
  // A method outside the map, even an empty one, is logged as 'Phone'.
  if (isKept) void $firebaseLogEvent('log in', methodNames.get(method) ?? 'Phone')
  return isKept
}

/** Tracks a storefront window: a sign-in made in it, and how long it was viewed. */
export function followStorefront(handoffId?: string) {
  let login: WebLogin | null = null
  // Stays true after syncLogin has emptied `login`, so that the closing report still says 'yes'.
  let hasLoggedIn = false
  // Null while the window is out of view. A 'hide' followed by an 'exit' is thus reported once,
  // unless shown() ran in between.
  let visibleSince: number | null = Date.now()

  return {
    shown() {
      visibleSince = Date.now()
    },
    left(closeType: 'hide' | 'exit') {
      if (!handoffId || visibleSince === null) return
      void reportEcWebEvent('ecweb_close', {
        handoff_id: handoffId,
        close_type: closeType,
        duration_sec: Math.round((Date.now() - visibleSince) / 1000),
        received_web_token: hasLoggedIn ? 'yes' : 'no',
      })
      visibleSince = null
    },
    receive: (message: PageMessage) => {
      const tokens = readTokens(message)
      // A message without tokens leaves an earlier login waiting; one with tokens replaces it.
      if (!tokens || useAppStore().loginStatus) return
      login = { tokens, method: textOf(message.loginMethod), receivedAt: Date.now() }
      hasLoggedIn = true
    },
    async syncLogin() {
      // Emptied before the wait, so that a second call during the sign-in finds nothing to do.
      const taken = login
      login = null
      if (!taken || !(await syncEcWebLogin(taken)) || !handoffId) return
      void reportEcWebEvent('ecweb_login_sync', {
        handoff_id: handoffId,
        login_method: normalizeLoginMethod(taken.method),
      })
    },
  }
}
