/*
 * Decides whether going back from a service leaves at once or first opens a sheet that offers
 * help. The conditions that need no request come first, and the server is asked about earlier
 * orders only if they hold. The back key and the returned function share `goBack`, and with it the
 * `isDeciding` flag.
 */
import type { Ref } from 'vue'
import { harvoAccountGetServiceAccountRetainCondition } from '@/backend/endpoints/services'
import { dataOf } from '@/backend/http'
import type { Service } from '@/backend/records/services'
import { $checkMembership } from '@/backend/session/membership'
import { linkRule } from '@/navigation/links/linkRules'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useBackKey } from '@/shell/router/backKey'
import { countLeaves, countReviews, recordLeave } from '../../winBack/regainData'
import { useWinBack } from '../../winBack/useWinBack'
import { waitBriefly } from '../../winBack/waitBriefly'

const frequentReviews = 3
const mostSheets = 3

/** Visitors and members who haven't ordered this type of service yet. False if that can't be found out. */
const isNewCustomer = async (ServiceTypeId: number) =>
  !$checkMembership() ||
  waitBriefly(harvoAccountGetServiceAccountRetainCondition({ ServiceTypeId }))
    .then((answer) => !dataOf(answer).ServiceTypeHasOrder)
    .catch(() => false)

/** Handles the back key, and returns the same for the back button: an interested user is offered help before leaving. */
export function useLeaving(service: Ref<Service | undefined>, needsHelp: () => boolean, isInterested: () => boolean) {
  const { back } = usePageNavigation()
  const sheets = useWinBack('商品頁', () => service.value)
  let isDeciding = false

  async function goBack() {
    // Further presses are ignored while the server is being asked; they could otherwise leave the
    // page or open a second sheet.
    if (isDeciding) return
    if (!service.value?.RetainSetting?.ServiceIsRetain || !needsHelp()) return back()
    const { service_id, type_id, is_platform_consultation } = service.value
    const now = Date.now()
    const leave = { type_id, page: 'serviceIntro' } as const
    const hasShownInterest = isInterested() || countReviews(service_id, now) >= frequentReviews
    // With two leaves counted for this service type a sheet can still open; from the third on, the
    // user goes straight back.
    if (!hasShownInterest || countLeaves(leave, now) >= mostSheets) return back()

    isDeciding = true
    const isEligible = await isNewCustomer(type_id)
    // `isNewCustomer` turns a failed request into false, so the flag is released then too.
    isDeciding = false
    if (!isEligible) return back()

    // Uses the `now` that the counts were made with, however long the sheet stays open.
    function onLeave() {
      recordLeave(leave, now)
      back()
    }
    if (is_platform_consultation && $checkMembership())
      sheets.createRegainConsultationPopup(onLeave, () => linkRule('34', { params: String(service_id), trusted: true }))
    else sheets.createRegainLineAtPopup(onLeave)
  }

  useBackKey(goBack)
  return goBack
}
