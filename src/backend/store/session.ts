/*
 * Holds the sign-in state, the member's data and a guest's purchase as reactive fields. The
 * sign-in state and the personal info are copies of the stored membership record and don't follow
 * it by themselves: `setLoginStatus` and `setPersonalInfo` must run after the record changes. The
 * `memberRef` fields go back to their initial values when `clearMemberState` runs, while the plain
 * refs, such as `openTabletAndLogin`, keep theirs.
 */
import { computed, ref } from 'vue'
import { readMembership, type LoginType, type PersonalInfo } from '../session/membership'
import { memberRef } from './state'

const noOrder = { status: false, serviceId: null, orderId: null }
const noPurchase = {
  isCheckoutPageLogin: false,
  goCheckoutPageLogin: false,
  createGuestAccountData: null,
  orderSuccess: noOrder,
}

interface GuestPurchase {
  isCheckoutPageLogin: boolean
  goCheckoutPageLogin: boolean
  createGuestAccountData: { Phone: string; Code: string; VerificationCode: string } | null
  orderSuccess: { status: boolean; serviceId: string | null; orderId: string | null }
}

/** An entry of the member's address book. */
export interface SavedAddress {
  Id: number
  Name: string
  Phone: string
  PostNumber: string
  City: string
  Area: string
  Address: string
  /** 1 for the default address of orders. */
  IsDefault: 0 | 1 | -1
}

/** The member's e-invoice settings. */
export interface InvoiceSettings {
  /** 1 personal, 2 company, 3 donation, 4 mobile barcode */
  DefaultInvoiceType: 1 | 2 | 3 | 4 | null
  Personal: { Email: string } | null
  Company: { Email: string; TaxIDNumber: string } | null
  Donate: { NPOBAN: string } | null
  Carrier: { Code: string } | null
}

/** The member's points and their expiry dates. */
export interface BonusInfo {
  BonusSum: number
  Bonus: { ValidDate: string; Value: number }[]
}

/** The sign-in state and the member's data. */
export function sessionState() {
  const loginStatus = ref(false)
  const loginType = ref<LoginType | null>(null)
  const personalInfo = ref<PersonalInfo | null>(null)
  const addressInfo = memberRef<SavedAddress[] | null>(null)
  const invoiceInfo = memberRef<InvoiceSettings | null>(null)
  const bonusInfo = memberRef<BonusInfo | null>(null)
  // Follows `bonusInfo`, so it needs no reset of its own: once sign-out sets that to null, the sum
  // is 0.
  const bonusSum = computed(() => bonusInfo.value?.BonusSum ?? 0)
  const isGuestMember = memberRef(false)
  const hasCheckedGuestMember = memberRef(false)
  const openTabletAndLogin = ref(false)
  const hasOrderIsQuotedAndUnread = memberRef<boolean | null>(null)
  const hasNotFillGameGiftInfo = memberRef(false)

  /** Updates the sign-in state from the stored record. */
  function setLoginStatus() {
    loginType.value = readMembership()?.loginType ?? null
    // Derived from the type just read, so the two agree after each call: no record, or one without
    // a type, means signed out.
    loginStatus.value = Boolean(loginType.value)
  }

  // Reads the record separately from `setLoginStatus`, so a change of both needs both calls.
  // Without a record the info becomes null.
  function setPersonalInfo() {
    personalInfo.value = readMembership()?.personalInfo ?? null
  }

  const guestPurchase = memberRef<GuestPurchase>(noPurchase)
  // Replaces only the order's outcome; the login flags and the guest's account data stay.
  const clearGeustPurchaseOrderStatus = () => (guestPurchase.value.orderSuccess = noOrder)
  const clearGeustPurchaseData = () => (guestPurchase.value = { ...noPurchase })

  return {
    loginStatus,
    loginType,
    setLoginStatus,
    personalInfo,
    setPersonalInfo,
    addressInfo,
    invoiceInfo,
    bonusInfo,
    bonusSum,
    isGuestMember,
    hasCheckedGuestMember,
    openTabletAndLogin,
    hasOrderIsQuotedAndUnread,
    hasNotFillGameGiftInfo,
    guestPurchase,
    clearGeustPurchaseOrderStatus,
    clearGeustPurchaseData,
  }
}
