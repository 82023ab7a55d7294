/*
 * Shares the service of an order from one of three occasions. Each run logs the event and closes
 * the open popup before it looks at the service. One that is unavailable or off the shelf ends in
 * a toast; otherwise the share is prepared with a text and the referral code. The closing step is
 * returned as a function, not run inside the action.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { readMembership } from '@/backend/session/membership'
import { $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { oneTap, useAction } from '@/shell/page/useAction'
import { serviceIsNotAvaliable, serviceIsNotOnShelf } from '../../../serviceRecord'
import { prepareServiceShare } from '../../../shareService'
import type { OrderPage } from '../useOrderDetail'
import { t } from './texts'

/** Where the member shares the service: in the "more" sheet, or after a rating that earns points or doesn't. */
type Occasion = 'more-action' | 'has-point' | 'no-point'

const events = {
  'more-action': ['訂單詳情頁', 'button_分享服務'],
  'has-point': ['滿意度評價', '評價完成_有獎勵_有分享_button_分享推薦碼'],
  'no-point': ['滿意度評價', '評價完成_無獎勵_有分享_button_分享推薦碼'],
} as const

export const referralCode = () => readMembership()?.personalInfo?.ReferralCode ?? ''

/**
 * An empty code selects the other pair of texts, so that no sentence is left with a gap where the
 * code belongs.
 */
function shareText(title: string, code: string) {
  const key = code ? 'ServiceOrderDetail.ShareServiceDesc2' : 'ServiceOrderDetail.ShareServiceDesc3'
  return t(`${key}[0]`) + t('General.Quoted', { text: title }) + t(`${key}[1]`, { referrerCode: code })
}

export function useSharing({ records, service, openedPopup }: OrderPage, isHere: () => boolean) {
  const { run: shareService } = useAction(
    async (occasion: Occasion) => {
      const { service_title: title, service_id: id } = service.value
      void $firebaseLogEvent(events[occasion][0], `${events[occasion][1]}_${title}_${id}`)
      openedPopup.value = null
      if (serviceIsNotAvaliable(service.value))
        return () => $showToast(t('ServiceOrderDetail.ShareServiceNotAvaliableAlert'))
      if (serviceIsNotOnShelf(service.value))
        return () => $showToast(t('ServiceOrderDetail.ShareServiceNotOnShelfAlert'))
      const code = referralCode()
      // Only the text depends on the recommend offer; `prepareServiceShare` gets the code in both
      // cases.
      const text = shareText(title, records.value.hasRecommendOffer ? code : '')
      const share = await whileWaiting(prepareServiceShare(service.value, text, { code, parameter: 'referrer' }))
      // `isHere` is asked after the wait, because the member may have left while the share was
      // being prepared.
      return () => isHere() && share()
    },
    { ...oneTap, errors: { default: $disconnectionShowToast } },
  )
  return shareService
}
