/*
 * Decides how a signed-in member's account joins a phone number. phoneLogin validates the typed
 * number and runs chooseWay, which looks the number up and either returns the next step as a
 * function or starts the transfer at once. The outcome can be another page that carries the number
 * in its query, the offer of a new account through isNewAccountOffered, or a sign-out after a
 * question.
 */
import { computed, ref } from 'vue'
import type { SimplePageName } from '@/base/pagePaths'
import { $validPhoneNumber } from '@/base/validators'
import { serviceAccountSetServiceAccountTransferToGuestNoPassword } from '@/backend/endpoints/memberAccounts'
import { useAppStore } from '@/backend/store/appStore'
import { useMemberUpgradeStore } from '@/backend/store/memberUpgrade'
import { useBackKey } from '@/shell/router/backKey'
import { $confirm } from '@/shell/dialogs/dialogs'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { openPage } from '@/shell/router/views'
import { createField, focusField, fullPhone, showFieldError } from '@/shell/forms/fields'
import { t } from './texts'
import { formSubmit, useAction } from '@/shell/page/useAction'
import { identityOf, registeredPhone, signOut, useAccountTransfer } from './useAccountTransfer'

const kinds = { 0: '', 1: 'Google', 2: 'Facebook', 3: '', 4: 'Apple' }

/** First step of the upgrade: the account status of the phone number decides the path. */
export function useLinkPhone() {
  const store = useAppStore()
  const phone = createField()
  const account = computed(() => fullPhone(phone.text))
  const isNewAccountOffered = ref(false)
  const { hasMoved, errors, move, confirmProfile } = useAccountTransfer('guest')

  const openStep = (name: SimplePageName, isGuestMember?: 'true' | 'false') =>
    openPage(name, {}, { query: { phoneNumber: account.value, isGuestMember } })

  /** Only one account per provider can be linked to a phone account. */
  async function explainBinding() {
    const question = {
      confirmTitle: t('MemberUpgrade.LinkPhone.BoundTitle'),
      confirmText: t('MemberUpgrade.LinkPhone.BoundText', { Kind: kinds[store.loginType ?? 0] }),
      confirmButton: t('MemberUpgrade.LinkPhone.SignIn'),
    }
    if (await $confirm(question)) await signOut()
  }

  // The order of the checks matters, since the first match wins: no account, then a provider that
  // is already bound, then an account that is no guest, then a guest whose number is unproved. A
  // guest account with a proved number passes them all and is transferred without a password.
  async function chooseWay() {
    const identity = await identityOf(account.value)
    const isProved = identity.IsExternalBasicPhoneValidationPhone
    if (!identity.IsHarvoAccount)
      return () => (isProved ? (isNewAccountOffered.value = true) : openStep('memberUpgradeValidPhone', 'false'))
    if (identity.IsExternalTypeHasBind) return explainBinding
    if (!identity.IsGuestMember) return () => openStep('memberUpgradePhoneMemberLogin')
    if (!isProved) return () => openStep('memberUpgradeValidPhone', 'true')
    const guest = { phone: account.value }
    return move({
      ...guest,
      // registeredPhone is awaited inside send, so it is asked only when send is called. guest is
      // spread last, so its phone wins over a field of the same name.
      send: async () =>
        serviceAccountSetServiceAccountTransferToGuestNoPassword({ ...(await registeredPhone()), ...guest }),
    })
  }

  const choosing = useAction(chooseWay, { ...formSubmit, errors: errors.provenGuest })

  function phoneLogin() {
    // An empty field is ignored without a message; only a number that was typed can be called
    // wrong.
    if (!phone.text) return
    if (!$validPhoneNumber(account.value)) return showFieldError(phone, t('General.MobilePhoneValidError'))
    return choosing.run()
  }

  function openNewAccount() {
    isNewAccountOffered.value = false
    return openStep('memberUpgradeLink3rdPhoneSignUp')
  }

  /** The member has to either upgrade or sign out. */
  const skip = () => useMemberUpgradeStore().setIsMemberUpgradeNeedFinishMemberUpgradePopupOpen(true)

  useBackKey(() => undefined)
  usePageEvents({ pageAfterIn: () => focusField() })

  return { phone, account, isNewAccountOffered, hasMoved, phoneLogin, openNewAccount, confirmProfile, skip }
}
