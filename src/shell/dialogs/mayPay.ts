import { forgetPayment, sentPayment } from '@/backend/cache/sentPayments'
import { t } from '@/i18n/messages'
import { $confirmToStay } from './dialogs'

/** Asks, once, before the user pays again what may have been paid. Resolves to whether to go on. */
export async function mayPay(key: string, due: number) {
  if (!sentPayment(key, due)) return true
  let paysAgain = false as boolean
  await $confirmToStay(
    {
      title: t('General.PayAgainTitle'),
      text: t('General.PayAgainText'),
      stay: t('General.Cancel'),
      leave: t('General.PayAgain'),
    },
    () => (paysAgain = true),
  )
  if (paysAgain) forgetPayment(key)
  return paysAgain
}
