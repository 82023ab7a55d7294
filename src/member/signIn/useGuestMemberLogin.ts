import { shallowRef } from 'vue'
import type { RestorableHousehold } from '@/backend/records/households'
import { errorCode } from '@/backend/http'
import { completeSignIn } from '@/backend/session/signIn'
import { isShareable, restorableHouseholds } from '@/community/households/restorable'
import { useBackKey } from '@/shell/router/backKey'
import { $alert, $confirm, $errorAlert, $showToast } from '@/shell/dialogs/dialogs'
import { loginScreenBack } from '@/shell/router/screens'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { openPage } from '@/shell/router/views'
import { focusField, fullPhone } from '@/shell/forms/fields'
import { askBeforeEnding } from '@/shell/forms/leaving'
import { t } from '../texts'
import { signInByPhone } from './signInByPhone'
import { smsCodes } from '../smsCode/smsCodes'
import { useSmsCode } from '../smsCode/useSmsCode'

/** A guest sets a first password next, and can't go back to the code. */
const goSetPassword = () =>
  openPage('changePassword', {}, { view: 'loginScreen', query: { userType: 'guest' }, clearPreviousHistory: true })

/** Sign-in by SMS code, for members without a password. */
export function useGuestMemberLogin(phoneNumber = '') {
  const phone = fullPhone(phoneNumber)
  /** Households to offer for restoring; the dialog shows while there are any. */
  const restorable = shallowRef<RestorableHousehold[]>([])

  async function memberLogin() {
    const signIn = () => signInByPhone(phone, sms.field.text, { retryable: false }) // its refusal asks for a new code
    const tokens = await signIn()
    try {
      await completeSignIn(tokens, { again: signIn })
    } catch (failure) {
      if (errorCode(failure) !== 401000) throw failure
      return () => sms.askForNewCode(t('MemberLogin.CodeUsedUp'))
    }
    const households = (await restorableHouseholds())?.filter(isShareable)
    if (!households) $showToast(t('MemberLogin.HouseholdsUnknown'))
    if (!households?.length) return goSetPassword
    return async () => {
      const wantsToChoose = await $confirm(t('Settings.RestoreTabletConfirmText'))
      if (wantsToChoose) restorable.value = households
      else if (wantsToChoose === false) await goSetPassword()
    }
  }

  const sms = useSmsCode({
    send: () => smsCodes.guest.send(phone),
    check: (code, token) => smsCodes.guest.check(code, token, phone),
    onRight: memberLogin,
    onRightErrors: {
      unknown: () => sms.askForNewCode(),
      401010: () =>
        $alert({ alertTitle: t('General.DeleteAccountAlertTitle'), alertText: t('General.DeleteAccountAlertText') }),
    },
    leave: loginScreenBack,
    helpInfo: '驗證手機號碼',
  })

  async function goBackPage() {
    const question = {
      confirmTitle: t('MemberSignUp.StepSecondBackConfirmTitle'),
      confirmText: t('MemberSignUp.StepSecondBackConfirmText'),
    }
    if (await $confirm(question)) loginScreenBack()
  }

  function restoreFinish() {
    restorable.value = []
    void goSetPassword()
  }

  useBackKey(goBackPage)
  askBeforeEnding()
  usePageEvents({ pageAfterIn: () => focusField() })
  if (phone) void sms.sendCode({ isFirst: true })
  else void $errorAlert().then(goBackPage)

  return { phone, sms, goBackPage, restorable, restoreFinish }
}
