import { defineStore } from 'pinia'
import { memberRef } from '@/backend/store/state'

/** What the list of community stores hands to the detail page. */
export const useCommunityStoreData = defineStore('communityStoreData', () => {
  const storeData = memberRef({ detailId: '', comId: '' })
  return { storeData }
})
