import { computed, ref, watch } from 'vue'
import { accountPersonalInfo } from '@/backend/endpoints/account'
import { serviceAccountSetUpdateServiceAccountTransferEndByAccountData } from '@/backend/endpoints/memberAccounts'
import { requireSuccess } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { showPrompt } from '@/device/dialogs/dialogs'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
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

  const { run: savePersonalInfo } = useAction(
    async (name: string) => {
      const { Birthday, Gender } = store.personalInfo ?? {}
      const profile = { userName: name, birthday: Birthday?.slice(0, 10) ?? '', gender: String(Gender || '') }
      requireSuccess(await serviceAccountSetUpdateServiceAccountTransferEndByAccountData(profile))
      enteredName.value = name
      await accountPersonalInfo().catch(() => undefined) // the name is saved either way
      return () => $showToast(t('VoteResult.SyncSuccess'))
    },
    { spinner: true },
  )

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
