import { timeOf } from '@/base/formats'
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
  const setPostalListFromLocker = ({ Success, Fail }: LockerResult) =>
    setPostalListData({ successList: Success ?? [], failList: Fail ?? [] })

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
    smartLockerContractIsValid,
    setSmartLockerContractIsValid,
    fetchSmartLockerContractInfo,
  }
})
