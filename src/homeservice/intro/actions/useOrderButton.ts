/*
 * Handles the order button of a service. `proceed` takes one of two paths: a service with a
 * redirection opens a web address, while any other passes the coverage check, replaces the order
 * data in the store and goes through the server's checks before the option screen opens.
 * `hasClickedOrder` turns true as soon as coverage is confirmed, even if a later check stops the
 * order.
 */
import { ref, type Ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { $cloneDeep } from '@/base/data'
import { EnvConfig } from '@/base/env'
import { kTJKTJHealthyCheck, kTJTCatHealthyCheck } from '@/backend/endpoints/logistics'
import { orderCanMakeAnAppointment } from '@/backend/endpoints/orders'
import { askHost } from '@/backend/http'
import type { Service } from '@/backend/records/services'
import { readMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { openInSystem } from '@/device/openAddress'
import { succeeded } from '@/device/platform'
import { $exportUrlParam } from '@/navigation/browser/disclosure'
import { $DomainUrlCheck } from '@/navigation/browser/sites'
import { $alert, $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { $noCommunityConfirm } from '@/shell/dialogs/invitations'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { oneTap, useAction } from '@/shell/page/useAction'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { serviceScreenOpen } from '@/shell/router/screens'
import { openWebPage } from '@/shell/webPages'
import { checkCoverage } from '../../coverage/coverage'
import { offerServiceWish } from '../../coverage/wishDialog'
import { isVendorConsultation, setReservationFormat } from '../../serviceRecord'
import type { Intro } from '../fetchMainData'
import { redirectionAddress } from '../introRules'
import { t } from '../texts'
import type { Reading } from '../useReading'

/**
 * Keyed by the process mode of a service. A service with another mode, or none, skips the health
 * check in `findObstacle`, and only for such a service does the page scroll to the top after the
 * option screen has opened.
 */
const carriers = new Map([
  ['KTJLogistic', { check: kTJKTJHealthyCheck, alert: 'ServiceIntro.KTJHealthyCheckAlertText' } as const],
  ['TCatLogistic', { check: kTJTCatHealthyCheck, alert: 'ServiceIntro.TCatHealthyCheckAlertText' } as const],
])

const screenOpeningTime = 300

/** Whether the service comes to the user. Without any community, they are invited to activate one; else `explain` runs. */
export async function requireCoverage(service: Service, explain: () => unknown) {
  const coverage = await checkCoverage(service)
  // The invitation isn't awaited: the caller gets false at once and can end its action while the
  // dialog is open.
  if (coverage === 'noCommunity') void $noCommunityConfirm()
  if (coverage === 'notCovered') explain()
  return coverage === 'covered'
}

function openRedirection(address: string) {
  const trusted = { trusted: true }
  // The first match wins. Both named sites get the exported parameters and open as trusted; the
  // information station also gets a fixed title. An address that begins with the app's own forms
  // address opens in a web page too, but unchanged and without the trusted option. Everything else
  // goes to `openInSystem`.
  if ($DomainUrlCheck(address, 'informationStation'))
    return openWebPage($exportUrlParam(address, trusted), {
      ...trusted,
      title: t('ServiceIntro.GoUrlTitleInformationStation'),
    })
  if ($DomainUrlCheck(address, 'taxi')) return openWebPage($exportUrlParam(address, trusted), trusted)
  return address.startsWith(EnvConfig.OwnFormsUrl) ? openWebPage(address) : openInSystem(address)
}

/** The footer button: on to the option page, or to the web page on which the service is ordered. */
export function useOrderButton(intro: Ref<Intro | null>, reading: Pick<Reading, 'tabName' | 'scrollToTop'>) {
  const store = useAppStore()
  const { isInFront } = usePageEvents()
  const hasClickedOrder = ref(false)

  /** Asks the server whether an order can start. If not, returns the function that says why. */
  async function findObstacle(service: Service) {
    if (isVendorConsultation(service) && store.loginStatus) {
      const question = whileWaiting(orderCanMakeAnAppointment({ serviceId: service.service_id }))
      // `no` and `unknown` return the function that shows the message instead of calling it,
      // because `goServiceOption` first checks that the page is still in front. `yes` gives
      // undefined, so the carrier check follows.
      const tell = await askHost(question, {
        yes: () => undefined,
        no: () => () => $showToast(t('ServiceIntro.HasConsultationOrderInProgress')),
        unknown: () => $disconnectionShowToast,
      })
      if (tell) return tell
    }
    const carrier = carriers.get(service.ServiceProcessMode?.Mode ?? '')
    // A healthy carrier falls through to the end, and the undefined result means that nothing
    // stands in the way.
    if (carrier && !(await whileWaiting(succeeded(carrier.check()))))
      return () => $alert({ alertTitle: t('ServiceIntro.KTJHealthyCheckAlertTitle'), alertText: t(carrier.alert) })
  }

  async function goServiceOption(service: Service) {
    const { service_id, service_title } = service
    if (!(await requireCoverage(service, () => offerServiceWish(service_id)))) return
    hasClickedOrder.value = true
    void $firebaseLogEvent('商品頁', `訂購_${reading.tabName.value}_${service_title}_${service_id}`)
    // The clearing comes first; in the reverse order it could wipe the service that has just been
    // stored.
    store.clearServiceDataAllData()
    store.clearGeustPurchaseData()
    // Works on a deep copy, so that setting the reservation format leaves the record behind the
    // page as it is.
    store.setServiceDataIntroData(setReservationFormat($cloneDeep(service)))

    const showObstacle = await findObstacle(service)
    // The user may have left during the checks. Then neither a message nor the option screen may
    // appear over the page they are on now.
    if (!isInFront.value) return
    if (showObstacle) return showObstacle()
    void $firebaseLogEvent('商品頁', `button_點我預約_商品頁_${service_title}`)
    await serviceScreenOpen('serviceOption')
    // Waits another 300 ms after the opening call has resolved, so that the jump to the top
    // doesn't fall into the change of screens.
    if (!carriers.has(service.ServiceProcessMode?.Mode ?? '')) setTimeout(reading.scrollToTop, screenOpeningTime)
  }

  async function goRedirectionUrl({ service_title, type_parent }: Service, uri: string) {
    void $firebaseLogEvent('商品頁', `button_立即前往_商品頁_${service_title}`)
    // Undefined for an address that can't be opened, which leads to the toast below. A visitor has
    // no phone number to pass, so a form then opens without a prefilled one.
    const address = redirectionAddress(uri, type_parent, readMembership()?.personalInfo?.Phone)
    if (address) await openRedirection(address)
    else $showToast(t('ServiceIntro.GoUrlError'))
  }

  const { run: proceed } = useAction(async () => {
    // A tap before the introduction has loaded does nothing.
    if (!intro.value) return
    const { service, redirection } = intro.value
    await (redirection ? goRedirectionUrl(service, redirection.uri) : goServiceOption(service))
  }, oneTap)

  return { hasClickedOrder, proceed }
}
