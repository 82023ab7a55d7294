import { computed, ref } from 'vue'
import { readMembership, type LoginType, type PersonalInfo } from '../session/membership'
import { memberState, state } from './state'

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
  const [addressInfo, setAddressInfo] = memberState<SavedAddress[] | null>(null)
  const [invoiceInfo, setInvoiceInfo] = memberState<InvoiceSettings | null>(null)
  const [bonusInfo, setBonusInfo] = memberState<BonusInfo | null>(null)
  const bonusSum = computed(() => bonusInfo.value?.BonusSum ?? 0)
  const [isGuestMember, setIsGuestMember] = memberState(false)
  const [hasCheckedGuestMember, setHasCheckedGuestMember] = memberState(false)
  const [openTabletAndLogin, setOpenTabletAndLogin] = state(false)
  const [hasOrderIsQuotedAndUnread, setHasOrderIsQuotedAndUnread] = memberState<boolean | null>(null)
  const [hasNotFillGameGiftInfo] = memberState(false)

  /** Updates the sign-in state from the stored record. */
  function setLoginStatus() {
    loginType.value = readMembership()?.loginType ?? null
    loginStatus.value = Boolean(loginType.value)
  }

  function setPersonalInfo() {
    personalInfo.value = readMembership()?.personalInfo ?? null
  }

  const [guestPurchase] = memberState<GuestPurchase>(noPurchase)
  const setIsCheckoutPageLogin = (value: boolean) => (guestPurchase.value.isCheckoutPageLogin = value)
  const setGoCheckoutPageLogin = (value: boolean) => (guestPurchase.value.goCheckoutPageLogin = value)
  const setCreateGuestAccountData = (value: GuestPurchase['createGuestAccountData']) =>
    (guestPurchase.value.createGuestAccountData = value)
  const setGeustPurchaseOrderStatus = (value: GuestPurchase['orderSuccess']) =>
    (guestPurchase.value.orderSuccess = value)
  const clearGeustPurchaseOrderStatus = () => setGeustPurchaseOrderStatus(noOrder)
  const clearGeustPurchaseData = () => (guestPurchase.value = { ...noPurchase })

  return {
    loginStatus,
    loginType,
    setLoginStatus,
    personalInfo,
    setPersonalInfo,
    addressInfo,
    setAddressInfo,
    invoiceInfo,
    setInvoiceInfo,
    bonusInfo,
    setBonusInfo,
    bonusSum,
    isGuestMember,
    setIsGuestMember,
    hasCheckedGuestMember,
    setHasCheckedGuestMember,
    openTabletAndLogin,
    setOpenTabletAndLogin,
    hasOrderIsQuotedAndUnread,
    setHasOrderIsQuotedAndUnread,
    hasNotFillGameGiftInfo,
    guestPurchase,
    setIsCheckoutPageLogin,
    setGoCheckoutPageLogin,
    setCreateGuestAccountData,
    setGeustPurchaseOrderStatus,
    clearGeustPurchaseOrderStatus,
    clearGeustPurchaseData,
  }
}
