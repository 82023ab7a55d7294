import { computed, reactive, ref } from 'vue'
import { listOf } from '@/base/data'
import { orderQuotationLast } from '@/backend/endpoints/quotations'
import { promotionGetPromotionDataByServiceId } from '@/backend/endpoints/services'
import { dataOf, errorCode, type Id } from '@/backend/http'
import type { Promotion } from '@/backend/records/services'
import { $confirm } from '@/shell/dialogs/dialogs'
import { amountFact, type Fact } from '@/shell/dialogs/stillAgreed'
import { useLoad } from '@/shell/page/useLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { scrollToItem } from '../../checkout/checkoutSections'
import { quotationDiscountCalls } from '../../discounts/discountCalls'
import { useDiscounts } from '../../discounts/useDiscounts'
import { goLineAdd } from '../../lineAccounts'
import { closedState, quotedCategories, quotedTotals } from './quotationRules'
import { t } from './texts'

const noPromotions = 400002

/** Null if the promotions can't be read. */
const readPromotions = (service_id: Id) =>
  promotionGetPromotionDataByServiceId({ service_id })
    .then((answer): Promotion[] => listOf(dataOf(answer).PromotionDataList))
    .catch((error: unknown) => (errorCode(error) === noPromotions ? [] : null))

/** The last quotation of an order, with the discounts that the member applies to it. */
export function useQuotation(orderId: string) {
  const { back } = usePageNavigation()

  /** An answered or cancelled quotation is only explained. */
  function showQuotationNotAvaliableAlert(reason: 'confirmed' | 'cancelled') {
    const key = reason === 'confirmed' ? 'QuotationIsConfirmed' : 'QuotationNotFound'
    const question = {
      confirmTitle: t(`ServiceOrderQuotationDetail.${key}`),
      confirmText: t(`ServiceOrderQuotationDetail.${key}Message`),
      confirmButton: t('ServiceOrderQuotationDetail.QuotationNotFoundBtn'),
      cancelButton: t('ServiceOrderQuotationDetail.QuotationIsConfirmedBtn'),
    }
    const contact = () => {
      goLineAdd()
      back()
    }
    void $confirm(question, contact, back)
  }

  // Not reloaded with the other pages: a new total checks the discount code again.
  const { data, waiting, failure, load } = useLoad(readQuotation, null, { immediate: false, reloads: false })
  async function readQuotation() {
    const quotation = dataOf(await orderQuotationLast({ orderId }))
    return { quotation, promotions: closedState(quotation) ? null : await readPromotions(quotation.Service.Id) }
  }

  const quotation = computed(() => (data.value && !closedState(data.value.quotation) ? data.value.quotation : null))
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

  const note = ref('')

  /** What the member answers to. */
  const facts = (): Fact[] => [
    ...quotedCategories(quotation.value ?? { Items: [] }).flatMap(({ name, rows }) =>
      rows.map(({ text }) => ({ label: name, value: text })),
    ),
    amountFact(t('ServiceOrderQuotationDetail.AmountAreaPrice'), discounts.amounts.discountPrice),
  ]

  /** Reads the quotation, and resolves to whether it still takes an answer. If not, a dialog says why. */
  async function checkIsOpen() {
    await load()
    const reason = data.value && closedState(data.value.quotation)
    if (reason) showQuotationNotAvaliableAlert(reason)
    return !reason
  }

  /** The same facts from the host; null if the quotation takes no answer any more. */
  async function readAnew() {
    const isOpen = await checkIsOpen()
    if (failure.value) throw new Error("The quotation can't be read")
    await discounts.settled()
    return isOpen ? facts() : null
  }

  async function enter() {
    if (!(await checkIsOpen()) || !data.value) return
    note.value = data.value.quotation.OrderNote ?? ''
    if (data.value.promotions) void discounts.start()
  }
  void enter()

  return reactive({ orderId, quotation, waiting, failure, enter, checkIsOpen, facts, readAnew, discounts, note })
}

export type QuotationPage = ReturnType<typeof useQuotation>
