import { orderGetAppointedStoreData, orderGetOrderInfo } from '@/backend/endpoints/orders'
import { dataOf } from '@/backend/http'
import type { OrderSummary } from '@/backend/records/orders'
import { formatDate } from '@/base/dates'
import { listOf } from '@/base/data'
import { doneStages } from '@/homeservice/orders/stages'
import { t } from './texts'

const rows = 30

/** When the plan is valid; empty if it isn't active. */
async function periodOf({ order_id: orderId, process_id }: OrderSummary) {
  if (!doneStages.includes(process_id)) return ''
  const plan = (await orderGetAppointedStoreData({ orderId }).catch(() => null))?.Data
  if (!plan) return ''
  const [start = '', due = ''] = [plan.Start, plan.Due].map((date) => formatDate(date, 'YYYY/MM/DD'))
  return t('General.DateRange', { start, due })
}

const readOrders = async (page: number) => listOf(dataOf(await orderGetOrderInfo({ page, rows })).Orders)

/** Pages of the member's orders, reduced to those of partner store plans. Few are, so three are read at once after the first. */
export async function readStorePlans(page = 1) {
  const pages = page === 1 ? [page] : [page, page + 1, page + 2]
  const orders = (await Promise.all(pages.map(readOrders))).flat()
  const plans = orders.filter(({ ServiceProcessMode }) => ServiceProcessMode?.Mode === 'AppointedStore')
  const items = await Promise.all(plans.map(async (order) => ({ ...order, period: await periodOf(order) })))
  return { items, next: orders.length < rows * pages.length ? null : page + pages.length }
}
