/*
 * Keeps a local switch in step with the member's stored mail setting. The watcher copies the
 * store's value into it; a tap moves it ahead of the request, and a failure moves it back. Members
 * who can't be notified yet are led to the page for verifying their e-mail.
 */
import { ref, watch } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { accountPersonalInfo, accountSetPersonalMailNotify } from '@/backend/endpoints/account'
import { useAppStore } from '@/backend/store/appStore'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { t } from './texts'

/** The e-mail switch. It moves at once, and moves back if the request fails. */
export function useMailNotify() {
  const store = useAppStore()
  const { open } = usePageNavigation()
  const isOn = ref(false)
  watch(
    () => store.personalInfo?.MailNotify === true,
    (stored) => (isOn.value = stored),
    { immediate: true },
  )

  async function askToVerify() {
    const question = {
      confirmTitle: t('Settings.EmailNotificationConfirmTitle'),
      confirmText: t('Settings.EmailNotificationConfirmText'),
    }
    if (await $confirm(question)) open('verificationMail')
  }

  async function save(Enable: boolean) {
    const { Email, MailNotify } = store.personalInfo ?? {}
    // Without an address or a known setting there is nothing to save. The question is returned as
    // the follow-up, and the switch stays put.
    if (!Email || typeof MailNotify !== 'boolean') return askToVerify
    isOn.value = Enable
    try {
      await accountSetPersonalMailNotify({ Enable })
    } catch (failure) {
      // The store hasn't changed, so its watcher wouldn't restore the switch.
      isOn.value = !Enable
      // Passed on so that useAction can choose between the question for 400000 and the toast.
      throw failure
    }
    void $firebaseLogEvent('設定', Enable ? 'E-mail通知_on' : 'E-mail通知_off')
    // Refreshes the stored profile; a failure here doesn't undo the saved setting.
    accountPersonalInfo().catch(() => undefined)
    return undefined
  }

  const { run } = useAction(save, {
    spinner: true,
    errors: { 400000: askToVerify, default: () => $showToast(t('Settings.SettingFail')) },
  })

  return { isOn, editMailNotify: (isWanted: boolean) => store.personalInfo && run(isWanted) }
}
