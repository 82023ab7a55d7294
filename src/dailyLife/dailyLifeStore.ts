import { defineStore } from 'pinia'
import { ref } from 'vue'
import type { Resource, StageInfo } from '@/backend/endpoints/dailyLife'

interface ResourceData {
  list: Resource[] | null
  type: { id: number; name: string }[] | null
}

/** Public data that is kept for the run: the tools with their types, and the winning invoice numbers. */
export const useDailyLifeStore = defineStore('dailyLife', () => {
  const resourceData = ref<ResourceData>({ list: null, type: null })
  const zoduzavoInvoiceData = ref<{ NewInfo?: StageInfo; LastInfo?: StageInfo }>({})
  return { resourceData, zoduzavoInvoiceData }
})
