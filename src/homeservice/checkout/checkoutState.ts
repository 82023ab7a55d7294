import { computed, inject, reactive, ref, toRefs, watch, type InjectionKey } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { $cloneDeep, listOf, sum } from '@/base/data'
import type { SavedCard } from '@/backend/endpoints/account'
import type { Service } from '@/backend/records/services'
import { useAppStore } from '@/backend/store/appStore'
import { loginScreenOpen } from '@/shell/router/screens'
import { goesToHousehold } from '../coverage/coverage'
import { orderDiscountCalls } from '../discounts/discountCalls'
import { useDiscounts } from '../discounts/useDiscounts'
import { invoiceOrderFields } from '../invoice/invoiceRules'
import { orderTotals } from '../parts/money'
import { useOrderDraftStore, type OrderData } from '../parts/orderDraft'
import { carrierOf, isStillOrdered } from '../parts/orderSteps'
import { $getPaymentOption, canPayWith } from '../payment/payment'
import { isVendorConsultation } from '../serviceRecord'
import { composeOrder } from './composition'
import { householdAddress } from './households'
import { scrollToItem, type Warnings } from './checkoutSections'
import { newForm } from './snapshot'
import { useHousehold } from './useHousehold'
import { usePeople } from './usePeople'

const channelsWithReferrer = [3, 4, 5, 10, 13, 14]
/** A link with one of these channels and a referrer fixes both. */
const lockedChannels = ['3', '4', '10', '14']

function kindsOf(service: Service, order: OrderData) {
  const isPlatformConsultation = Boolean(order.isPlatformConsultation)
  const isConsultationService = isVendorConsultation(service) || isPlatformConsultation
  const isQuotationMode = service.NegotiateModeId === 2
  const processMode = service.ServiceProcessMode?.Mode
  const isOurInvoice = service.InvoiceSetting?.InvoiceResponsibilityId === 1
  return {
    isPlatformConsultation,
    isConsultationService,
    isQuotationMode,
    processMode,
    carrier: carrierOf(service),
    isAddressMode: service.serviceAddressMode?.id === 1,
    isHouseholdMode: goesToHousehold(service),
    showCodeDiscountArea: !isConsultationService && !isQuotationMode,
    showPhotos: service.CanUploadImage && !isPlatformConsultation,
    showInvoice: isOurInvoice && !isConsultationService,
    platformIssuesInvoice: isOurInvoice && processMode !== 'FamiLogistic',
  }
}

/**
 * The checkout's state: what the user entered, and everything that follows from it and from the draft. `introData`
 * and `orderData` are the store's own records; after a change in place, lines and totals follow.
 */
export function createCheckout(service: Service, order: OrderData) {
  const store = useAppStore()
  const draft = useOrderDraftStore()
  const introData = reactive(service)
  const orderData = ref(order)
  // The step before saves once more while it slides out.
  watch(
    () => draft.orderData,
    (saved) => saved && isStillOrdered(introData) && (orderData.value = saved),
    { flush: 'sync' },
  )

  const snapshot = $cloneDeep(draft.orderConfirmData)
  const { orderConfirmData, orderTempData, invoice } = snapshot ?? newForm(store.serviceReferral)
  const form = reactive({ orderConfirmData, orderTempData, invoice })
  const kinds = kindsOf(introData, order)
  const people = usePeople(form.orderTempData)
  const household = useHousehold(introData, form.orderTempData)

  const categories = computed(() => orderData.value.optionData?.category ?? [])
  const selectedPromotionList = computed(() => {
    const promotions = introData.has_promotion ? listOf(orderData.value.optionData?.selectedPromotionData) : []
    return promotions.filter(({ totalDiscount }) => totalDiscount)
  })
  const totals = computed(() => orderTotals(categories.value, selectedPromotionList.value))
  const priceTotal = computed(() => totals.value.priceTotal + sum(household.fees.value.map(({ Price }) => Price)))

  /** Whom the vendor calls, and where the service takes place. */
  const serviceContact = computed(() => {
    const { Name, Phone: phone } = people.buyer.value
    if (isVendorConsultation(introData)) return { name: Name, phone }
    if (kinds.isAddressMode) {
      const to = people.receiver.value
      const phones = to.Phone.startsWith('09') ? { phone: to.Phone, tel: '' } : { phone, tel: to.Phone }
      return { name: to.Name.trim(), ...phones, ...people.place.value, address: to.Address.trim() }
    }
    const home = household.selectedCom.value
    if (!home) return {}
    const address = householdAddress(home, form.orderTempData.selectedStreet)
    return { name: Name.trim(), phone, tel: '', post_id: home.PostalCode, city: home.City, area: home.Area, address }
  })

  const invoiceFields = computed(() => {
    if (kinds.processMode === 'FamiLogistic') return { InvoiceMark: 4, InvoiceCarrierType: 1 }
    return kinds.platformIssuesInvoice ? invoiceOrderFields(form.invoice) : {}
  })

  function goMemberLogin() {
    void $firebaseLogEvent('預約資訊頁', `button_立即登入_${introData.service_id}`)
    store.guestPurchase.isCheckoutPageLogin = true
    store.guestPurchase.goCheckoutPageLogin = false
    void loginScreenOpen()
  }

  const discounts = useDiscounts({
    calls: orderDiscountCalls(introData.service_id, introData.type_id),
    priceTotal: () => priceTotal.value,
    serviceTypeId: () => introData.type_id,
    promotions: () => selectedPromotionList.value,
    hasPromotion: () => introData.has_promotion,
    isShown: () => kinds.showCodeDiscountArea,
    isPhoneValidate: () => store.loginStatus || people.isGuestPurchase.value,
    canUseEnterpriseCoin: () => Boolean(introData.DiscountCodeSetting?.IsCanUseEnterpriseCoin),
    scrollToArea: () => scrollToItem('partArea_codeDiscountArea'),
    goMemberLogin,
  })
  if (snapshot) discounts.restore(snapshot)

  /** What is left to pay after code, coupon and points. */
  const discountPrice = computed(() => discounts.amounts.discountPrice)
  const paymentWays = $getPaymentOption(Infinity, listOf(introData.PaymentTypeWithPaymentTiming).filter(canPayWith))
  const paymentOption = computed(() => $getPaymentOption(discountPrice.value, paymentWays))
  /** Undefined if no way is offered, or if the amount has fallen below the chosen way's minimum. */
  const paymentSelectObject = computed(() => {
    const { paymentSelect } = form.orderTempData
    const chosen = paymentOption.value.find(({ PaymentTypeId }) => PaymentTypeId === paymentSelect)
    const anyWayWillDo = !paymentSelect || discountPrice.value === 0
    return chosen ?? (anyWayWillDo ? paymentOption.value[0] : undefined)
  })

  function saveSnapshot() {
    if (!isStillOrdered(introData)) return
    draft.orderConfirmData = { ...$cloneDeep(form), ...discounts.snapshot() }
  }

  return reactive({
    introData,
    orderData,
    serviceId: introData.service_id,
    serviceTypeId: introData.type_id,
    ...kinds,
    ...toRefs(form),
    ...people,
    ...household,

    categories,
    /** Composed anew each time: without a booking, the order is for the day on which it is sent. */
    get composition() {
      return composeOrder(introData, orderData.value)
    },
    serviceContact,
    invoiceFields,

    selectedPromotionList,
    selectedPromotion: computed(() => totals.value.totalDiscount),
    /** Items less promotions, plus the fees in effect. */
    priceTotal,
    discountPrice,
    discounts,

    channelTypeList: [] as { channel_type_id: number; name: string }[],
    referrerShow: computed(() => channelsWithReferrer.includes(Number(form.orderConfirmData.channel.channel_type_id))),
    referrerLock:
      lockedChannels.includes(String(store.serviceReferral.channel)) && store.serviceReferral.referrer !== '',

    /** The service's ways of paying that the app can offer on this phone. */
    paymentWays,
    /** Those that the amount allows. */
    paymentOption,
    paymentSelectObject,

    creditCardSelector: { selectedCard: null as SavedCard | null, cardList: [] as SavedCard[], hasFailed: false },
    creditCardSelectorSwitch: false,
    /** `checkValid` is false once the chosen card has turned out to be gone. */
    payment: { checkValid: null as boolean | null },

    /** False for good once the order exists. */
    canClick: true,
    /** Everything that the total depends on has been loaded, so the order may be placed. */
    isReady: false,
    priceDetailSheetSwitch: false,
    warnings: ref<Warnings>({}),
    scrollToItem,
    goMemberLogin,
    saveSnapshot,
  })
}

export type Checkout = ReturnType<typeof createCheckout>

export const checkoutKey: InjectionKey<Checkout> = Symbol('checkout')

/** The state of the checkout page that holds this component. */
export function useCheckout() {
  const checkout = inject(checkoutKey)
  if (!checkout) throw new Error('Not inside the checkout page')
  return checkout
}
