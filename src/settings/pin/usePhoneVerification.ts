import { ref } from 'vue'
import {
  accountTransactionPinVerificationCodeSend,
  accountTransactionPinVerificationCodeVerification,
} from '@/backend/endpoints/transactionPin'
import { ApiFailure, dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { createField } from '@/shell/forms/fields'
import { useAction } from '@/shell/page/useAction'
import { t } from './texts'

export type PhoneAnswer = { token: string } | 'back' | 'changePhone'

const resendDelay = 180_000

/** The member proves to have the account's phone: types its number, then the code sent to it. */
export function usePhoneVerification(close: (answer: PhoneAnswer) => void) {
  const account = useAppStore().personalInfo?.PhoneAccount ?? ''
  const step = ref<'insertPhone' | 'verificationCode'>('insertPhone')
  const phone = ref('')
  const code = createField()
  /** When another code may be requested; 0 for now. */
  const resendAt = ref(0)

  function goTo(next: typeof step.value) {
    step.value = next
    phone.value = code.text = code.warning = ''
    resendAt.value = next === 'verificationCode' ? Date.now() + resendDelay : 0
  }

  async function offerPhoneChange() {
    const question = {
      confirmText: t('PINCode.PhoneVerification.PhoneError'),
      confirmButton: t('PINCode.PhoneVerification.ChangePhone'),
    }
    if (await $confirm(question)) close('changePhone')
  }
  /** The code that was sent last can't be used any more. */
  let isUsedUp = false
  function startOver(alertTitle: string) {
    isUsedUp = true
    return $alert({ alertTitle }, () => goTo('insertPhone'))
  }
  const onExpired = () => startOver(t('PINCode.PhoneVerification.CodeTimeout'))
  /** The code may be used up or not, so it is taken if the host sends no new one yet. */
  const onUnanswered = () =>
    $alert({ alertTitle: t('PINCode.PhoneVerification.CodeUnanswered') }, () => goTo('insertPhone'))
  const onTooManyAttempts = () => startOver(t('PINCode.PhoneVerification.CodeErrorCountLimit'))

  function onWrongCode(error: unknown) {
    const hasAttemptsLeft = error instanceof ApiFailure && Object.keys(error.data.Data ?? {}).length > 0
    if (hasAttemptsLeft) code.warning = t('PINCode.PhoneVerification.CodeError')
    else onTooManyAttempts()
  }

  /** The earlier code still works, also if its response was lost or the step was left. */
  const onSentBefore = () =>
    $alert({ alertTitle: t('PINCode.PhoneVerification.RequestMuch') }, () => {
      if (step.value === 'insertPhone' && !isUsedUp) goTo('verificationCode')
    })

  const { run: sendCode, busy } = useAction(
    async () => {
      await accountTransactionPinVerificationCodeSend({ Phone: account })
      isUsedUp = false
      return () => goTo('verificationCode')
    },
    {
      spinner: true,
      errors: {
        401013: offerPhoneChange,
        429002: onSentBefore,
      },
    },
  )

  const { run: verifyCode } = useAction(
    async () => {
      const { Token } = dataOf(await accountTransactionPinVerificationCodeVerification({ Code: code.text }))
      if (!Token) throw new Error('The answer has no token')
      return () => close({ token: Token })
    },
    {
      spinner: true,
      busy,
      errors: {
        401014: onWrongCode,
        401015: onExpired,
        401018: onTooManyAttempts,
        unknown: onUnanswered,
      },
    },
  )

  const checkPhone = () => (phone.value === account ? sendCode() : offerPhoneChange())
  const back = () => (step.value === 'insertPhone' ? close('back') : goTo('insertPhone'))

  return { account, step, phone, code, resendAt, checkPhone, sendCode, verifyCode, back }
}
