/*
 * Verifies a phone number by a code, for two kinds of user who differ in the requests used and in
 * the ending. A member's number is confirmed in the profile, while a guest's number and code are
 * put in the store for the checkout. A guest's number is first looked up, because one that belongs
 * to a member leads to an offer of sign-in or support instead of a code. The submitted number is
 * held in one ref that the requests and the callbacks share.
 */
import { ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import { accountCheckIsDeletedHarvoMemberByPhone, accountCheckIsHarvoMemberByPhone } from '@/backend/endpoints/buyers'
import { useAppStore } from '@/backend/store/appStore'
import { showChoices } from '@/device/dialogs/dialogs'
import { openInSystem } from '@/device/openAddress'
import { smsCodes } from '@/member/smsCode/smsCodes'
import { $confirm } from '@/shell/dialogs/dialogs'
import { cleanPhone, createField, showFieldError } from '@/shell/forms/fields'
import { useAction } from '@/shell/page/useAction'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useBackKey } from '@/shell/router/backKey'
import { t } from './texts'
import { checkedPhone, useCodeStep } from './useCodeStep'

const flow = '設定手機號碼'

/** Verifies a member's contact number, or the number with which a guest is about to order. */
export function useVerifyPhone(isGuest: boolean) {
  const store = useAppStore()
  const { back } = usePageNavigation()
  // A guest starts with an empty field, a member with the cleaned number from the profile.
  const field = createField(isGuest ? '' : cleanPhone(store.personalInfo?.Phone ?? ''))
  /** The number that the code is sent to. */
  const phone = ref('')
  // Chosen once, so the code is sent and checked by the same set of requests.
  const requests = isGuest ? smsCodes.guest : smsCodes.member

  // Code is what the guest typed, whereas VerificationCode is the token that the code step passes
  // on after a right answer.
  function handToCheckout(VerificationCode: string): void {
    store.guestPurchase.createGuestAccountData = { Phone: phone.value, Code: code.sms.field.text, VerificationCode }
  }

  const code = useCodeStep({
    channel: 'phone',
    async send(isResend) {
      const token = await requests.send(phone.value)
      if (isResend) void $firebaseLogEvent('重發驗證碼', flow)
      void $firebaseLogEvent('會員驗證簡訊', '個人檔案手機驗證_社群會員')
      return token
    },
    sendErrors: { 406001: (): unknown => code.showSendLimit() },
    check(typed, token) {
      void $firebaseLogEvent('驗證手機號碼', flow)
      return requests.check(typed, token, phone.value)
    },
    isInProfile: isGuest
      ? undefined
      : ({ Phone, HasValidationPhone }) => HasValidationPhone === true && Phone === phone.value,
    // Leaves `phone` alone; it is set again at the next submit.
    restart: () => (field.text = field.warning = ''),
    onVerified: isGuest ? handToCheckout : undefined,
  })

  async function offerSupport() {
    const contact = t('ServiceCheckout.DeletedMemberConfirmText2')
    const choice = await showChoices({
      title: t('General.SystemAlertTitle'),
      message: t('ServiceCheckout.DeletedMemberAlertText'),
      buttons: [contact, t('ServiceCheckout.DeletedMemberConfirmText')],
    })
    // Buttons are compared by their text. The other button, or closing the dialog, does nothing
    // more.
    if (choice === contact) openInSystem(EnvConfig.CustomerServiceUrl)
  }

  async function offerSignIn() {
    const question = {
      confirmTitle: t('ServiceCheckout.MemberAlertTitle'),
      confirmText: t('ServiceCheckout.MemberAlertText'),
      confirmButton: t('ServiceCheckout.MemberConfirmtText'),
    }
    if (await $confirm(question)) {
      // Set before going back, so the flag is already in the store when the page before this one
      // appears.
      store.guestPurchase.goCheckoutPageLogin = true
      back()
    }
  }

  /** A guest can't order with the number of a member, live or deleted. */
  const guestCheck = useAction(
    async (Phone: string) => {
      // No member has the number, so the code step may start. It is returned rather than called,
      // which lets the lookup finish first.
      if (!(await accountCheckIsHarvoMemberByPhone({ Phone })).Data) return code.start
      // The first lookup has found a member here; the second tells a deleted one, who is sent to
      // support, from a live one, who can sign in.
      return (await accountCheckIsDeletedHarvoMemberByPhone({ Phone })).Data ? offerSupport : offerSignIn
    },
    { spinner: true },
  )

  function checkMobilePhone() {
    // An empty field is ignored without a message, and so is a second tap while the lookup runs.
    if (!field.text || guestCheck.busy.value) return
    phone.value = checkedPhone(field, flow)
    if (!phone.value) return
    // Guests have no profile to compare with, so they leave before the test below.
    if (isGuest) return guestCheck.run(phone.value)
    const { HasValidationPhone, Phone } = store.personalInfo ?? {}
    // Only a number that is already verified is turned down. The same number without verification
    // goes on to the code.
    if (HasValidationPhone && Phone === phone.value)
      return showFieldError(field, t('VerificationMobilePhone.ValidSameMobilePhoneTips'))
    return code.start()
  }

  useBackKey(code.stepBack)

  return { ...code, field, phone, checkMobilePhone }
}
