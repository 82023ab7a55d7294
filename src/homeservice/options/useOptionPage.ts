/*
 * Holds the state of the page where the user picks items, choices and notes, and leads on to the
 * next step. On entry the service is checked first; then the categories come from the saved draft
 * if it has any, otherwise from the backend. Taps change the categories in place, and handOver
 * copies them into the draft whenever the page is left, moves on or loses its session. Moving on
 * passes a chain of checks that stops at the first problem.
 */
import { computed, reactive, ref, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { $cloneDeep } from '@/base/data'
import type { PackageKind } from '@/backend/endpoints/logistics'
import {
  mainGetGroupDetailByHasPromotionTag,
  mainGetPlatformConsultationQuestionInfo,
} from '@/backend/endpoints/services'
import { dataOf } from '@/backend/http'
import type { Service } from '@/backend/records/services'
import { useAppStore } from '@/backend/store/appStore'
import { $confirm, $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { useLatestRequest } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { askBeforeClosing } from '@/shell/router/closing'
import { isOrdering } from '@/shell/router/screens'
import { tipOverTitle } from '@/ui/topTip'
import { useOrderDraftStore } from '../parts/orderDraft'
import { carrierOf, pageAfterOptions, saveToDraft } from '../parts/orderSteps'
import {
  emptySelection,
  isPriced,
  questionsAsSelection,
  withoutSurcharges,
  type Category,
  type Choice,
  type Item,
} from '../parts/selection'
import { useCart } from './cart/useCart'
import { canUsePromotion, isAnswered, isIncomplete, minimumSpend, selectCheckbox } from './optionRules'
import { keepOrderOnExpiry } from './keptOrder'
import { t } from './texts'
import { useServiceEntry } from './useServiceEntry'

interface Inputs {
  isPlatformConsultation: boolean
  platformConsultationId: number
}

/**
 * Consultation questions are turned into the same category shape as priced options, so the rest of
 * the page needs no second path.
 */
async function readOptions(service: Service, isPlatformConsultation: boolean) {
  if (isPlatformConsultation) {
    const { questionInfo } = dataOf(await mainGetPlatformConsultationQuestionInfo({ ServiceId: service.service_id }))
    return questionsAsSelection(questionInfo)
  }
  const group = dataOf(await mainGetGroupDetailByHasPromotionTag({ id: service.service_id }))
  // Promotional items are left out where canUsePromotion refuses them, as in quotation mode.
  return emptySelection(group, { withoutPromotions: !canUsePromotion(service) })
}

/** `scrollToItem` brings the element with that id into view. */
export function useOptionPage(
  { isPlatformConsultation, platformConsultationId }: Inputs,
  scrollToItem: (id: string) => void,
) {
  const store = useAppStore()
  const draft = useOrderDraftStore()
  const { open } = usePageNavigation()
  const { service, promotions, enter, cancel: cancelEntry } = useServiceEntry(isPlatformConsultation)
  const { failure, send, cancel: cancelLoad } = useLatestRequest()

  const categories = ref<Category[]>([])
  /** When the options appeared in this visit; null until they are loaded. */
  const shownAt = ref<number | null>(null)
  const tabList = ref<Category[]>([])
  const terms = reactive({ isAgreed: false, isMissing: false, isOpen: false, leadsOn: false })
  const packageType = reactive({ selectedType: null as PackageKind | null, selectedError: false })
  // Null means that no package type has to be chosen, which holds for consultations and for
  // services without a carrier.
  const carrier = computed(() => (isPlatformConsultation ? null : carrierOf(service.value)))
  // Kept so that agreeing to the terms can close the tip that asked for it.
  let termsTip: { close: () => void } | undefined
  const cart = useCart({ service, categories, promotions })

  // Picking a package type removes the error that markMissing put there.
  watch(
    () => packageType.selectedType,
    () => (packageType.selectedError = false),
  )

  // Sets both together, because a non-null shownAt is what tells handOver that the categories are
  // real. It also restarts the time from which a long stay is measured.
  function show(loaded: Category[]) {
    categories.value = loaded
    shownAt.value = Date.now()
  }

  // Does nothing until the entry check has supplied a service. The service is captured, so the
  // request keeps to the one it started with.
  function fetchData() {
    const ordered = service.value
    if (!ordered) return
    void send(
      () => readOptions(ordered, isPlatformConsultation),
      (loaded) => {
        show(loaded)
        tabList.value = loaded.filter(isPriced)
      },
    )
  }

  // Returns false if the draft holds no options, which tells the callers to load them or leave the
  // page as it is.
  function restoreDraft() {
    const saved = draft.orderData
    if (!saved?.optionData) return false
    // Cloned because taps change the choices in place and would otherwise alter the saved draft as
    // well.
    show($cloneDeep(withoutSurcharges(saved.optionData.category)))
    terms.isAgreed = saved.isAgreeTerms ?? false
    packageType.selectedType = saved.packageType ?? null
    return true
  }

  function onEntered({ service_id, service_title }: Service) {
    // One true flag is enough for the notice. The flags are then set to null, so that the next
    // entry doesn't repeat it.
    if (Object.values(draft.orderData?.isServiceModify ?? {}).some(Boolean)) {
      $showToast(t('ServiceOption.BuyAgainModifyAlert'))
      saveToDraft(service.value, { isServiceModify: null })
    }
    void $firebaseSetCurrentScreen(
      isPlatformConsultation ? `諮詢問題頁_${service_title}_${service_id}` : `服務選擇頁_${service_title}`,
    )
    // When the page is shown again its categories are still there and must not be replaced. On a
    // first showing the draft takes precedence over a fresh load, which would lose the user's
    // choices.
    if (shownAt.value === null && !restoreDraft()) fetchData()
  }

  function handOver() {
    // Without this guard, leaving before the options have loaded would overwrite a saved selection
    // with an empty one.
    if (!service.value || shownAt.value === null) return
    // The clone separates the draft from the live categories, which can go on changing while this
    // page stays mounted.
    saveToDraft(service.value, {
      optionData: $cloneDeep({ category: categories.value, selectedPromotionData: cart.selectedPromotionData }),
      farAddData: null, // goes with the surcharges
      isAgreeTerms: terms.isAgreed,
      isPlatformConsultation,
      platformConsultationId,
      packageType: packageType.selectedType,
    })
  }

  const { isCurrent } = usePageEvents({
    // Coming back from a later step, the page takes its state from the draft again. The promotions
    // are put back before handOver, since handOver saves the cart's selected promotions along with
    // the categories.
    pageBeforeIn({ direction }) {
      if (direction !== 'backward' || !restoreDraft()) return
      promotions.value = draft.orderData?.optionData?.selectedPromotionData ?? [] // until they are loaded again
      handOver() // drops the surcharges
    },
    pageAfterIn: () => enter(onEntered),
    // Pending requests are cancelled first, so a late answer can't change the page once its state
    // has been handed over.
    pageBeforeOut() {
      cancelEntry()
      cancelLoad()
      handOver()
      terms.isOpen = cart.isOpen = cart.sheet.isOpen = false
    },
  })
  // handOver returns undefined and not false even when it saves nothing, so the order is then kept
  // as the draft already has it.
  keepOrderOnExpiry(isCurrent, handOver)
  // This page stays mounted below the next steps, so it asks for all of them.
  askBeforeClosing(
    () =>
      !isOrdering() ||
      !categories.value.some(isAnswered) ||
      $confirm({
        confirmText: t('ServiceOption.LeaveNotSaveAlert'),
        confirmButton: t('General.LeaveOrder'),
        cancelButton: t('General.StayHere'),
      }),
  )

  /** Marks what is missing, and returns the id of the first element that needs the user's attention. */
  function markMissing() {
    const incomplete = categories.value.filter(isIncomplete)
    for (const category of incomplete) category.error = true
    // Both marks are recomputed on every check, so one that no longer applies disappears.
    packageType.selectedError = carrier.value !== null && !packageType.selectedType
    terms.isMissing = !isPlatformConsultation && !terms.isAgreed
    // The package type comes before the categories, and the first incomplete category before later
    // ones. Missing terms yield no id, because optionDataCheck deals with them separately.
    return packageType.selectedError ? 'package_0' : incomplete[0] && `category_${incomplete[0].category_id}`
  }

  // The order matters: connection, missing answers, minimum spend, then terms. The terms sheet
  // therefore opens only when nothing else stands in the way, and agreeing can lead straight on.
  function optionDataCheck() {
    if (!store.onLineType) return $disconnectionShowToast()
    cart.isOpen = false
    if (!service.value) return
    const missing = markMissing()
    if (missing) {
      tipOverTitle(t('ServiceOption.RequiredItemEmpty'))
      scrollToItem(missing)
    } else if (cart.difference && !isPlatformConsultation) {
      tipOverTitle(t('ServiceOption.OrderLimitAlert', { dollar: minimumSpend(service.value) }))
    } else if (terms.isMissing) {
      termsTip = tipOverTitle(t('ServiceOption.RequiredTermsEmpty'))
      // Opening with leadsOn makes setAgreeTerms run this check again.
      openTerms(true)
    } else goOn(service.value)
  }

  function goOn(ordered: Service) {
    if (isPlatformConsultation) void $firebaseLogEvent('商品頁', `button_平台諮詢_${ordered.service_title}`)
    else void $firebaseLogEvent('預約流程頁面', `button_下一步_服務選擇頁_${ordered.service_title}`)
    // The draft has to be complete before the next screen opens and reads from it.
    handOver()
    open(pageAfterOptions(ordered, isPlatformConsultation))
  }

  // With leadsOn false, agreeing just ticks the terms and the user stays on the page.
  const openTerms = (leadsOn: boolean) => void Object.assign(terms, { isOpen: true, isMissing: false, leadsOn })

  function setAgreeTerms() {
    // Ignores a repeated tap after the sheet has closed, which would otherwise run the check
    // twice.
    if (!terms.isOpen) return
    termsTip?.close()
    Object.assign(terms, { isAgreed: true, isOpen: false })
    // Repeats the whole check instead of calling goOn, so a lost connection is still noticed. As
    // isAgreed is now true, it can't end up at the terms again.
    if (terms.leadsOn) optionDataCheck()
  }

  function tapChoice(category: Category, choice: Choice) {
    // The error goes at the first tap, even one that the maximum refuses; the next check sets it
    // again if need be.
    category.error = false
    if (!selectCheckbox(category, choice)) tipOverTitle(t('ServiceOption.ExceedMaximum'))
  }

  function tapItem(category: Category, item: Item) {
    category.error = false
    cart.clickSelectProduct(category, item)
  }

  return {
    service,
    promotions,
    categories,
    shownAt,
    failure,
    tabList,
    terms,
    packageType,
    carrier,
    cart,
    fetchData,
    tapChoice,
    tapItem,
    openTerms,
    setAgreeTerms,
    optionDataCheck,
  }
}
