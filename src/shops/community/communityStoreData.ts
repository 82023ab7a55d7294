import { memberState, merging, shared } from '@/backend/store/state'

/** What the list of community stores hands to the detail page. */
export const useCommunityStoreData = shared(() => {
  const [storeData, setStoreData] = merging(memberState({ detailId: '', comId: '' }))
  return { storeData, setStoreData }
})
