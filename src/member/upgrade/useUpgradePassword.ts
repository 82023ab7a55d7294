/*
 * Takes a new password and uses it in the request that the way calls for: creating a phone account
 * or renewing the password of an existing one. submit starts saving only when the fields are
 * accepted, and both requests go through move together with the phone and password. The token from
 * the code step travels in a header, and when it is rejected the member starts over at the phone
 * number.
 */
import {
  serviceAccountSetReNewPassword,
  serviceAccountSetServiceAccountCreateByExternalValidationPhoneTransfer,
  serviceAccountSetServiceAccountCreateNewPhoneTransfer,
  thisPhone,
} from '@/backend/endpoints/memberAccounts'
import { useBackKey } from '@/shell/router/backKey'
import { $confirm, $errorAlert, $showToast } from '@/shell/dialogs/dialogs'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { focusField } from '@/shell/forms/fields'
import { formSubmit, useAction } from '@/shell/page/useAction'
import { useNewPassword } from '../password/useNewPassword'
import { t } from './texts'
import { backTo, identityOf, registeredPhone, useAccountTransfer } from './useAccountTransfer'

/** The last step before the transfer: sets the password of a new phone account, or resets that of an existing one. */
export function useUpgradePassword(way: 'forgotten' | 'new', phone = '', passwordToken = '') {
  const fields = useNewPassword()
  const { hasMoved, errors, move, confirmProfile } = useAccountTransfer(way)

  // The value is the step name, a space and the token, for example "ReNewPasswordToken abc".
  const headers = (step: string) => ({ RegisterVerificationToken: `${step} ${passwordToken}` })

  async function createAccount() {
    const identity = await identityOf(phone)
    // The number was registered in the meantime, or a response was lost; nothing has been transferred.
    if (identity.IsHarvoAccount) return errors.newAccount[403006]
    const password = fields.password.text
    return move({
      phone,
      password,
      async send() {
        const account = { ...(await registeredPhone()), password }
        // A number that was proved beforehand skips the code step and has no token, so this
        // request names the phone in its body; the other one relies on the token header.
        return identity.IsExternalBasicPhoneValidationPhone
          ? serviceAccountSetServiceAccountCreateByExternalValidationPhoneTransfer({ ...account, phone })
          : serviceAccountSetServiceAccountCreateNewPhoneTransfer(account, headers('SetPasswordVerificationToken'))
      },
    })
  }

  function renewPassword() {
    const password = fields.password.text
    return move({
      phone,
      password,
      send: async () =>
        serviceAccountSetReNewPassword({ ...(await thisPhone()), password }, headers('ReNewPasswordToken')),
    })
  }

  /** The phone number has to be verified again. */
  function startOver() {
    $showToast(t('General.TryAgainLater'))
    backTo('linkPhone')
  }

  // 401000 comes last here too, so for a new account startOver replaces an entry of that code in
  // newAccount.
  const saving = useAction(way === 'new' ? createAccount : renewPassword, {
    ...formSubmit,
    errors: way === 'new' ? { ...errors.newAccount, 401000: startOver } : { 401000: startOver },
  })
  const submit = () => fields.isAccepted() && saving.run()

  async function goBackPage() {
    const question =
      way === 'new'
        ? {
            confirmTitle: t('MemberSignUp.StepThirdBackConfirmTitle'),
            confirmText: t('MemberSignUp.StepThirdBackConfirmText'),
          }
        : {
            confirmTitle: t('ForgetPassword.StepThirdBackConfirmTitle'),
            confirmText: t('MemberUpgrade.PasswordBackText'),
            confirmButton: t('MemberUpgrade.GoBack'),
          }
    if (await $confirm(question)) backTo(way === 'new' ? 'linkPhone' : 'phoneMemberLogin')
  }

  useBackKey(goBackPage)
  usePageEvents({ pageAfterIn: () => focusField() })
  // A new account may lack the token, because a proved number never went through the code step; a
  // renewal cannot do without it.
  if (!phone || (way === 'forgotten' && !passwordToken)) void $errorAlert().then(() => backTo('linkPhone'))

  return { fields, hasMoved, submit, confirmProfile, goBackPage }
}
