/*
 * Merges what was typed for an order with the account data, the selected address and the community
 * address into one buyer and one receiver. The results are computed from the shared choices object
 * and the app store, so an edit of userInput shows in them at once. Texts fall back field by
 * field, while postal code, city and district are taken together from one source.
 */
import { computed, ref, watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import type { SavedAddress } from '@/backend/store/session'
import type { CheckoutForm, Place, TextInput } from './snapshot'

const noPlace: Place = { post_id: '', city: '', area: '' }
const isComplete = (place?: Partial<Place> | null): place is Place =>
  Boolean(place?.post_id && place.city && place.area)
const placeOf = ({ PostNumber, City, Area }: SavedAddress) => ({ post_id: PostNumber, city: City, area: Area })
const addressOf = (entry: SavedAddress) => ({ ...placeOf(entry), detailedAddress: entry.Address })

/**
 * The buyer and the receiver. Each value is what the user typed for this order, else what the profile, the address book or
 * the default community gives.
 */
export function usePeople(choices: CheckoutForm['orderTempData']) {
  const store = useAppStore()
  const { userInput } = choices
  const currentComInfo = ref<(Place & { detailedAddress: string }) | null>(null)
  /** The street and its district always come from one source. */
  const knownAddress = computed(() =>
    choices.selectedAddress ? addressOf(choices.selectedAddress) : currentComInfo.value,
  )

  const member = computed(() => (store.loginStatus ? store.personalInfo : null))
  const guest = computed(() => (store.loginStatus ? null : store.guestPurchase.createGuestAccountData))

  // The receiver doesn't fall back to the buyer: without a selected address, the receiver's name
  // and phone are empty.
  function fallbackOf(field: TextInput) {
    const { Name, Phone } = choices.selectedAddress ?? {}
    const fallbacks = {
      buyerName: member.value?.Name,
      receiverName: Name,
      receiverPhone: Phone,
      receiverDetailedAddress: knownAddress.value?.detailedAddress,
    }
    return fallbacks[field] ?? ''
  }

  // An emptied field holds '' and stays empty while the user edits, since ?? falls back for null
  // or undefined alone.
  const textOf = (field: TextInput) => userInput[field] ?? fallbackOf(field)

  /** Refills a field that the user has emptied. */
  function validateInput(field: TextInput) {
    if (userInput[field] === '') userInput[field] = fallbackOf(field)
  }

  const place = computed(() => {
    // A typed city without a district is skipped as a whole in favour of the known address, so
    // parts of two places don't mix.
    const { post_id, city, area } = [userInput, knownAddress.value].find(isComplete) ?? noPlace
    return { post_id, city, area }
  })

  const buyer = computed(() => ({
    Name: textOf('buyerName'),
    Phone: guest.value?.Phone ?? member.value?.Phone ?? '',
    Gender: String(member.value?.Gender ?? ''),
    Birthday: member.value?.Birthday ?? '0001-01-01',
  }))
  // For a guest, the account data and a phone are enough; a member's phone also needs
  // HasValidationPhone.
  const isPhoneVerified = computed(() =>
    Boolean(buyer.value.Phone && (guest.value ?? member.value?.HasValidationPhone)),
  )

  const receiver = computed(() => ({
    Name: textOf('receiverName'),
    Phone: textOf('receiverPhone'),
    Address: textOf('receiverDetailedAddress'),
    PostNumber: place.value.post_id,
    City: place.value.city,
    Area: place.value.area,
  }))

  const canSyncInfo = computed(() => Boolean(buyer.value.Name || choices.selectedAddress?.Phone))
  // The phones may differ while the buyer's phone is unverified.
  const syncIsEqual = () =>
    canSyncInfo.value &&
    receiver.value.Name === buyer.value.Name &&
    (!isPhoneVerified.value || receiver.value.Phone === buyer.value.Phone)

  const isSynced = ref(false)
  /** The box "same as the buyer". It clears itself when the two no longer match. */
  const syncBuyerInfo = computed({
    get: () => isSynced.value,
    set(isTicked) {
      isSynced.value = isTicked
      if (!isTicked) return
      userInput.receiverName = buyer.value.Name
      // A missing buyer phone must not wipe the phone that the receiver already has.
      if (buyer.value.Phone) userInput.receiverPhone = buyer.value.Phone
    },
  })
  // This can clear the tick but not set it: values that happen to match leave an unticked box
  // alone.
  watch(syncIsEqual, (isEqual) => (isSynced.value &&= isEqual))

  function selectAddress(entry: SavedAddress) {
    choices.selectedAddress = entry
    const { Name, Phone, Address } = entry
    // Copying the entry into userInput replaces earlier receiver texts, which would otherwise win
    // over the address in textOf and place.
    Object.assign(userInput, placeOf(entry), {
      receiverName: Name,
      receiverPhone: Phone,
      receiverDetailedAddress: Address,
    })
  }

  return {
    buyer,
    /** The member's profile has another name than the one that was typed. */
    isBuyerChanged: computed(() => store.loginStatus && buyer.value.Name !== (member.value?.Name ?? '')),
    isGuestPurchase: computed(() => guest.value !== null),
    isPhoneVerified,
    receiver,
    place,
    currentComInfo,
    userInput,
    textOf,
    validateInput,
    canSyncInfo,
    syncBuyerInfo,
    selectAddress,
  }
}
