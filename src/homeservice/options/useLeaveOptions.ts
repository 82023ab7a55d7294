/*
 * Decides what happens when the user goes back from the options page. Without win-back, or in a
 * platform consultation, the user is simply asked whether to leave. Otherwise the member's history
 * is read first, combined with what this visit shows about the user's interest, and passed to
 * winBackOffer, whose answer selects the popup. Leaving through a popup can be recorded, and these
 * records limit later offers for the same service type.
 */
import type { Ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import {
  giftCheckServiceAccountHasSpecifyGift,
  harvoAccountGetServiceAccountRetainCondition,
} from '@/backend/endpoints/services'
import { dataOf } from '@/backend/http'
import type { Service } from '@/backend/records/services'
import { $checkMembership } from '@/backend/session/membership'
import { linkRule } from '@/navigation/links/linkRules'
import { $confirm } from '@/shell/dialogs/dialogs'
import { useLatestRequest } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useBackKey } from '@/shell/router/backKey'
import { serviceScreenClose } from '@/shell/router/screens'
import { useOrderDraftStore } from '../parts/orderDraft'
import { countLeaves, recordLeave } from '../winBack/regainData'
import { useWinBack } from '../winBack/useWinBack'
import { waitBriefly } from '../winBack/waitBriefly'
import { hasWinBack, isReviewDeep, winBackOffer, type LeaveKind, type MemberHistory } from './leaveRules'
import { t } from './texts'

interface OptionPage {
  service: Readonly<Ref<Service | null>>
  shownAt: Readonly<Ref<number | null>>
  cart: { everClickAddButLeave: boolean }
}

const page = 'serviceOption'
const longStay = 60_000

/**
 * The gift lookup is sent only if the service names a gift; without one isGiftFree is false and
 * the second request is saved.
 */
async function readHistory({ type_id, RetainSetting }: Service): Promise<MemberHistory> {
  const condition = dataOf(await harvoAccountGetServiceAccountRetainCondition({ ServiceTypeId: type_id }))
  const GiftGuid = RetainSetting?.GiftGuid
  const isGiftFree = !!GiftGuid && !(await giftCheckServiceAccountHasSpecifyGift({ GiftGuid })).Data
  return { ...condition, isGiftFree }
}

/** Handles the back key and returns the back arrow's action: a win-back offer, or the question whether to leave. */
export function useLeaveOptions(
  { service, shownAt, cart }: OptionPage,
  isPlatformConsultation: boolean,
  list: () => Element | null | undefined,
) {
  const { back } = usePageNavigation()
  const winBack = useWinBack('服務選擇頁', () => service.value)
  const { waiting, send, cancel } = useLatestRequest(confirmAndLeave)
  // A history that arrives after the page has been left must not open a popup over the next page.
  usePageEvents({ pageBeforeOut: cancel })

  function leave() {
    if (isPlatformConsultation) void $firebaseLogEvent('平台諮詢', `button_離開諮詢_${service.value?.service_title}`)
    back()
  }

  async function confirmAndLeave() {
    if (await $confirm(t('ServiceOption.LeaveNotSaveAlert'))) leave()
  }

  function offer(ordered: Service, history: MemberHistory | null) {
    const { type_id, service_id, RetainSetting } = ordered
    // Leaves are counted per service type, page and kind, so declining an offer for one service
    // also counts for others of its type.
    const count = (type: LeaveKind) => countLeaves({ type_id, page, type }, Date.now())
    // Without a type the user leaves and nothing is counted.
    const recordAndLeave = (type?: LeaveKind) => {
      if (type) recordLeave({ type_id, page, type }, Date.now())
      leave()
    }
    // Accepting the consultation closes this screen before the link opens, and records no leave.
    const consult = () => {
      serviceScreenClose()
      void linkRule('34', { params: String(service_id), trusted: true })
    }

    const scroller = list()
    // While shownAt is null the options have not appeared, so neither reading nor staying counts.
    // A stay of exactly 60,000 ms is long enough.
    const visit = {
      everClickAddButLeave: cart.everClickAddButLeave,
      isReviewDeep: shownAt.value !== null && !!scroller && isReviewDeep(scroller),
      isStayLong: shownAt.value !== null && Date.now() - shownAt.value >= longStay,
      everEnterServiceCheckout: useOrderDraftStore().orderConfirmData !== null,
      leaves: { Consultation: count('Consultation'), ReceiveGift: count('ReceiveGift') },
    }
    switch (winBackOffer(ordered, visit, history)) {
      case 'gift':
        // The offer is 'gift' only if isGiftFree is true, which requires a GiftGuid, so the
        // fallback just satisfies the type.
        return winBack.getRegainGift(RetainSetting?.GiftGuid ?? '', recordAndLeave, confirmAndLeave)
      case 'consultation':
        return winBack.createRegainConsultationPopup(() => recordAndLeave('Consultation'), consult)
      case 'line':
        // Recorded as a Consultation too, so both popups draw on the same limit of three.
        return winBack.createRegainLineAtPopup(() => recordAndLeave('Consultation'))
      case null:
        return confirmAndLeave()
    }
  }

  function serviceBack() {
    // A second tap while the history is being read would otherwise start another request.
    if (waiting.value) return
    const ordered = service.value
    if (!ordered || isPlatformConsultation || !hasWinBack(ordered)) return confirmAndLeave()
    // Somebody who isn't a member gets null as history, which rules out the gift and the
    // consultation and leaves the line popup at most. The service is captured beforehand, so
    // request and offer concern the same one.
    void send(
      async () => ($checkMembership() ? waitBriefly(readHistory(ordered)) : null),
      (history) => void offer(ordered, history),
    )
  }

  useBackKey(serviceBack)
  return serviceBack
}
