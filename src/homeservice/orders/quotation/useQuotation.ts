import { computed, reactive, ref, shallowRef } from 'vue'
import { orderQuotationLast } from '@/backend/endpoints/quotations'
import { dataOf } from '@/backend/http'
import type { Quotation } from '@/backend/records/orders'
import type { Promotion } from '@/backend/records/services'
import { $confirm } from '@/shell/dialogs/dialogs'
import { NotSent } from '@/shell/dialogs/outcomes'
import { amountFact, tellChanges, useAgreement } from '@/shell/page/useAgreement'
import { onReloadPages, useLoad } from '@/shell/page/useLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { scrollToItem } from '../../checkout/checkoutSections'
import { quotationDiscountCalls } from '../../discounts/discountCalls'
import { termsOf } from '../../discounts/discountRows'
import { useDiscounts } from '../../discounts/useDiscounts'
import { goLineAdd } from '../../lineAccounts'
import { readPromotions } from '../../parts/readPromotions'
import { closedState, quotedCategories, quotedTotals } from './quotationRules'
import { t } from './texts'

/** The last quotation of an order, with the discounts that the member applies to it. */
export function useQuotation(orderId: string) {
  const { back } = usePageNavigation()

  /** An answered or cancelled quotation is only explained. */
  async function showQuotationNotAvaliableAlert(reason: 'confirmed' | 'cancelled') {
    const key = reason === 'confirmed' ? 'QuotationIsConfirmed' : 'QuotationNotFound'
    const question = {
      confirmTitle: t(`ServiceOrderQuotationDetail.${key}`),
      confirmText: t(`ServiceOrderQuotationDetail.${key}Message`),
      confirmButton: t('ServiceOrderQuotationDetail.QuotationNotFoundBtn'),
      cancelButton: t('ServiceOrderQuotationDetail.QuotationIsConfirmedBtn'),
    }
    const wantsContact = await $confirm(question)
    if (wantsContact) goLineAdd()
    if (wantsContact !== undefined) back()
  }

  const { data, waiting, failure, load, refresh, readNow } = useLoad(readQuotation, null, {
    immediate: false,
    reloads: false, // `lookAgain` does that, and tells of a new price
  })
  /** Shown until its promotions have been read too. */
  const first = shallowRef<Quotation | null>(null)
  async function readQuotation(): Promise<{ quotation: Quotation; promotions: Promotion[] | null }> {
    const quotation = dataOf(await orderQuotationLast({ orderId }))
    first.value ??= quotation
    if (closedState(quotation)) return { quotation, promotions: null }
    const known = data.value?.promotions ?? null
    return { quotation, promotions: await readPromotions(quotation.Service.Id).catch(() => known) }
  }

  const quotation = computed(() => {
    const last = data.value?.quotation ?? first.value
    return last && !closedState(last) ? last : null
  })
  const promotions = computed(() => data.value?.promotions ?? [])
  const totals = computed(() => quotedTotals(quotation.value ?? { Items: [] }, promotions.value))

  const calls = () => quotationDiscountCalls(orderId, quotation.value?.QuotationId ?? 0)
  const discounts = useDiscounts({
    calls: {
      code: (code, amount) => calls().code(code, amount),
      coupons: (amount) => calls().coupons(amount),
      points: (amount) => calls().points(amount),
    },
    priceTotal: () => totals.value.priceTotal,
    serviceTypeId: () => quotation.value?.Service.TypeId ?? 0,
    hasPromotion: () => promotions.value.length > 0,
    promotions: () => totals.value.applied,
    isPhoneValidate: () => true,
    scrollToArea: () => scrollToItem('partArea_codeDiscountArea'),
  })

  /** Promotions change the amount that coupons are asked for, so the price stands only after the third answer. */
  const isPriced = computed(() => data.value !== null && (discounts.isPriced || !data.value.promotions))

  const note = ref('')

  const totalLabel = t('ServiceOrderQuotationDetail.AmountAreaPrice')
  const itemFacts = (quoted: Pick<Quotation, 'Items'>) =>
    quotedCategories(quoted).flatMap(({ name, rows }) => rows.map(({ text }) => ({ label: name, value: text })))

  /** What the member accepts. */
  const terms = () => termsOf(itemFacts(quotation.value ?? { Items: [] }), totalLabel, discounts)

  /** Whether the quotation still takes an answer. If not, a dialog says why. */
  function checkIsOpen({ quotation: last }: { quotation: Quotation }) {
    const reason = closedState(last)
    if (reason) void showQuotationNotAvaliableAlert(reason)
    return !reason
  }

  const isAnswering = ref(false)
  const isExplaining = ref(false)

  /** For the dialogs after an answer that failed: none about a new quotation covers them. */
  async function whileExplaining(dialogs: Promise<unknown>) {
    isExplaining.value = true
    await dialogs.finally(() => (isExplaining.value = false))
  }

  /** A new quotation must not take the place of the old one unnoticed, just before somebody accepts it. */
  async function lookAgain() {
    const shown = quotation.value && terms()
    await refresh()
    if (!shown) return quotation.value ? enter() : undefined
    await discounts.settled()
    if (data.value && !isAnswering.value && checkIsOpen(data.value)) await tellChanges(shown, terms())
  }
  onReloadPages(lookAgain, () => data.value !== null && !waiting.value && !isAnswering.value && !isExplaining.value)

  const { stillAgreed } = useAgreement({
    async read() {
      const last = await readNow()
      if (!last || !checkIsOpen(last)) throw new NotSent()
      discounts.recheck()
      await discounts.settled()
      return terms()
    },
    facts: (shown) => shown,
  })

  /** A rejection answers what the vendor has quoted, and so needs neither promotions nor discounts. */
  const { stillAgreed: stillQuoted } = useAgreement<Quotation>({
    async read() {
      const last = dataOf(await orderQuotationLast({ orderId }))
      if (!checkIsOpen({ quotation: last })) throw new NotSent()
      first.value = last
      if (data.value) data.value = { ...data.value, quotation: last }
      return last
    },
    facts: (quoted) => [...itemFacts(quoted), amountFact(totalLabel, quotedTotals(quoted, []).priceTotal)],
  })

  /** After an answer that failed. What the page shows stays: a new price must not take its place behind a dialog. */
  const isStillOpen = () => readQuotation().then(checkIsOpen, () => true)

  async function enter() {
    await load()
    if (!data.value || !checkIsOpen(data.value)) return
    note.value = data.value.quotation.OrderNote ?? ''
    if (data.value.promotions) void discounts.start()
    else discounts.state.serviceCouponData.bonus.hasFailed = true // they weren't read, and can be asked for
  }
  void enter()

  return reactive({
    orderId,
    quotation,
    isPriced,
    waiting,
    failure,
    enter,
    isStillOpen,
    terms,
    stillAgreed,
    stillQuoted,
    isAnswering,
    whileExplaining,
    discounts,
    note,
  })
}

export type QuotationPage = ReturnType<typeof useQuotation>
