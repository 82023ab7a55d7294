/*
 * Runs a form of three steps and returns the fields and handlers that its page needs. `enterPhone`
 * has `sms` request a code, which moves on to step 2; the right code brings a token and step 3;
 * `enterPassword` checks both fields and then saves the password with that token and signs in. The
 * token and the saved password are kept here between steps, and `startOver` clears them together
 * with the fields.
 */
import { ref } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { $validPhoneNumber } from '@/base/validators'
import { authenticationReNewPassword } from '@/backend/endpoints/signIn'
import { completeSignIn } from '@/backend/session/signIn'
import { notStored, writeOnce } from '@/backend/writeOnce'
import { useBackKey } from '@/shell/router/backKey'
import { openBrowserByAuth } from '@/navigation/browser/memberAuth'
import { $alert, $errorAlert } from '@/shell/dialogs/dialogs'
import { loginScreenBack, loginScreenOpen } from '@/shell/router/screens'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { cleanPhone, createField, focusField, fullPhone, showFieldError } from '@/shell/forms/fields'
import { askBeforeEnding, toastAndClose, confirmLeaving } from '@/shell/forms/leaving'
import { formSubmit, useAction } from '@/shell/page/useAction'
import { signInByPhone } from '../signIn/signInByPhone'
import { smsCodes } from '../smsCode/smsCodes'
import { t } from '../texts'
import { useNewPassword } from './useNewPassword'
import { useSmsCode } from '../smsCode/useSmsCode'

const screens = { 1: '忘記密碼', 2: '重設密碼驗證', 3: '重設密碼' }

/** Password reset: verify the phone number, set a new password, sign in. */
export function useForgetPassword(phoneNumber = '') {
  /** 1 phone number, 2 code, 3 new password */
  const stepIndex = ref<1 | 2 | 3>(1)
  const phone = createField(cleanPhone(phoneNumber))
  const newPassword = useNewPassword()
  const { password, confirmation } = newPassword
  let passwordToken = ''
  // The password that the server is known to have accepted, or empty. It lets a retry skip the
  // saving, and it decides what a 401000 means.
  let savedPassword = ''

  const sms = useSmsCode({
    async send() {
      // Here and not in enterPhone, so that the step only changes when a code is really requested.
      if (stepIndex.value === 1) void stepChange(2)
      const token = await smsCodes.newPassword.send(phone.text)
      void $firebaseLogEvent('會員驗證簡訊', '重設密碼')
      return token
    },
    sendErrors: {
      // After either of these alerts the form is emptied and returns to step 1, because no code
      // will come for this number.
      401008: () =>
        $alert(
          { alertTitle: t('ForgetPassword.NotMemberTitle'), alertText: t('ForgetPassword.NotMemberText') },
          startOver,
        ),
      401010: () =>
        $alert(
          { alertTitle: t('General.DeleteAccountAlertTitle'), alertText: t('General.DeleteAccountAlertText') },
          startOver,
        ),
    },
    check: smsCodes.newPassword.check,
    onRight(token) {
      // Stored before step 3 opens, since saving the password reads it from here.
      passwordToken = token
      return Promise.resolve(() => stepChange(3))
    },
    leave: startOver,
    helpInfo: '重設密碼驗證',
  })

  function stepChange(step: 1 | 2 | 3) {
    // Set before the focus is moved, because the field to focus belongs to the new step.
    stepIndex.value = step
    void $firebaseSetCurrentScreen(screens[step])
    return focusField()
  }

  function startOver() {
    for (const field of [phone, password, confirmation]) field.text = field.warning = ''
    // `savedPassword` must go too: otherwise the same password entered for another phone number
    // would count as saved, and `savePassword` would skip the request.
    passwordToken = savedPassword = ''
    sms.reset()
    return stepChange(1)
  }

  function enterPhone() {
    if (!phone.text) return
    // Written back to the field before validation, so the code request and the later sign-in use
    // the same completed number.
    phone.text = fullPhone(phone.text)
    if (!$validPhoneNumber(phone.text)) return showFieldError(phone, t('General.MobilePhoneValidError'))
    return sms.sendCode({ isFirst: true })
  }

  const tokenIsUsed = 401000
  const renew = writeOnce(
    notStored,
    async () => {
      // Built for each request, so it carries the token of the latest accepted code.
      const headers = { RegisterVerificationToken: `ReNewPasswordToken ${passwordToken}` }
      await authenticationReNewPassword({ password: password.text }, headers)
      return password.text
    },
    tokenIsUsed,
  )

  // If the password was saved but the sign-in failed, a retry with the same text goes straight to
  // the sign-in, while an edited password is sent again. When `renew` gives no value,
  // `savedPassword` stays empty and the sign-in is tried all the same.
  async function savePassword() {
    if (password.text === savedPassword) return // the password was saved on the previous try; only the sign-in failed
    savedPassword = (await renew()) ?? '' // if it was probably saved, the sign-in shows it
  }

  async function resetPassword() {
    await savePassword()
    // Serves as the first sign-in and is also handed to `completeSignIn` for repeating it, without
    // saving the password again.
    const again = () => signInByPhone(phone.text, password.text)
    await completeSignIn(await again(), { again })
    // Returned as a function, not run here, so the toast and the closing are left to the caller;
    // the browser opens only after them.
    return async () => {
      await toastAndClose(t('ForgetPassword.PasswordSuccess'))
      void openBrowserByAuth()
    }
  }

  /** Once the password is saved, 401000 comes from the sign-in, which the member can try again. */
  const onUnauthorized = (_: unknown, retry: () => unknown) =>
    password.text === savedPassword ? $errorAlert(retry) : sms.giveUp()

  const reset = useAction(resetPassword, { ...formSubmit, errors: { 401000: onUnauthorized } })
  // `isAccepted` shows its own messages, so nothing more happens here when it returns false.
  const enterPassword = () => newPassword.isAccepted() && reset.run()

  // Step 1 leaves at once. Step 2 asks with the `StepSecond` texts and step 3 with the `StepThird`
  // ones, and confirming either leads to step 1, not to the step before.
  function goBackPage() {
    if (stepIndex.value === 1) return loginScreenBack()
    const step = stepIndex.value === 2 ? 'StepSecond' : 'StepThird'
    const question = {
      title: t(`ForgetPassword.${step}BackConfirmTitle`),
      text: t(`ForgetPassword.${step}BackConfirmText`),
    }
    return confirmLeaving(question, 'back', screens[stepIndex.value], startOver)
  }

  // Asks at every step, including the first, and on confirmation opens the login screen where
  // `goBackPage` would start over.
  function goPageLogin() {
    const info = stepIndex.value === 2 ? '重新密碼驗證' : '重設密碼'
    const question = { title: t('ForgetPassword.SkipConfirmTitle'), text: t('ForgetPassword.SkipConfirmText') }
    return confirmLeaving(question, 'end', info, loginScreenOpen)
  }

  useBackKey(goBackPage)
  // From step 2 on, a code has been requested, so ending the form would lose progress.
  askBeforeEnding(() => stepIndex.value > 1)
  usePageEvents({
    pageBeforeIn: () => void $firebaseSetCurrentScreen(screens[1]),
    // A number that was passed in is already filled in, so the field takes the focus only when it
    // is empty.
    pageAfterIn: () => void (phone.text || focusField()),
  })

  return {
    stepIndex,
    phone,
    sms,
    newPassword,
    enterPhone,
    enterPassword,
    goBackPage,
    goPageLogin,
  }
}
