import { computed, ref } from 'vue'
import type { FeeOption, Service } from '@/backend/records/services'
import { carrierOf } from '../parts/orderSteps'
import { feeLinesOf } from './composition'
import type { Household, Street } from './households'
import type { CheckoutForm } from './snapshot'

/** The chosen household, and the fees for meeting the courier there. */
export function useHousehold(service: Service, choices: CheckoutForm['orderTempData']) {
  /** Null until it has been loaded. */
  const communityInfo = ref<Household[] | null>(null)
  const pickupFee = ref<FeeOption | null>(null)

  const isChosen = ({ TabletId }: Household) => String(TabletId) === String(choices.selectTabletId)
  const selectedCom = computed(() => communityInfo.value?.find((household) => household.able && isChosen(household)))

  function selectCommunity(household: Household, street: Street | null = null) {
    if (!isChosen(household)) choices.contactService = false
    choices.selectTabletId = household.TabletId
    choices.selectedStreet = street
  }

  const contactFlag = computed(() => Boolean(selectedCom.value?.HasContactFlag))
  const payForContactFlag = computed(
    () => carrierOf(service) === 'KTJLogistic' && Boolean(selectedCom.value?.PayForContactFlag),
  )
  const contactService = computed(() => payForContactFlag.value && (contactFlag.value || choices.contactService))
  const showContactFeeInOptionList = computed(
    () => pickupFee.value !== null && (contactFlag.value || choices.contactPickupChecked),
  )

  const contactFees = () => (contactService.value ? (selectedCom.value?.ContactFlagPriceOptionList ?? []) : [])
  const pickupFees = () => (showContactFeeInOptionList.value && pickupFee.value ? [pickupFee.value] : [])

  return {
    communityInfo,
    selectedCom,
    selectCommunity,
    pickupFee,
    /** The management office can't hold parcels. */
    contactFlag,
    payForContactFlag,
    /** The paid meeting with the parcel courier applies, by choice or because the office can't hold parcels. */
    contactService,
    /** The pick-up fee applies. */
    showContactFeeInOptionList,
    fees: computed(() => [...contactFees(), ...pickupFees()]),
    feeLines: computed(() => feeLinesOf(contactFees(), pickupFees())),
  }
}
