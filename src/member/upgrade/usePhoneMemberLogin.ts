/*
 * Transfers the member into an existing phone account once its password is given. phoneLogin runs
 * the transfer only with a non-empty password, while the way to a forgotten password needs a
 * connection and passes the phone number on in the query.
 */
import { useAppStore } from '@/backend/store/appStore'
import { $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { openPage } from '@/shell/router/views'
import { createField, focusField, showFieldError } from '@/shell/forms/fields'
import { t } from './texts'
import { formSubmit, useAction } from '@/shell/page/useAction'
import { useAccountTransfer } from './useAccountTransfer'

/** The phone number has an account: its password authorises the transfer. */
export function usePhoneMemberLogin(phone = '') {
  const password = createField()
  const { hasMoved, errors, moveByPassword, confirmProfile } = useAccountTransfer('password')

  // The 401000 entry comes after the spread, so it replaces an entry of that code in
  // existingAccount and shows the error at the password field.
  const transfer = useAction(() => moveByPassword(phone, password.text), {
    ...formSubmit,
    errors: { ...errors.existingAccount, 401000: () => showFieldError(password, t('MemberLogin.PasswordError')) },
  })
  const phoneLogin = () => password.text && transfer.run()

  function goPageForgetPassword() {
    if (!useAppStore().onLineType) return $disconnectionShowToast()
    return openPage('memberUpgradeForgetPasswordStepSecond', {}, { query: { phoneNumber: phone } })
  }

  usePageEvents({ pageAfterIn: () => focusField() })

  return { password, hasMoved, phoneLogin, goPageForgetPassword, confirmProfile }
}
