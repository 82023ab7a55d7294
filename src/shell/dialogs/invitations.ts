import { t } from '@/i18n/messages'
import { $confirm } from './dialogs'
import { loginScreenOpen } from '../router/screens'
import { backPage, openPage } from '../router/views'

/** For features that need a household when there is none: offers to activate one. */
export async function $noCommunityConfirm(onConfirm: () => unknown = () => openPage('barcode')) {
  const question = {
    confirmTitle: t('General.CommunityOnlyTitle'),
    confirmText: t('General.CommunityOnlyBody'),
    confirmButton: t('General.CommunityOnlyButton'),
  }
  if (await $confirm(question)) await onConfirm()
}

/** For members-only features: offers to sign in. With `goBack`, declining leaves the page. */
export const membershipConfirm = (goBack = false) =>
  $confirm(
    {
      confirmTitle: t('General.SignUpLogInAccount'),
      confirmText: t('General.MemberOnlyJoinNow'),
      confirmButton: t('General.SignUpLogIn'),
      cancelButton: t('General.NotNow'),
    },
    () => loginScreenOpen(),
    () => goBack && backPage(),
  )
