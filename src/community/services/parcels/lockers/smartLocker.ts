import { defineStore } from 'pinia'
import { timeOf } from '@/base/dates'
import { smartLockerContractInfo, type LockerParcels, type LockerResult } from '@/backend/endpoints/smartLockers'
import { memberRef } from '@/backend/store/state'

/** Parcels collected from a smart locker, and whether the community's locker contract is valid. */
export const useSmartLockerStore = defineStore('smartLocker', () => {
  const smartLockerPostalListData = memberRef<Record<'successList' | 'failList', LockerParcels[]>>({
    successList: [],
    failList: [],
  })
  let endNotice = () => {}

  /** `markAsRead` is called once somebody has left the page that shows them. */
  function setPostalListFromLocker({ Success, Fail }: LockerResult, markAsRead = () => {}) {
    smartLockerPostalListData.value = { successList: Success ?? [], failList: Fail ?? [] }
    endNotice = markAsRead
  }

  /** null until it is known */
  const smartLockerContractIsValid = memberRef<boolean | null>(null)

  let asked = ''

  /** Rejects if the request fails: that says nothing about the contract. Only the latest response is used. */
  async function fetchSmartLockerContractInfo(CommunityId: string) {
    asked = CommunityId
    const end = (await smartLockerContractInfo({ CommunityId })).Data?.CurrentContract?.EndTime
    if (asked === CommunityId) smartLockerContractIsValid.value = timeOf(end) >= Date.now()
  }

  return {
    smartLockerPostalListData,
    setPostalListFromLocker,
    markPostalListAsRead: () => endNotice(),
    smartLockerContractIsValid,
    fetchSmartLockerContractInfo,
  }
})
