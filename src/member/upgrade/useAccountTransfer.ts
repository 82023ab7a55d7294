import { ref } from 'vue'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import {
  serviceAccountSetCheckInputPhoneInfo,
  serviceAccountSetServiceAccountTransferToHasPhone,
  thisPhone,
} from '@/backend/endpoints/memberAccounts'
import { dataOf, errorCode, type ApiResponse } from '@/backend/http'
import type { MemberTokens } from '@/backend/session/membership'
import { completeSignIn } from '@/backend/session/signIn'
import { refreshMemberToken } from '@/backend/session/tokens'
import { notStored, writeOnce } from '@/backend/writeOnce'
import { showChoices } from '@/device/dialogs/dialogs'
import type { KeyOf } from '@/i18n/messages'
import { $alert } from '@/shell/dialogs/dialogs'
import { memberUpgradeConfirmLogout } from '@/shell/memberUpgrade/memberUpgrade'
import { showToptip } from '@/ui/topTip'
import { openPage, routerOf } from '@/shell/router/views'
import { signInByPhone } from '../signIn/signInByPhone'
import { t } from './texts'

/** The target of the upgrade: an existing account (password known or forgotten), a guest account, or a new one. */
export type Way = 'password' | 'forgotten' | 'guest' | 'new'

/** Goes back to an earlier step with its original parameters, dropping the steps in between. */
export function backTo(step: 'linkPhone' | 'phoneMemberLogin') {
  const router = routerOf('main')
  const path = `/member/upgrade/${step}`
  router.back(router.history.find((address) => address.startsWith(path)) ?? path, { force: true })
}

export const signOut = () => memberUpgradeConfirmLogout('login')

const askIdentity = async (phone: string) => dataOf(await serviceAccountSetCheckInputPhoneInfo({ inputPhone: phone }))

/**
 * Looks up a phone number's account. If the social account's token is rejected, an earlier transfer may have succeeded
 * without our getting the response: the session ends, and the member signs in by phone.
 */
export async function identityOf(phone: string) {
  try {
    return await askIdentity(phone)
  } catch (failure) {
    if (errorCode(failure) !== 401000) throw failure
    await refreshMemberToken()
    return askIdentity(phone)
  }
}

export const registeredPhone = async () => ({
  ...(await thisPhone()),
  deviceCode: $getLocalStorageControl('code'),
})

const say = (key: KeyOf<typeof t>) => () => showToptip(t(key))

const mostFailures = 3

/** The step shared by all upgrade paths: transfers the social account to the phone account and signs in to that. */
export function useAccountTransfer(way: Way) {
  const hasMoved = ref(false)
  let failures = 0

  async function explainFailure(_: unknown, retry: () => unknown) {
    const title = t('MemberUpgrade.Failed.Title')
    const confirmButton = t('MemberUpgrade.Failed.SignIn')
    if (++failures >= mostFailures)
      return $alert({ alertTitle: title, alertText: t('MemberUpgrade.Failed.LastText'), confirmButton }, signOut)
    const tryAgain = t('General.ErrorButton')
    const message = t('MemberUpgrade.Failed.Text')
    const choice = await showChoices({ title, message, buttons: [confirmButton, tryAgain] })
    if (choice === tryAgain) void retry()
    else if (choice) await signOut()
  }

  const anyAccount = {
    401009: say('MemberUpgrade.Refused.Deleted'),
    403002: say('MemberUpgrade.Refused.SocialBound'),
    500005: explainFailure,
  }

  /** Error handlers by the kind of transfer. The same codes mean something else in other calls. */
  const errors = {
    existingAccount: {
      ...anyAccount,
      401008: say('MemberLogin.AccountNotExist'),
      403001: say('MemberUpgrade.Refused.SameKindBound'),
    },
    provenGuest: { 500005: explainFailure },
    newAccount: {
      ...anyAccount,
      401010: say('MemberUpgrade.Refused.NotVerified'),
      403006: say('MemberUpgrade.Refused.Registered'),
    },
  }

  interface Transfer {
    phone: string
    send: () => Promise<ApiResponse<MemberTokens>>
    /** The phone account's password once it has moved. Guests have none. */
    password?: string
  }

  async function sendTransfer({ phone, send }: Transfer) {
    try {
      return dataOf(await send())
    } catch (failure) {
      if (errorCode(failure) === 401000) await identityOf(phone) // the account may have moved already
      throw failure
    }
  }

  /** A transfer ends the social account's session. Only then is the password sure to be right. */
  async function signInIfMoved({ phone, password }: Transfer) {
    try {
      await askIdentity(phone)
      return false
    } catch (failure) {
      if (errorCode(failure) !== 401000 || !password) throw failure
      return signInByPhone(phone, password)
    }
  }

  const transferOnce = writeOnce(notStored, sendTransfer, signInIfMoved)

  async function move(transfer: Transfer) {
    await completeSignIn(await transferOnce(transfer))
    return () => (hasMoved.value = true)
  }

  /** For an existing account. Guests send the SMS code that they have just verified as their password. */
  const moveByPassword = (phone: string, password: string) =>
    move({
      phone,
      password: way === 'password' ? password : undefined,
      send: async () =>
        serviceAccountSetServiceAccountTransferToHasPhone({ ...(await registeredPhone()), phone, password }),
    })

  /** Opens the last step, from which there is no way back to the social account. */
  function confirmProfile() {
    hasMoved.value = false
    const isNew = way === 'guest' || way === 'new'
    return openPage(isNew ? 'memberUpgradeSyncMemberInfoFirst' : 'memberUpgradeSyncMemberInfoSecond')
  }

  return { hasMoved, errors, move, moveByPassword, confirmProfile }
}
