/*
 * Proves a phone number by SMS code for three ways: a guest account, a new account and a forgotten
 * password. The way picks the code service from codes, and goOn keeps the token of a right code
 * and decides what follows. The first code is sent during setup, so the phone number must be there
 * by then; without one an error is shown and the page goes back.
 */
import { ref } from 'vue'
import { useBackKey } from '@/shell/router/backKey'
import { $alert, $confirm, $errorAlert } from '@/shell/dialogs/dialogs'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { backPage, openPage } from '@/shell/router/views'
import { focusField, fullPhone } from '@/shell/forms/fields'
import { smsCodes } from '../smsCode/smsCodes'
import { useSmsCode } from '../smsCode/useSmsCode'
import { t } from './texts'
import { backTo, identityOf, signOut, useAccountTransfer, type Way } from './useAccountTransfer'

const codes = { guest: smsCodes.guest, new: smsCodes.signUp, forgotten: smsCodes.newPassword }

/** Verifies the phone number by SMS code. */
export function useUpgradeCode(way: Exclude<Way, 'password'>, phoneNumber = '') {
  const phone = fullPhone(phoneNumber)
  const isNewAccountOffered = ref(false)
  const { hasMoved, errors, moveByPassword, confirmProfile } = useAccountTransfer(way)
  // Filled by goOn before openNewPassword passes it on. It lives outside goOn because the offer of
  // a new account may be accepted much later.
  let passwordToken = ''

  function openNewPassword() {
    isNewAccountOffered.value = false
    const name = way === 'forgotten' ? 'memberUpgradeForgetPasswordStepThird' : 'memberUpgradeLink3rdPhoneSignUp'
    // The token goes in a prop, so that it never appears in a URL.
    return openPage(name, {}, { query: { phoneNumber: phone }, props: { passwordToken } })
  }

  const explainTaken = () =>
    $alert({ alertTitle: t('MemberUpgrade.Code.TakenTitle'), alertText: t('MemberUpgrade.Code.TakenText') }, signOut)

  /** Guests have no password and use their code instead. */
  const moveToGuest = () => moveByPassword(phone, sms.field.text)

  // A forgotten password goes straight on without a look-up. For the other ways the identity found
  // after the code was accepted decides: an existing account moves with the code as its password,
  // and a number without one only opens the offer.
  async function goOn(token: string) {
    passwordToken = token
    if (way === 'forgotten') return openNewPassword
    const identity = await identityOf(phone)
    if (identity.IsExternalBasicPhoneValidationPhone) return explainTaken
    return identity.IsHarvoAccount ? moveToGuest() : () => (isNewAccountOffered.value = true)
  }

  const sms = useSmsCode({
    send: () => codes[way].send(phone),
    check: (code, token) => codes[way].check(code, token, phone),
    onRight: goOn,
    onRightErrors: errors.existingAccount,
    leave: backPage,
    startOver: () => backTo('linkPhone'),
  })

  async function goBackPage() {
    const question =
      way === 'forgotten'
        ? {
            confirmTitle: t('MemberUpgrade.Code.BackTitle'),
            confirmText: t('ForgetPassword.StepSecondBackConfirmText'),
            confirmButton: t('MemberUpgrade.GoBack'),
          }
        : {
            confirmTitle: t('ForgetPassword.StepSecondBackConfirmTitle'),
            confirmText: t('ForgetPassword.StepSecondBackConfirmText'),
          }
    if (await $confirm(question)) backPage()
  }

  useBackKey(goBackPage)
  usePageEvents({ pageAfterIn: () => focusField() })
  if (phone) void sms.sendCode({ isFirst: true })
  else void $errorAlert().then(backPage)

  return { phone, sms, isNewAccountOffered, hasMoved, openNewPassword, confirmProfile, goBackPage }
}
