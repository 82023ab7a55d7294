import { $confirm } from '@/shell/dialogs/dialogs'
import { t } from './texts'

/** Asks before a half-filled form is discarded. */
export const confirmDiscard = () =>
  $confirm({ confirmText: t('ProfileAddressEdit.AbortAlert'), confirmButton: t('General.Abort') })
