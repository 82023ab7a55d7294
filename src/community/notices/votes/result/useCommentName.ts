import { computed, ref, watch } from 'vue'
import { accountPersonalInfo } from '@/backend/endpoints/account'
import { serviceAccountSetUpdateServiceAccountTransferEndByAccountData } from '@/backend/endpoints/memberAccounts'
import { useAppStore } from '@/backend/store/appStore'
import { showPrompt } from '@/device/dialogs/dialogs'
import type { PersonalInfo } from '@/backend/session/membership'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { useAgreement } from '@/shell/page/useAgreement'
import { t } from '../texts'

/** As it is saved: all of it, also for a new name. */
const profileOf = ({ Name, Birthday, Gender }: PersonalInfo) => ({
  userName: Name ?? '',
  birthday: Birthday?.slice(0, 10) ?? '',
  gender: String(Gender || ''),
})

/** The name on new comments: the profile's, until the member enters another. */
export function useCommentName() {
  const store = useAppStore()
  const enteredName = ref('')
  const userName = computed(() => enteredName.value || (store.personalInfo?.Name ?? ''))
  watch(
    () => store.loginStatus,
    () => (enteredName.value = ''),
  )

  const { withChanges } = useAgreement<ReturnType<typeof profileOf>>({
    read: async () => profileOf(await accountPersonalInfo()),
    facts: ({ userName }) => [{ label: t('VoteResult.Name'), value: userName }],
  })

  const { run: savePersonalInfo } = useAction(async (name: string) => {
    const opened = profileOf(store.personalInfo ?? {})
    const profile = await withChanges(opened, { ...opened, userName: name })
    await whileWaiting(serviceAccountSetUpdateServiceAccountTransferEndByAccountData(profile))
    enteredName.value = name
    await whileWaiting(accountPersonalInfo()).catch(() => undefined) // the name is saved either way
    return () => $showToast(t('VoteResult.SyncSuccess'))
  })

  const { run: editName } = useAction(async () => {
    const answer = await showPrompt({
      title: t('VoteResult.Name'),
      message: t('VoteResult.InsertName'),
      ok: t('General.Confirm'),
    })
    const name = answer.outcome === 'ok' ? answer.text.replace(/[\r\n]/g, '') : ''
    if (!name || name === userName.value) return
    await $confirm(
      { confirmText: t('VoteResult.ConfirmText'), confirmButton: t('General.Yes'), cancelButton: t('General.No') },
      () => savePersonalInfo(name),
      () => (enteredName.value = name),
    )
  })

  return { userName, editName }
}
