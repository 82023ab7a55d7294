/*
 * Sends the member's answer to a quotation. Both answers first have the page read the quotation
 * again and compare it with what was shown, then send, and hand back the navigation as a function.
 * They share one set of options, and with it the busy flag and the handling of failures.
 */
import { toRef } from 'vue'
import { orderQuotationAccept, orderQuotationReject } from '@/backend/endpoints/quotations'
import { url } from '@/backend/http'
import type { Quotation } from '@/backend/records/orders'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { offerToCheck } from '@/shell/dialogs/lostResponse'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import type { Fact } from '@/shell/page/useAgreement'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { t as ordering } from '../../checkout/ordering/texts'
import { scrollToItem } from '../../checkout/checkoutSections'
import { discountFields } from '../../discounts/couponData'
import { t } from './texts'
import type { QuotationPage } from './useQuotation'

/** Accepts or rejects the quotation, one answer at a time, and returns to the order. */
export function useQuotationAnswer(page: QuotationPage) {
  const { backTo } = usePageNavigation()
  // The quotation and the note aren't taken out here: they would stay at their present values,
  // while sendAcceptance needs the current ones from the page.
  const { orderId, discounts } = page
  const orderPath = url`/service/serviceOrderDetail/${orderId}`
  const goOrderDetailPage = (result: 'accept' | 'reject') => backTo(orderPath, `?quotationResult=${result}`)

  /** The order shows whether the quotation has been answered. */
  async function warnOfUnconfirmedAnswer() {
    // Whoever doesn't go to the order stays here, and a quotation that is closed by now is
    // explained by isStillOpen itself.
    if (await offerToCheck(t('ServiceOrderQuotationDetail.ViewOrder'))) backTo(orderPath)
    else await whileWaiting(page.isStillOpen())
  }

  /** It may have been answered before, here or on another phone. */
  async function explainFailure() {
    // A closed quotation has already brought up its own dialog, so the general alert is only for
    // one that is still open. A failed check counts as open too.
    if (await whileWaiting(page.isStillOpen()))
      $alert({ alertTitle: '', alertText: t('ServiceOrderQuotationDetail.QuotationErrorAlertText') })
  }

  // The busy flag belongs to the page, which holds back its own reload and its news of a changed
  // price while an answer is under way.
  const options = {
    cooldown: 500,
    busy: toRef(page, 'isAnswering'),
    errors: {
      // Wrapped so that no reload of the page opens a dialog over these.
      unknown: () => page.whileExplaining(warnOfUnconfirmedAnswer()),
      default: () => page.whileExplaining(explainFailure()),
    },
  }

  async function sendAcceptance() {
    const { quotation, note: Note } = page
    if (!quotation) return undefined
    const { serviceCouponData } = discounts
    // Read at the moment of sending, since the agreement step before it rechecks the discounts.
    const { DiscountCode, TicketInstanceId } = discountFields(serviceCouponData, quotation.Service.TypeId)
    const UseBonusAndEnterpriseCoin = serviceCouponData.bonus.state === 'used'
    const postData = { DiscountCode, TicketInstanceId, UseBonusAndEnterpriseCoin, Note }
    await orderQuotationAccept({ orderId, quotationId: quotation.QuotationId, postData })
    return () => goOrderDetailPage('accept')
  }

  const { run: accept } = useAction(async (shown: Fact[]) => {
    // A code that was typed but not confirmed would not be sent, so the member is asked first.
    // Declining sends nothing and scrolls to the code field.
    const goesOn = !discounts.hasUnconfirmedCode || (await $confirm(ordering('ServiceCheckout.CheckHasInputCodeText')))
    if (!goesOn) return () => scrollToItem('partArea_codeDiscountArea')
    await page.stillAgreed(shown)
    return whileWaiting(sendAcceptance())
  }, options)

  async function sendRejection({ QuotationId: quotationId }: Quotation, Reason: string) {
    await orderQuotationReject({ orderId, quotationId, postData: { Reason } })
    return () => goOrderDetailPage('reject')
  }

  const { run: reject } = useAction(async (shown: Quotation, reason: string) => {
    // The id to reject comes from the quotation that the agreement returns, not from the one that
    // was passed in.
    const quotation = await page.stillQuoted(shown)
    return whileWaiting(sendRejection(quotation, reason))
  }, options)

  return { accept, reject }
}
