import type { LaundryRecords, LoadedOrder } from '../records'

export const loadLaundry: (order: LoadedOrder) => Promise<LaundryRecords> = () =>
  Promise.resolve({ laundryProgressOverview: [], laundryProgressData: [] })
