/*
 * Validates the password form and sends it by one of two ways, fixed when the composable is
 * created. Members confirm a question and send the old password with the new one; guests send only
 * a new one, without the question. Both go through useAction, and each sender returns a function
 * with the closing steps. Responses can get lost, so each way also remembers whether an earlier
 * try may have taken effect, and words later refusals accordingly.
 */
import { computed } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import {
  accountChangePassword,
  accountCheckIsGuestMemberByPhone,
  accountSetNewPasswordByGuest,
} from '@/backend/endpoints/account'
import { checkIsGuestMemberByPhone } from '@/backend/session/guestMember'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { notStored, writeOnce } from '@/backend/writeOnce'
import { createField, focusField, focusWarning, isPassword, showFieldError } from '@/shell/forms/fields'
import { toastAndClose } from '@/shell/forms/leaving'
import { formSubmit, useAction } from '@/shell/page/useAction'
import { useBackKey } from '@/shell/router/backKey'
import { openBrowserByAuth } from '@/navigation/browser/memberAuth'
import { $alert, $confirm, $errorAlert, $showToast } from '@/shell/dialogs/dialogs'
import { askToCheck } from '@/shell/dialogs/lostResponse'
import { frontView } from '@/shell/router/frontView'
import { loginScreenClose } from '@/shell/router/screens'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { routerBack } from '@/shell/router/views'
import { t } from './texts'

type Field = ReturnType<typeof createField>

/** Members change their password by giving the old one; guests set their first. */
export function useChangePassword(userType?: string) {
  const store = useAppStore()
  const isGuestAccount = userType === 'guest'
  const oldPassword = createField()
  const password = createField()
  const confirmPassword = createField()
  const isFilled = computed(() =>
    Boolean((isGuestAccount || oldPassword.text) && password.text && confirmPassword.text),
  )

  function onBackPage() {
    // A guest arrives here from signing in, so close the login screen too.
    if (isGuestAccount && store.loginPageOpen) loginScreenClose()
    else routerBack(frontView())
  }

  const phone = store.personalInfo?.PhoneAccount ?? ''
  /** The first one that arrives counts, and nothing tells which one that was. */
  const sentPasswords = new Set<string>()
  // After a lost response, the check claims success only if the phone no longer belongs to a guest
  // and a single password was ever sent. If "A" got lost and "B" follows, the set holds two, and
  // either could be the one that counts. Repeating "A" keeps the size at 1.
  const setFirstPassword = writeOnce(
    notStored,
    async (Password: string) => {
      // Noted before the request, so that a password counts as sent even if its response never
      // arrives.
      sentPasswords.add(Password)
      await accountSetNewPasswordByGuest({ Password })
    },
    async () =>
      !dataOf(await accountCheckIsGuestMemberByPhone({ Phone: phone })).IsGuestMember && sentPasswords.size === 1,
  )

  async function sendChangePasswordForGuest() {
    await setFirstPassword(password.text)
    await checkIsGuestMemberByPhone(phone)
    return async () => {
      // Evaluated when the closing step runs, not when the request is sent. With the login screen
      // open, the toast and the closing are awaited before the browser opens.
      if (store.loginPageOpen) {
        await toastAndClose(t('ChangePassword.SetSuccess'))
        return openBrowserByAuth()
      }
      $showToast(t('ChangePassword.SetSuccess'))
      onBackPage()
    }
  }

  /** An earlier try, whose response was lost, may have set another password. */
  async function explainRefusal(_: unknown, retry: () => unknown) {
    // Must finish before the flag below is read, since the flag may date from before the earlier
    // try. Someone who is still a guest has no password yet and can retry; otherwise one is
    // already set.
    await checkIsGuestMemberByPhone(phone)
    if (store.isGuestMember) return $errorAlert(retry)
    $alert(t('ChangePassword.AlreadySet'), onBackPage)
  }

  async function sendChangePassword() {
    await accountChangePassword({ Password: oldPassword.text, NewPassword: password.text })
    return () => {
      $showToast(t('ChangePassword.ChangeSuccess'))
      onBackPage()
    }
  }

  /** Only the next sign-in can tell: trying the new password here could count as a wrong one. */
  let mayHaveChanged = false
  // The flag is never cleared, so the doubt lasts as long as this form does.
  function explainDoubt() {
    mayHaveChanged = true
    return askToCheck(t('ChangePassword.Unconfirmed'))
  }

  function showWrongPassword() {
    // Once a response was lost, a refused old password may mean that the change went through, so
    // it isn't called wrong.
    if (mayHaveChanged) return explainDoubt()
    void $firebaseLogEvent('錯誤提示', '變更密碼_舊密碼錯誤')
    return showFieldError(oldPassword, t('ChangePassword.OldPasswordError'))
  }

  // Marks all the given fields but brings up the shared reason just once.
  function refuseAll(fields: Field[], reason: string) {
    void $firebaseLogEvent('錯誤提示', '密碼格式錯誤')
    for (const field of fields) field.warning = reason
    return focusWarning(reason)
  }

  // Guests get one handler for failures in general, as a refusal may stem from their own earlier
  // try. Members get one for the wrong old password and one for an unknown outcome.
  const saving = useAction(isGuestAccount ? sendChangePasswordForGuest : sendChangePassword, {
    ...formSubmit,
    errors: isGuestAccount ? { default: explainRefusal } : { 401002: showWrongPassword, unknown: explainDoubt },
  })

  async function askToChange() {
    const question = {
      confirmTitle: t('ChangePassword.ConfirmChangeTitle'),
      confirmText: t('ChangePassword.ConfirmChangeText'),
    }
    if (await $confirm(question)) {
      void $firebaseLogEvent('變更密碼')
      await saving.run()
    }
  }

  function changePassword() {
    if (!isFilled.value) return
    // The confirmation isn't checked for its format, only compared with the new password further
    // down. Format errors come first, so a mismatch shows only when the passwords themselves are
    // well formed.
    const typed = isGuestAccount ? [password] : [oldPassword, password]
    const wrong = typed.filter(({ text }) => !isPassword(text))
    if (wrong.length) return refuseAll(wrong, t('ChangePassword.PasswordValidError'))
    if (confirmPassword.text !== password.text)
      return refuseAll([confirmPassword], t('ChangePassword.NewPasswordError'))
    return isGuestAccount ? saving.run() : askToChange()
  }

  useBackKey(onBackPage)
  usePageEvents({
    pageBeforeIn: () => void $firebaseSetCurrentScreen(isGuestAccount ? '設定密碼' : 'changePassword'),
    pageAfterIn: () => focusField(),
  })

  return { isGuestAccount, oldPassword, password, confirmPassword, isFilled, changePassword, onBackPage }
}
