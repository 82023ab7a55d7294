import { timeOf } from '@/base/dates'
import { smartLockerContractInfo, type LockerParcels, type LockerResult } from '@/backend/endpoints/smartLockers'
import { memberState, shared } from '@/backend/store/state'

/** Parcels collected from a smart locker, and whether the community's locker contract is valid. */
export const useSmartLockerStore = shared(() => {
  const [smartLockerPostalListData, setPostalListData] = memberState<
    Record<'successList' | 'failList', LockerParcels[]>
  >({
    successList: [],
    failList: [],
  })
  let endNotice = () => {}

  /** `markAsRead` is called once somebody has left the page that shows them. */
  function setPostalListFromLocker({ Success, Fail }: LockerResult, markAsRead = () => {}) {
    setPostalListData({ successList: Success ?? [], failList: Fail ?? [] })
    endNotice = markAsRead
  }

  /** null until it is known */
  const [smartLockerContractIsValid, setSmartLockerContractIsValid] = memberState<boolean | null>(null)

  let asked = ''

  /** Rejects if the request fails: that says nothing about the contract. Only the latest response is used. */
  async function fetchSmartLockerContractInfo(CommunityId: string) {
    asked = CommunityId
    const end = (await smartLockerContractInfo({ CommunityId })).Data?.CurrentContract?.EndTime
    if (asked === CommunityId) setSmartLockerContractIsValid(timeOf(end) >= Date.now())
  }

  return {
    smartLockerPostalListData,
    setPostalListFromLocker,
    markPostalListAsRead: () => endNotice(),
    smartLockerContractIsValid,
    setSmartLockerContractIsValid,
    fetchSmartLockerContractInfo,
  }
})
