import type { LoadedOrder, ParcelRecords } from '../records'

export function loadParcels(order: LoadedOrder): Promise<ParcelRecords> {
  const progress = order.orderDetailData.LogisticOrderServiceInfo?.ProgressDetailList ?? []
  return Promise.resolve({
    pickUpStatus: null,
    logistics: null,
    multiplePackageList: [],
    packageProgressOverview: progress,
  })
}
