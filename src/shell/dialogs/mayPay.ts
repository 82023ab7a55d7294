import { forgetPayment, sentPayment } from '@/backend/cache/sentPayments'
import { t } from '@/i18n/messages'
import { confirmAndWait } from './dialogs'

/** Asks, once, before the user pays again what may have been paid. Resolves to whether to go on. */
export async function mayPay(key: string, due: number) {
  if (!sentPayment(key, due)) return true
  const paysAgain = await confirmAndWait({
    confirmTitle: t('General.PayAgainTitle'),
    confirmText: t('General.PayAgainText'),
    confirmButton: t('General.PayAgain'),
  })
  if (paysAgain) forgetPayment(key)
  return paysAgain
}
