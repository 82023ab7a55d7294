/*
 * Drives a popup that first asks for a reason and then deletes the account. Confirming checks the
 * connection, asks once more and runs the deletion through useAction, which picks the message for
 * a failure. The request goes through writeOnce, so that a lost response leads to a second try
 * instead of a guess. Signing out and the other local steps follow only when the deletion is known
 * to have happened.
 */
import { ref, watch, type Ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { cardGetCardList } from '@/backend/cache/memberCards'
import { profileGetProfileInfo } from '@/backend/community/communityList'
import { accountDeleteAccountByCheckEcHasProcessOrder } from '@/backend/endpoints/account'
import { $logout } from '@/backend/session/signOut'
import { endSessionBy } from '@/backend/session/tokens'
import { useAppStore } from '@/backend/store/appStore'
import { notStored, writeOnce } from '@/backend/writeOnce'
import { forgetFacebook, forgetGoogle } from '@/device/vendors/socialSignIn'
import { $alert, $confirm, $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { askToCheck } from '@/shell/dialogs/lostResponse'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { t } from './texts'
import zhTW from './zhTW.json'

export const reasons = [1, 2, 3, 4, 5] as const
export const otherReason = 5

const ignore = () => undefined

/** The two steps of deleting the account. The reason goes only to analytics. */
export function useAccountDelete(opened: Ref<boolean>) {
  const store = useAppStore()
  const step = ref<1 | 2>(1)
  const reason = ref<(typeof reasons)[number]>()
  const ownReason = ref('')

  // Reset on opening, so that the popup doesn't change while it slides out.
  watch(opened, (isOpen) => {
    if (!isOpen) return
    step.value = 1
    reason.value = undefined
    ownReason.value = ''
  })

  // Only the last reason needs a text of its own, and blanks don't count as one. Picking no reason
  // at all also leads to step 2.
  function nextStep() {
    if (reason.value === otherReason && !ownReason.value.trim()) $showToast(t('AccountDelete.ReasonEmpty'))
    else step.value = 2
  }

  function stepBack() {
    if (step.value === 2) step.value = 1
    else opened.value = false
  }

  // Takes the titles from the Chinese texts directly and not through t(), so analytics gets the
  // same wording whatever language is shown. Reason 2 reads Reason2Title; reason 5, or none, gives
  // the typed text.
  function reasonText() {
    const id = reason.value ?? otherReason
    return id === otherReason ? ownReason.value : zhTW.AccountDelete[`Reason${id}Title`]
  }

  /** After a lost response it is sent again. If the session has ended, the first one was carried out. */
  const sendDeletion = writeOnce(
    notStored,
    () => accountDeleteAccountByCheckEcHasProcessOrder(),
    async () => {
      // This also resolves when the host refuses to renew the session, which counts as proof that
      // the account is gone. A renewal that merely fails is no proof and must not lead to the
      // sign-out.
      await endSessionBy(() => accountDeleteAccountByCheckEcHasProcessOrder({ renews: false }))
    },
  )

  async function deleteAccount() {
    // If this rejects, nothing below runs and the member stays signed in.
    await whileWaiting(sendDeletion())
    // The login type has to be read before $logout() resets it.
    if (store.loginType === 1) void forgetGoogle()
    if (store.loginType === 2) forgetFacebook().catch(ignore)
    void $firebaseLogEvent('刪除會員原因', reasonText())
    $logout()
    profileGetProfileInfo().catch(ignore)
    cardGetCardList().catch(ignore)
    opened.value = false
    $alert(t('AccountDelete.DeleteSuccessAlertText'))
  }

  const deletion = useAction(deleteAccount, {
    errors: {
      // It stays open whether the account still exists, so the user is asked to check.
      unknown: () => askToCheck(t('AccountDelete.Unconfirmed')),
      400020: () =>
        $alert({
          alertTitle: t('AccountDelete.PopupAlertTitle'),
          alertText: t('AccountDelete.PopupAlertText'),
          confirmButton: t('AccountDelete.PopupAlertButton'),
        }),
    },
  })

  async function confirmDelete() {
    if (!store.onLineType) return $disconnectionShowToast()
    const question = {
      confirmTitle: t('AccountDelete.DeleteAccountConfirmTitle'),
      confirmText: t('AccountDelete.DeleteAccountConfirmText'),
      confirmButton: t('General.Delete'),
      isDestructive: true,
    }
    if (await $confirm(question)) await deletion.run()
  }

  return { step, reason, ownReason, nextStep, stepBack, confirmDelete }
}
