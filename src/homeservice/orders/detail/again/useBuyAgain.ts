/*
 * Checks whether an order can be repeated, prepares a draft from it and opens the options screen.
 * The checks run from membership over the kind of order and the state of the service to its
 * coverage, and the first that fails ends the action. The old contacts and choices are loaded
 * after that, and the stores are written last, so an attempt that stops earlier leaves the current
 * draft alone. Toasts, dialogs and the screen change are returned as functions instead of being
 * called here.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { mainGetGroupDetailByHasPromotionTag } from '@/backend/endpoints/services'
import { dataOf } from '@/backend/http'
import { $checkMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { $showToast } from '@/shell/dialogs/dialogs'
import { $noCommunityConfirm, membershipConfirm } from '@/shell/dialogs/invitations'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { oneTap, useAction } from '@/shell/page/useAction'
import { serviceScreenOpen } from '@/shell/router/screens'
import { checkCoverage } from '../../../coverage/coverage'
import { offerServiceWish } from '../../../coverage/wishDialog'
import { canUsePromotion } from '../../../options/optionRules'
import { useOrderDraftStore } from '../../../parts/orderDraft'
import { emptySelection } from '../../../parts/selection'
import { readRedirection, serviceIsNotAvaliable, setReservationFormat } from '../../../serviceRecord'
import { t } from '../more/texts'
import type { OrderPage } from '../useOrderDetail'
import { repeatContacts } from './repeatContacts'
import { repeatSelection } from './repeatSelection'

/** Opens the service's options with what this order had. */
export function useBuyAgain({ records, service, flags, openedPopup }: OrderPage, isHere: () => boolean) {
  const store = useAppStore()

  async function prepareOrder() {
    // Null stands for a service that is now redirected; the caller answers it with a toast instead
    // of a draft.
    if (await readRedirection(service.value)) return null
    const { service_id: id } = service.value
    const options = emptySelection(dataOf(await mainGetGroupDetailByHasPromotionTag({ id })), {
      withoutPromotions: !canUsePromotion(service.value),
    })
    const order = records.value.orderDetailData
    // The contacts are awaited before the selection is filled. `isServiceModify` from
    // repeatSelection becomes part of the draft, so the changes it found travel along.
    return { serviceId: id, isAgreeTerms: false, ...(await repeatContacts(order)), ...repeatSelection(options, order) }
  }

  const { run: goBuyAgain } = useAction(async () => {
    if (!$checkMembership()) return membershipConfirm
    openedPopup.value = null
    if (flags.value.isMultiplePackageOrder) return () => $showToast(t('ServiceOrderDetail.BuyAgainMultiContactAlert'))
    if (serviceIsNotAvaliable(service.value)) return () => $showToast(t('ServiceOrderDetail.BuyAgainServiceCloseAlert'))
    const coverage = await checkCoverage(service.value)
    if (coverage === 'noCommunity') return $noCommunityConfirm
    if (coverage !== 'covered') return () => offerServiceWish(service.value.service_id)

    const orderData = await whileWaiting(prepareOrder())
    // Loading takes time, and the user may have left the page meanwhile. Without this check the
    // draft would be replaced and another screen opened from under them.
    if (!isHere()) return
    if (!orderData) return () => $showToast(t('ServiceOrderDetail.BuyAgainItemChangeAlert'))
    store.clearServiceDataAllData()
    store.setServiceDataIntroData(setReservationFormat(service.value))
    useOrderDraftStore().orderData = orderData
    // Not awaited, so the screen doesn't wait for the logging.
    void $firebaseLogEvent('訂單詳情頁', `再買一次_${orderData.serviceId}_${service.value.service_title}`)
    return () => serviceScreenOpen('serviceOption')
  }, oneTap)
  return goBuyAgain
}
