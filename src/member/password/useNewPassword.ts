import { createField, isPassword, showFieldError } from '@/shell/forms/fields'
import { t } from '../texts'

/** A new password and its confirmation field. */
export function useNewPassword() {
  const password = createField()
  const confirmation = createField()

  /** Validates both fields and shows the first error message. */
  function isAccepted() {
    if (!password.text || !confirmation.text) return false
    if (!isPassword(password.text)) void showFieldError(password, t('ForgetPassword.PasswordValidError'))
    else if (confirmation.text !== password.text) void showFieldError(confirmation, t('ForgetPassword.PasswordError'))
    else return true
    return false
  }

  return { password, confirmation, isAccepted }
}
