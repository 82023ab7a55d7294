import { computed, ref } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { logCrashMessage } from '@/base/crashLog'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import type { SimplePageName } from '@/base/pagePaths'
import { $validPhoneNumber } from '@/base/validators'
import { accountCheckIsGuestMemberByPhone } from '@/backend/endpoints/account'
import { authenticationApiLoginRemoveBind, authenticationPhoneAccountExist } from '@/backend/endpoints/signIn'
import { dataOf } from '@/backend/http'
import { $checkMembership, storeMembership } from '@/backend/session/membership'
import { $logout } from '@/backend/session/signOut'
import { unbindLater } from '@/backend/session/unbinding'
import { useAppStore } from '@/backend/store/appStore'
import { createOpenTabletSkipLogin } from '@/community/households/householdPopups'
import { hideKeyboard } from '@/device/keyboard'
import { succeeded } from '@/device/platform'
import { useBackKey } from '@/shell/router/backKey'
import { $disconnectionShowToast, $errorAlert } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { loginScreenClose } from '@/shell/router/screens'
import { showToptip } from '@/ui/topTip'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { goHome, openPage } from '@/shell/router/views'
import { cleanPhone, createField, focusField, fullPhone, showFieldError } from '@/shell/forms/fields'
import { t } from '../texts'
import { formSubmit, useAction, type FollowUp } from '@/shell/page/useAction'
import { signInByPhone } from './signInByPhone'
import { useAfterSignIn } from './useAfterSignIn'
import { useSocialSignIn } from './useSocialSignIn'

const openMemberPage = (name: SimplePageName, phoneNumber: string) =>
  openPage(name, {}, { view: 'loginScreen', query: { phoneNumber } })

/** Continues without an account, signing out any current member. */
function enterAsVisitor() {
  if ($checkMembership()) $logout()
  else storeMembership({ loginType: 0 })
  useAppStore().setLoginStatus()
  loginScreenClose()
}

/**
 * Unbinds the member from this device on the server, if it is registered. Shows its own error message, and tries again
 * later.
 */
async function removeBinding() {
  const isRegistered = $getLocalStorageControl('code') !== ''
  if (!useAppStore().onLineType) {
    if (isRegistered) unbindLater()
    $disconnectionShowToast()
    return false
  }
  void $firebaseLogEvent('註冊/登入頁略過')
  if (!isRegistered) return true
  if (await whileWaiting(succeeded(authenticationApiLoginRemoveBind()))) return true
  unbindLater()
  await $errorAlert()
  return false
}

/** Logs that a step failed to the crash log, without the error's details. */
const logged = (step: () => Promise<FollowUp>) => () =>
  step().catch((failure: unknown) => {
    logCrashMessage('[register debug] phoneLogin error')
    throw failure
  })

export function useMemberLogin(phoneNumber = '') {
  const store = useAppStore()
  /** 1 phone number, 2 password */
  const stepIndex = ref<1 | 2>(1)
  const phone = createField(cleanPhone(phoneNumber))
  const password = createField()
  const account = computed(() => fullPhone(phone.text))
  const { restorable, arrive, restoreFinish } = useAfterSignIn()

  async function findAccount() {
    const { AccountExist } = dataOf(await authenticationPhoneAccountExist({ phone: account.value }))
    if (!AccountExist)
      return () => {
        hideKeyboard()
        return openMemberPage('memberSignUp', account.value)
      }
    const { IsGuestMember } = dataOf(await accountCheckIsGuestMemberByPhone({ Phone: account.value }))
    store.hasCheckedGuestMember = true
    store.isGuestMember = IsGuestMember
    return IsGuestMember ? () => openMemberPage('guestMemberLogin', account.value) : askForPassword
  }

  function askForPassword() {
    void $firebaseSetCurrentScreen('手機登入')
    stepIndex.value = 2
    return focusField()
  }

  const signIn = () => arrive(() => signInByPhone(account.value, password.text), 'Phone')

  const finding = useAction(logged(findAccount), formSubmit)
  const signingIn = useAction(logged(signIn), {
    ...formSubmit,
    errors: {
      401008: () => showToptip(t('MemberLogin.AccountNotExist')),
      401000: () => showFieldError(password, t('MemberLogin.PasswordError')),
    },
  })
  const social = useSocialSignIn(signingIn.busy, arrive)

  function phoneLogin() {
    if (stepIndex.value === 2) return password.text && signingIn.run()
    if (!phone.text) return
    if (!$validPhoneNumber(account.value)) return showFieldError(phone, t('General.MobilePhoneValidError'))
    return finding.run()
  }

  let isSkipping = false

  async function skip() {
    if (isSkipping) return
    isSkipping = true
    const isInvited = (await removeBinding()) && store.openTabletAndLogin
    if (isInvited) goHome()
    enterAsVisitor()
    if (isInvited) createOpenTabletSkipLogin()
    isSkipping = false
  }

  function goBackPage() {
    if (stepIndex.value === 1) return skip()
    void $firebaseSetCurrentScreen('註冊/登入')
    stepIndex.value = 1
    password.text = password.warning = ''
    return focusField()
  }

  function goPageForgetPassword() {
    if (store.onLineType) void openMemberPage('forgetPassword', phone.text)
    else $disconnectionShowToast()
  }

  useBackKey(goBackPage)
  usePageEvents({ pageBeforeIn: () => void $firebaseSetCurrentScreen('註冊/登入') })

  return {
    stepIndex,
    phone,
    password,
    account,
    phoneLogin,
    skip,
    goBackPage,
    goPageForgetPassword,
    restorable,
    restoreFinish,
    ...social,
  }
}
