import { defineStore } from 'pinia'
import { memberRef } from '@/backend/store/state'
import type { Bill } from './bill'

export const useBillStore = defineStore('bill', () => {
  /** The bill that a detail page hands to its payment method page. */
  const billDetail = memberRef<Bill | null>(null)

  /** The handed-over bill, if it is this one. The two hosts may use the same id. */
  const findBill = (origin: Bill['origin'], id?: string) =>
    billDetail.value?.origin === origin && billDetail.value.id === id ? billDetail.value : null

  return { billDetail, findBill }
})
