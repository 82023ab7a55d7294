/*
 * Runs the change of an account's phone number as a chain of tokens. The password is exchanged for
 * a token, that token allows a code to be sent to the new number, and the token from sending is
 * checked together with the code. The visible step isn't stored but computed from the password
 * token and from whether the code step is shown, so clearing those is what moves the page back.
 * Sending, checking and leaving are delegated to useCodeStep, which calls back into the functions
 * given here.
 */
import { computed, ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import {
  accountChangeAccountPhone,
  accountEnterPasswordAgain,
  accountVerifyAccountPhone,
  loadPersonalInfo,
} from '@/backend/endpoints/account'
import { dataOf, errorCode } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { outcomeOf } from '@/member/smsCode/smsCodes'
import type { CodeCheck } from '@/member/smsCode/useSmsCode'
import { $alert, $errorAlert } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { createField, focusField, showFieldError } from '@/shell/forms/fields'
import { useAction } from '@/shell/page/useAction'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useBackKey } from '@/shell/router/backKey'
import { t } from './texts'
import { checkedPhone, useCodeStep } from './useCodeStep'

const flow = '變更帳號'

/**
 * Turns error 400000 into the outcome "expired", which the code step can handle like any other
 * answer. Other errors are passed on.
 */
async function check(VerificationCode: string, VerificationToken: string): Promise<CodeCheck> {
  void $firebaseLogEvent('驗證手機號碼', flow)
  try {
    const result = dataOf(await accountChangeAccountPhone({ VerificationCode, VerificationToken }))
    return { outcome: outcomeOf(result), token: result.ChangePhoneToken }
  } catch (failure) {
    if (errorCode(failure) === 400000) return { outcome: 'expired' }
    throw failure
  }
}

/** Moves the account to a new number in three steps: password, number, code. Its tokens are kept in memory only. */
export function useChangePhone() {
  const { back } = usePageNavigation()
  // Read once at the start, so it stays the old number even if the profile in the store is
  // replaced later.
  const formerPhone = useAppStore().personalInfo?.PhoneAccount
  const password = createField()
  const field = createField()
  const phone = ref('')
  const passwordToken = ref('')

  // Emptying passwordToken is what leads back to step 1, once the code step is hidden as well.
  function restart() {
    passwordToken.value = password.text = password.warning = field.text = field.warning = ''
    void focusField()
  }

  // Keeps passwordToken, so the member returns to step 2 and can enter another number without
  // repeating the password.
  function showNumberTaken() {
    void $firebaseLogEvent('手機號碼重複', flow)
    $alert({ alertTitle: t('ChangeAccount.ErrorAlert1Title'), alertText: t('ChangeAccount.ErrorAlert1') }, () => {
      field.text = ''
      code.hide()
    })
  }

  /** The number's member may be this one, after a change whose response was lost. */
  async function explainTaken() {
    // Must come before the profile is loaded: if the member typed the current number, the profile
    // would match it and an unchanged number would look like a success.
    if (phone.value === formerPhone) return showNumberTaken()
    const profile = await whileWaiting(loadPersonalInfo()).catch(() => undefined)
    if (!profile) return $errorAlert().then(code.hide)
    // finish marks the step as verified and returns the function that shows the toast and leaves;
    // it is called here at once.
    return profile.PhoneAccount === phone.value ? code.finish()() : showNumberTaken()
  }

  function showPasswordExpired() {
    void $firebaseLogEvent('token逾時_確認密碼')
    $alert({ alertTitle: t('ChangeAccount.ErrorAlert3Title'), alertText: t('ChangeAccount.ErrorAlert3') }, back)
  }

  const code = useCodeStep({
    channel: 'phone',
    async send(isResend) {
      const { ChangePhoneToken } = dataOf(await accountVerifyAccountPhone({ Phone: phone.value }, passwordToken.value))
      if (isResend) void $firebaseLogEvent('重發驗證碼', flow)
      void $firebaseLogEvent('會員驗證簡訊', '變更手機號碼')
      return ChangePhoneToken
    },
    sendErrors: { 401003: explainTaken, 401004: (): unknown => code.showSendLimit(), 403: showPasswordExpired },
    check,
    isInProfile: ({ PhoneAccount }) => PhoneAccount === phone.value,
    restart,
    restartsOnFailure: true,
  })
  // The code step takes precedence: with it shown the step is 3, otherwise a password token gives
  // 2 and none gives 1.
  const step = computed(() => (code.isShown.value ? 3 : passwordToken.value ? 2 : 1))

  const { run: checkPassword } = useAction(
    async () => {
      void $firebaseLogEvent('確認密碼', flow)
      passwordToken.value = dataOf(await accountEnterPasswordAgain({ Password: password.text })).Token
      // The password isn't kept once its token has arrived.
      password.text = ''
      return focusField
    },
    { spinner: true, errors: { 401002: () => showFieldError(password, t('ChangeAccount.PasswordError')) } },
  )

  function checkMobilePhone() {
    // An invalid number comes back as "", with its message already shown, so the next line just
    // stops.
    phone.value = checkedPhone(field, flow)
    if (!phone.value) return
    void $firebaseLogEvent('設定手機號碼', flow)
    return code.start()
  }

  // Step 2 returns to the password. In step 1 the code step isn't shown, so its stepBack leaves
  // the page; in step 3 it asks first.
  const stepBack = () => (step.value === 2 ? restart() : code.stepBack())
  useBackKey(stepBack)

  return { sms: code.sms, step, password, field, phone, checkPassword, checkMobilePhone, stepBack }
}
