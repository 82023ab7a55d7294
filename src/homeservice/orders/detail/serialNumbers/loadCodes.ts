import { orderSerialNumbers } from '@/backend/endpoints/orders'
import { askHost, dataOf } from '@/backend/http'
import { inServiceStage } from '../../stages'
import { paidStatuses } from '../orderFlags'
import type { LoadedOrder, OrderHead } from '../records'

type SerialNumbers = NonNullable<Awaited<ReturnType<typeof orderSerialNumbers>>['Data']>

/** The serial numbers of an order, masked. Null if it has none, "unknown" if the host can't say. */
export type OrderCodes = SerialNumbers | 'unknown' | null

const comesAsCodes = ({ ServiceProcessMode }: Pick<LoadedOrder['introData'], 'ServiceProcessMode'>) =>
  ServiceProcessMode?.Mode === 'SerialNumberProduct'

/** An order without any is refused. */
export const readCodes = (orderSn: string): Promise<OrderCodes> =>
  askHost(orderSerialNumbers({ orderSn }).then(dataOf), {
    yes: (codes) => codes,
    no: () => null,
    unknown: () => 'unknown',
  })

export async function loadCodes(
  { orderDetailData: { CustomerOrders: order } }: OrderHead,
  service: Promise<Pick<LoadedOrder, 'introData'>>,
) {
  if (!paidStatuses.includes(order.PaymentStatus.Id) || ![1, 2, inServiceStage].includes(order.process_id)) return null
  return comesAsCodes(order) || comesAsCodes((await service).introData) ? readCodes(order.order_sn) : null
}
