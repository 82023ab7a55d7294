/*
 * Makes sure that a service can be ordered before its options are shown. A service already stored
 * in full is checked briefly and gets its promotions refreshed; one known only by its id is loaded
 * and goes through further checks. Either path ends in an entry, which is a refusal that sends the
 * user back, or a service with promotions that is published to the page before onEntered runs.
 */
import { shallowRef } from 'vue'
import type { Id } from '@/backend/http'
import type { Promotion, Service } from '@/backend/records/services'
import { useAppStore } from '@/backend/store/appStore'
import { $noCommunityConfirm } from '@/shell/dialogs/invitations'
import { useLatestRequest } from '@/shell/page/useLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { checkCoverage } from '../coverage/coverage'
import { offerServiceWish } from '../coverage/wishDialog'
import { useOrderDraftStore } from '../parts/orderDraft'
import { orderedService } from '../parts/orderSteps'
import { readPromotions } from '../parts/readPromotions'
import { readRedirection, readService, serviceIsNotAvaliable, setReservationFormat } from '../serviceRecord'
import { canUsePromotion } from './optionRules'
import { t } from './texts'

type Refusal = 'closed' | 'changed' | 'noCommunity' | 'notCovered'
/**
 * A refusal is a plain string and success an object, so typeof is enough to tell them apart.
 */
type Entry = Refusal | { service: Service; promotions: Promotion[] }

const promotionsOf = async (service: Service) => (canUsePromotion(service) ? readPromotions(service.service_id) : [])

/** For a service of which only the id is known, so that no page has checked it yet. */
async function loadService(service_id: Id): Promise<Entry> {
  const record = await readService(service_id)
  // The checks run one after another and stop at the first refusal, so a closed service costs no
  // coverage or redirection request.
  if (!record || serviceIsNotAvaliable(record)) return 'closed'
  const coverage = await checkCoverage(record)
  if (coverage !== 'covered') return coverage
  if (await readRedirection(record)) return 'changed'
  // Only a reservation that is still an array needs converting.
  const service = Array.isArray(record.reservation) ? setReservationFormat(record) : record
  return { service, promotions: await promotionsOf(record) }
}

async function resumeService(service: Service): Promise<Entry> {
  if (serviceIsNotAvaliable(service)) return 'closed'
  // A cart that the user comes back to must not be lost because its promotions can't be refreshed.
  const known = useOrderDraftStore().orderData?.optionData?.selectedPromotionData
  // An empty known selection counts as well, since an empty array is truthy. With nothing known, a
  // failure is passed on and the entry fails.
  const promotions = promotionsOf(service)
  return { service, promotions: await (known ? promotions.catch(() => known) : promotions) }
}

/** Checks that the stored service can be ordered, and loads its promotions. Otherwise the page goes back. */
export function useServiceEntry(isPlatformConsultation: boolean) {
  const store = useAppStore()
  const { toastAndBack, failAndBack } = usePageNavigation()
  // Filled at once, so that a stored service is available before the checks finish.
  const service = shallowRef(orderedService())
  const promotions = shallowRef<Promotion[]>([])

  const giveUp = (message: string | null = null) => toastAndBack(message, 300)
  const { send, cancel } = useLatestRequest(() => failAndBack(300))

  function refuse(refusal: Refusal, serviceId: Id) {
    if (refusal === 'closed') return giveUp(t('ServiceOption.AdEnterServiceCloseAlert'))
    if (refusal === 'changed') return giveUp(t('ServiceOption.AdEnterItemChangeAlert'))
    // The dialog isn't awaited: the page goes back without a message while it opens.
    void (refusal === 'noCommunity' ? $noCommunityConfirm() : offerServiceWish(serviceId))
    giveUp()
  }

  function enter(onEntered: (service: Service) => void) {
    // Read before the stored data is cleared below, because the load still needs it. Without an id
    // the page goes back silently.
    const serviceId = store.serviceData.introData?.service_id ?? 0
    if (!serviceId) return giveUp()
    const stored = orderedService()
    if (!stored) store.clearServiceDataAllData()
    return send(
      () => (stored ? resumeService(stored) : loadService(serviceId)),
      (entry) => {
        if (typeof entry === 'string') return refuse(entry, serviceId)
        // A loaded service is stored first and then read back through orderedService, so the page
        // works with the stored form.
        if (!stored) store.setServiceDataIntroData({ ...entry.service, isPlatformConsultation })
        service.value = orderedService()
        promotions.value = entry.promotions
        // Runs last, since the callback may read service and promotions, as the options page does
        // when it starts loading.
        onEntered(entry.service)
      },
    )
  }

  return { service, promotions, enter, cancel }
}
