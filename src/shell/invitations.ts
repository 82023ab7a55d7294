import { t } from '@/i18n/messages'
import { $confirm } from './dialogs'
import { openPage } from './views'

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
