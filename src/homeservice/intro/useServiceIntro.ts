/*
 * Runs the service introduction page: it loads the service, connects reading, favourite, sharing,
 * ordering and consultation to it, and ties them to the page's events. Entering starts a visit,
 * loads, then either leaves the page with a message or starts the timers, and reports the view.
 * Leaving ends the visit, which stops the long-stay timer and makes a load still under way stop
 * before its follow-up steps.
 */
import { computed, onScopeDispose } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { useAppStore } from '@/backend/store/appStore'
import { countOfferVisit } from '@/navigation/flows/pushedOffers'
import { $alert } from '@/shell/dialogs/dialogs'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { reportAll } from '@/shell/reports'
import { serviceIsNotAvaliable } from '../serviceRecord'
import { recordReview } from '../winBack/regainData'
import { useFavorite } from './actions/useFavorite'
import { requireCoverage, useOrderButton } from './actions/useOrderButton'
import { useQuickConsultation } from './actions/useQuickConsultation'
import { useLeaving } from './actions/useLeaving'
import { useShare } from './actions/useShare'
import { fetchMainData } from './fetchMainData'
import { t, tList } from './texts'
import { useReading } from './useReading'

const longStay = 60_000

/** `sections` are the elements that the tabs lead to. */
export function useServiceIntro(serviceId: string, isFromTicket: boolean, sections: () => HTMLElement[]) {
  const store = useAppStore()
  const { back, toastAndBack, failAndBack } = usePageNavigation()
  const {
    data: intro,
    waiting,
    failure,
    load,
    refresh,
  } = useLoad(() => fetchMainData(serviceId), null, { immediate: false })
  const service = computed(() => intro.value?.service)

  // Comes first because the order button, the consultation and leaving all take values from it.
  const reading = useReading(intro, sections)
  const favorite = useFavorite(serviceId, service)
  const share = useShare(serviceId, service)
  const order = useOrderButton(intro, reading)
  const consultation = useQuickConsultation(service, reading.percent)
  // A function rather than a value, so that the clicks are looked up when leaving, not at setup.
  const needsHelp = () => !order.hasClickedOrder.value && !consultation.hasConsulted.value
  const goBack = useLeaving(service, needsHelp, reading.isInterested)

  /** Counts entries and exits, so that a load doesn't carry on in a later visit. */
  let visit = 0
  let stayTimer: ReturnType<typeof setTimeout> | undefined
  function endVisit() {
    visit++
    clearTimeout(stayTimer)
  }
  onScopeDispose(endVisit, true)

  function reportView() {
    // After a failed load there is no service to name, so neither the view is reported nor the
    // stay timer started.
    if (!service.value) return
    const { service_title, type_parent, type_id } = service.value
    void $firebaseSetCurrentScreen(`商品頁_${service_title}`)
    const types = { serviceMainType: String(type_parent), serviceSubType: String(type_id) }
    reportAll('PageView', { page: '商品頁', serviceId, serviceTitle: service_title, ...types })
    // Only `endVisit` cancels this, so a reader who leaves within the 60 seconds is not reported.
    stayTimer = setTimeout(() => reportAll('pageStayLong', { serviceId }), longStay)
  }

  async function enter() {
    // Also covers a repeated `enter` without leaving: the earlier call becomes outdated and its
    // stay timer is cleared.
    endVisit()
    const ownVisit = visit
    // Neither request is awaited, so they run beside the main load and don't delay it.
    void favorite.fetchFavoriteService()
    void share.fetchRecommendOffer()
    await load()
    // If this visit is number 1 and the user leaves during the load, `visit` becomes 2 and the
    // rest is skipped. Without this the user could be sent back from a page already left.
    if (ownVisit !== visit) return
    if (!intro.value) failAndBack()
    else if (serviceIsNotAvaliable(service.value)) toastAndBack(t('ServiceOption.AdEnterServiceCloseAlert'))
    else {
      consultation.startTooltipTimer()
      // Only a logged-in user who came from a ticket is asked about coverage here. The call isn't
      // awaited, so the reports below don't wait for it.
      if (isFromTicket && store.loginStatus && service.value)
        // If nobody can tell, the order button asks again.
        requireCoverage(service.value, () => $alert(t('ServiceIntro.UnavailableRegion'), back)).catch(() => undefined)
    }
    reportView()
    reading.start()
    recordReview(serviceId, Date.now())
    void $firebaseLogEvent('商品頁', `tab_${tList('ServiceIntro.TabOptions')[0]}`)
  }

  usePageEvents({
    pageBeforeIn: () => countOfferVisit(serviceId),
    pageAfterIn: enter,
    pageBeforeOut() {
      endVisit()
      // The tab name is read now, so it is the tab the reader left from. Without a loaded service
      // the label is just the plain word for going back.
      const label = service.value ? `返回_${reading.tabName.value}_${service.value.service_title}` : '返回'
      void $firebaseLogEvent('商品頁', label)
    },
  })

  return { intro, waiting, failure, enter, refresh, goBack, reading, favorite, share, order, consultation }
}
