import { errorCode } from '@/backend/http'
import { t } from '../texts'

interface ParcelResult {
  StatusCode: number
  CancelSuccess: boolean
}

const [driverSent, alreadyCollected] = [406, 407]
const [refusedByKTJ, refusedByTCat] = [500010, 500502]

/** What to tell about an order of which only some parcels were cancelled. */
export function partialFailure(parcels: ParcelResult[]) {
  const hasDriver = parcels.some(
    ({ StatusCode, CancelSuccess }) => StatusCode === alreadyCollected || (StatusCode === driverSent && !CancelSuccess),
  )
  return {
    title: t('ServiceOrderDetail.CancelOrderFailTitle2'),
    text: t(`ServiceOrderDetail.CancelOrderFailText${hasDriver ? 2 : 3}`),
    callsCarrier: false,
  }
}

/** What to tell about an order that couldn't be cancelled. */
export function cancelFailure(error: unknown) {
  const code = errorCode(error)
  const number = code === refusedByTCat ? 4 : code === refusedByKTJ ? 5 : 1
  return {
    title: t('ServiceOrderDetail.CancelOrderFailTitle1'),
    text: t(`ServiceOrderDetail.CancelOrderFailText${number}`),
    callsCarrier: code === refusedByKTJ,
  }
}
