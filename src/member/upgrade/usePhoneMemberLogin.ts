import { useAppStore } from '@/backend/store/appStore'
import { $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { openPage } from '@/shell/router/views'
import { createField, focusField, showFieldError } from '@/shell/forms/fields'
import { covered, useRequests } from '../requests'
import { t } from './texts'
import { useAccountTransfer } from './useAccountTransfer'

/** The phone number has an account in use: its password opens it for the social account. */
export function usePhoneMemberLogin(phone = '') {
  const password = createField()
  const { hasMoved, refusals, moveByPassword, confirmProfile } = useAccountTransfer('password')
  const request = useRequests()

  const transfer = () => moveByPassword(phone, password.text)

  const phoneLogin = () =>
    password.text &&
    request(covered(transfer), { ...refusals, 401000: () => showFieldError(password, t('MemberLogin.PasswordError')) })

  function goPageForgetPassword() {
    if (!useAppStore().onLineType) return $disconnectionShowToast()
    return openPage('memberUpgradeForgetPasswordStepSecond', {}, { query: { phoneNumber: phone } })
  }

  usePageEvents({ pageAfterIn: () => focusField() })

  return { password, hasMoved, phoneLogin, goPageForgetPassword, confirmProfile }
}
