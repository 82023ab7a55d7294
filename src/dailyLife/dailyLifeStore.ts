import type { Resource, StageInfo } from '@/backend/endpoints/dailyLife'
import { merging, shared, state } from '@/backend/store/state'

interface ResourceData {
  list: Resource[] | null
  type: { id: number; name: string }[] | null
}

/** Public data that is kept for the run: the tools with their types, and the winning invoice numbers. */
export const useDailyLifeStore = shared(() => {
  const [resourceData, setResource] = merging(state<ResourceData>({ list: null, type: null }))
  const [zoduzavoInvoiceData, setZoduzavoInvoiceData] = state<{ NewInfo?: StageInfo; LastInfo?: StageInfo }>({})

  return {
    resourceData,
    setResourceListData: (list: ResourceData['list']) => setResource({ list }),
    setResourceTypeData: (type: ResourceData['type']) => setResource({ type }),
    zoduzavoInvoiceData,
    setZoduzavoInvoiceData,
  }
})
