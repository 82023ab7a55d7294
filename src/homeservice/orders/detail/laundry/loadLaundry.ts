import { listOf } from '@/base/data'
import { laundryGetOrderLaundryDetailStatusProgressBar } from '@/backend/endpoints/logistics'
import { dataOf } from '@/backend/http'
import type { LaundryRecords, LoadedOrder } from '../records'
import { laundryOverview } from './laundryRules'

export async function loadLaundry({ orderId, orderDetailData }: LoadedOrder): Promise<LaundryRecords> {
  if (orderDetailData.CustomerOrders.ServiceProcessMode?.Mode !== 'Laundry')
    return { laundryProgressOverview: [], laundryProgressData: [] }
  const progress = dataOf(await laundryGetOrderLaundryDetailStatusProgressBar({ OrderId: orderId }))
  return {
    laundryProgressOverview: laundryOverview(orderDetailData, progress),
    laundryProgressData: listOf(progress.ProgressBars),
  }
}
