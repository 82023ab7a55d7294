import { forgetPayment, sentPayment } from '@/backend/cache/sentPayments'
import { t } from '@/i18n/messages'
import { wantsToLeave } from './dialogs'

const confirmRepeat = (title: string, text: string, leave: string) =>
  wantsToLeave({ title, text, stay: t('General.Cancel'), leave })

/** Asks, once, before the user pays again what may have been paid. Resolves to whether to go on. */
export async function mayPay(key: string | string[], due: number) {
  const keys = [key].flat()
  if (!keys.some((each) => sentPayment(each, due))) return true
  const paysAgain = await confirmRepeat(t('General.PayAgainTitle'), t('General.PayAgainText'), t('General.PayAgain'))
  if (paysAgain) keys.forEach(forgetPayment)
  return paysAgain
}

/** Asks before another order or booking, if `untilAnswered` knows of one that got no response. */
export const maySendAgain = async (key: string) =>
  !sentPayment(key, 0) || confirmRepeat(t('General.SendAgainTitle'), t('General.SendAgainText'), t('General.SendAgain'))
