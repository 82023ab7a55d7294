import { paymentTappayAlertRecordCheckIsOpen } from '@/backend/endpoints/orderPayments'
import { requireSuccess } from '@/backend/http'
import { useServiceStore } from '../../../service'

const minute = 60_000
/** How long an answer counts. */
const validity = { on: 10 * minute, off: 30 * minute }

/** Whether the banks are known to be busy, so that card payments may fail. A failed request counts as no. */
export async function areBanksBusy(now = Date.now()) {
  const { tappayAlertSaveTime, setTappayAlertSaveTime } = useServiceStore()
  if (tappayAlertSaveTime.time && now < tappayAlertSaveTime.time) return tappayAlertSaveTime.isOpen
  const isOpen = await paymentTappayAlertRecordCheckIsOpen()
    .then((answer) => requireSuccess(answer) === true)
    .catch(() => false)
  setTappayAlertSaveTime({ time: now + (isOpen ? validity.on : validity.off), isOpen })
  return isOpen
}
