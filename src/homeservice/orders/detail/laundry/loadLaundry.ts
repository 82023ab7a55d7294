/*
 * Reads how far the laundry has got with an order, and returns the counts for the overview and the
 * progress of the single items.
 */
import { listOf } from '@/base/data'
import { laundryGetOrderLaundryDetailStatusProgressBar } from '@/backend/endpoints/logistics'
import { dataOf } from '@/backend/http'
import type { LaundryRecords, OrderHead } from '../records'
import { laundryOverview } from './laundryRules'

export async function loadLaundry({ orderId, orderDetailData }: OrderHead): Promise<LaundryRecords> {
  // Other orders, and those without a process mode, get empty lists without a request.
  if (orderDetailData.CustomerOrders.ServiceProcessMode?.Mode !== 'Laundry')
    return { laundryProgressOverview: [], laundryProgressData: [] }
  const progress = dataOf(await laundryGetOrderLaundryDetailStatusProgressBar({ OrderId: orderId }))
  return {
    laundryProgressOverview: laundryOverview(orderDetailData, progress),
    laundryProgressData: listOf(progress.ProgressBars),
  }
}
