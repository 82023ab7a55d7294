import { expect, it } from 'vitest'
import { useChargeStart } from './backend/cache/runningCharge'
import { useChargingStore } from './backend/live/publicConnectors'
import { $logout } from './backend/session/signOut'
import { useAppStore } from './backend/store/appStore'
import { useCommunityHubStore } from './community/communityHubStore'
import { useInviteFamilyStore } from './community/households/inviteFamilyStore'
import { useNoticeStore } from './community/notices/noticeStore'
import { useFacilityStore } from './community/services/facilities/facilityStore'
import { useOrderFoodStore } from './community/services/meals/orderFood'
import { useSmartLockerStore } from './community/services/parcels/lockers/smartLocker'
import { useOrderDraftStore } from './homeservice/parts/orderDraft'
import { useServiceStore } from './homeservice/serviceStore'
import { useBankFeeStore } from './payments/bankFees/bankFeeStore'
import { useBillStore } from './payments/bills/billStore'
import { useGameStore } from './rewards/gameStore'
import { useCommunityStoreData } from './shops/community/communityStoreData'

/** What is the same for every member. */
const kept = ['tappayAlertSaveTime', 'activityMascotStatus']

function fill({ $state }: { $state: object }) {
  const fields = Object.keys($state).filter((name) => !kept.includes(name))
  for (const name of fields) Object.assign($state, { [name]: [`${name} of the former member`] })
  return fields.length
}

it.each(
  Object.entries({
    useBankFeeStore,
    useBillStore,
    useChargeStart,
    useChargingStore,
    useCommunityHubStore,
    useCommunityStoreData,
    useFacilityStore,
    useGameStore,
    useInviteFamilyStore,
    useNoticeStore,
    useOrderDraftStore,
    useOrderFoodStore,
    useServiceStore,
    useSmartLockerStore,
  }),
)('a sign-out resets every field of %s', (_, useStore) => {
  const store = useStore()
  const initial = JSON.stringify(store.$state)
  expect(fill(store)).toBeGreaterThan(0)
  $logout()
  expect(JSON.stringify(store.$state)).toBe(initial)
})

it('clears the order with the service that it is for', () => {
  const draft = useOrderDraftStore()
  fill(draft)
  useAppStore().clearServiceDataAllData()
  expect(draft).toMatchObject({ orderData: null, orderConfirmData: null, orderDetail: null })
})
