/*
 * Verifies an e-mail address by a code sent to it. The typed address is copied when the member
 * submits it, and sending, checking and the later look at the profile use that copy. The course of
 * the code step itself comes from useCodeStep.
 */
import { ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { $validateEmail } from '@/base/validators'
import { verificationEmailAuthenticate, verificationSendEmailAuthenticate } from '@/backend/endpoints/verification'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { readFlaggedCheck } from '@/member/smsCode/smsCodes'
import { createField, showFieldError } from '@/shell/forms/fields'
import { useBackKey } from '@/shell/router/backKey'
import { t } from './texts'
import { useCodeStep } from './useCodeStep'

export function useVerifyMail() {
  // Starts with the address from the profile, or empty if there is none.
  const field = createField(useAppStore().personalInfo?.Email ?? '')
  /** The address that the code is sent to. */
  const address = ref('')

  const code = useCodeStep({
    channel: 'mail',
    timeToResend: 60_000,
    async send(isResend) {
      // The Jwt from sending is returned so that it can be handed to check with the typed code.
      const { Jwt } = dataOf(await verificationSendEmailAuthenticate({ Email: address.value }))
      if (isResend) void $firebaseLogEvent('驗證E-mail', '重發驗證碼')
      return Jwt
    },
    check(Code, Jwt) {
      void $firebaseLogEvent('驗證E-mail')
      return readFlaggedCheck(verificationEmailAuthenticate({ Jwt, Code, Email: address.value }))
    },
    // A matching address alone isn't enough: MailNotify must also be a boolean, whether true or
    // false.
    isInProfile: ({ Email, MailNotify }) => Email === address.value && typeof MailNotify === 'boolean',
    restart: () => (field.text = field.warning = ''),
  })

  function checkEmail() {
    address.value = field.text.trim()
    if (!$validateEmail(address.value)) {
      void $firebaseLogEvent('錯誤提示', 'E-mail格式錯誤')
      return showFieldError(field, t('General.EmailValidError'))
    }
    void $firebaseLogEvent('設定E-mail')
    return code.start()
  }

  useBackKey(code.stepBack)

  return { ...code, field, address, checkEmail }
}
