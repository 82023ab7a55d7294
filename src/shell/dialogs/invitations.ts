import { t } from '@/i18n/messages'
import { $confirm } from './dialogs'
import { loginScreenOpen } from '../router/screens'
import { backPage, openPage } from '../router/views'

/** A feature needs a household, and there is none: offers to activate one. */
export const $noCommunityConfirm = (onConfirm: () => unknown = () => openPage('barcode')) =>
  $confirm(
    {
      confirmTitle: t('General.CommunityOnlyTitle'),
      confirmText: t('General.CommunityOnlyBody'),
      confirmButton: t('General.CommunityOnlyButton'),
    },
    onConfirm,
  )

/** A feature is for members: offers to sign in. A page that is of no use to anybody else goes back on a no. */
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
