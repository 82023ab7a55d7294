import { paymentTappayAlertRecordCheckIsOpen } from '@/backend/endpoints/orderPayments'
import { askHost } from '@/backend/http'
import { useServiceStore } from '../../../serviceStore'

const minute = 60_000
/** How long an answer counts. */
const validity = { on: 10 * minute, off: 30 * minute }

/** Whether the banks are known to be busy, so that card payments may fail. */
export async function areBanksBusy(now = Date.now()) {
  const store = useServiceStore()
  const { time, isOpen } = store.tappayAlertSaveTime
  if (time && now < time) return isOpen
  const isUnknown = () => false // and asked again at the next payment
  return askHost(paymentTappayAlertRecordCheckIsOpen(), {
    yes({ Data }) {
      const isOpen = Data === true
      store.tappayAlertSaveTime = { time: now + (isOpen ? validity.on : validity.off), isOpen }
      return isOpen
    },
    no: isUnknown,
    unknown: isUnknown,
  })
}
