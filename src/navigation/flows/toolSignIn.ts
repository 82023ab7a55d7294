import { $confirm } from '@/shell/dialogs/dialogs'
import { loginScreenOpen } from '@/shell/router/screens'
import { t } from '../texts'

/** Offers a visitor to sign in for a community tool that is for members only. */
export async function askToSignInForTool() {
  const question = {
    confirmTitle: t('CommunityMain.LoginRequiredTitle'),
    confirmText: t('CommunityMain.LoginRequiredText'),
    confirmButton: t('CommunityMain.LoginRequiredConfirm'),
    cancelButton: t('General.NotNow'),
  }
  if (await $confirm(question)) await loginScreenOpen()
}
