/*
 * Supplies the name shown on new comments and lets the member change it. A name entered here takes
 * precedence over the profile's; it is kept for this page alone or also saved to the profile, as
 * the member chooses. A change of the login status discards it, so that it doesn't pass to the
 * next account.
 */
import { computed, ref, watch } from 'vue'
import { loadPersonalInfo } from '@/backend/endpoints/account'
import { saveProfile } from '@/backend/saveProfile'
import { useAppStore } from '@/backend/store/appStore'
import { showPrompt } from '@/device/dialogs/dialogs'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { useAgreement } from '@/shell/page/useAgreement'
import { t } from '../texts'

/** The name on new comments: the profile's, until the member enters another. */
export function useCommentName() {
  const store = useAppStore()
  const enteredName = ref('')
  const userName = computed(() => enteredName.value || (store.personalInfo?.Name ?? ''))
  watch(
    () => store.loginStatus,
    () => (enteredName.value = ''),
  )

  const { withChanges } = useAgreement({
    read: async () => ({ userName: (await loadPersonalInfo()).Name ?? '' }),
    facts: ({ userName }) => [{ label: t('VoteResult.Name'), value: userName }],
  })

  const { run: savePersonalInfo } = useAction(async (name: string) => {
    const changes = await withChanges({ userName: store.personalInfo?.Name ?? '' }, { userName: name })
    await whileWaiting(saveProfile(changes))
    // Set after the save, so a failed save leaves the old name in use.
    enteredName.value = name
    return () => $showToast(t('VoteResult.SyncSuccess'))
  })

  const { run: editName } = useAction(async () => {
    const answer = await showPrompt({
      title: t('VoteResult.Name'),
      message: t('VoteResult.InsertName'),
      ok: t('General.Confirm'),
    })
    // Line breaks are removed, and a cancelled prompt counts as empty. Empty or unchanged names
    // end here without a question.
    const name = answer.outcome === 'ok' ? answer.text.replace(/[\r\n]/g, '') : ''
    if (!name || name === userName.value) return
    const savesToProfile = await $confirm({
      confirmText: t('VoteResult.ConfirmText'),
      confirmButton: t('General.Yes'),
      cancelButton: t('General.No'),
    })
    // Only an explicit "no" keeps the name locally; a question closed without an answer
    // (undefined) changes nothing.
    if (savesToProfile) await savePersonalInfo(name)
    else if (savesToProfile === false) enteredName.value = name
  })

  return { userName, editName }
}
