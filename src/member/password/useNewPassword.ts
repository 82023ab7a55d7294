import { createField, isPassword, showFieldError } from '@/shell/forms/fields'
import { t } from '../texts'

/** A password that is set for the first time or anew, and typed twice. */
export function useNewPassword() {
  const password = createField()
  const confirmation = createField()

  /** Says what is wrong with it. */
  function isAccepted() {
    if (!password.text || !confirmation.text) return false
    if (!isPassword(password.text)) void showFieldError(password, t('ForgetPassword.PasswordValidError'))
    else if (confirmation.text !== password.text) void showFieldError(confirmation, t('ForgetPassword.PasswordError'))
    else return true
    return false
  }

  return { password, confirmation, isAccepted }
}
