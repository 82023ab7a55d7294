/*
 * Shares a service with a text that depends on its recommendation offer and on the user's referral
 * code. `fetchRecommendOffer` should have ended before a tap on share, since until then `goShare`
 * takes the service to have no offer. The share is prepared while the user waits, and opens only
 * if the page is still in front.
 */
import type { Ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { recommendOfferGetRecommendOfferDataByServiceId } from '@/backend/endpoints/services'
import { listFrom } from '@/backend/http'
import type { Service } from '@/backend/records/services'
import { $checkMembership, readMembership } from '@/backend/session/membership'
import { $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { oneTap, useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { serviceIsNotOnShelf } from '../../serviceRecord'
import { prepareServiceShare } from '../../shareService'
import { t, tList } from '../texts'

function shareText(title: string, hasRecommendOffer: boolean, code?: string | null) {
  const withOffer = code ? 'ServiceIntro.MemberShareText' : 'ServiceIntro.ShareText'
  // Without an offer the code makes no difference to the choice of text. The list holds what goes
  // before and after the quoted title.
  const [opening = '', closing = ''] = tList(hasRecommendOffer ? withOffer : 'ServiceIntro.NoRecommendOfferShareText')
  // A replacement function inserts the code literally; in a plain string, JavaScript would expand
  // patterns such as `$&`. Only the first placeholder is replaced.
  return opening + t('General.Quoted', { text: title }) + closing.replace('{referrerCode}', () => code ?? '')
}

export function useShare(ServiceId: string, service: Ref<Service | undefined>) {
  const { isInFront } = usePageEvents()
  const { data: hasRecommendOffer, load: fetchRecommendOffer } = useLoad(
    async () => listFrom(await recommendOfferGetRecommendOfferDataByServiceId({ ServiceId })).length > 0,
    false,
    { immediate: false },
  )

  const { run: goShare } = useAction(
    async () => {
      // A service that hasn't loaded yet gets the same toast as one that is off the shelf.
      if (!service.value || serviceIsNotOnShelf(service.value))
        return () => $showToast(t('ServiceIntro.ServiceCanNotShare'))
      const { service_title } = service.value
      const who = t($checkMembership() ? 'ServiceIntro.HasLogin' : 'ServiceIntro.NotLogin')
      void $firebaseLogEvent('商品頁', `分享_${who}_${service_title}_${ServiceId}`)
      const code = readMembership()?.personalInfo?.ReferralCode
      const text = shareText(service_title, hasRecommendOffer.value, code)
      const share = await whileWaiting(prepareServiceShare(service.value, text, { code, parameter: 'discount' }))
      return () => isInFront.value && share()
    },
    { ...oneTap, errors: { default: $disconnectionShowToast } },
  )

  return { fetchRecommendOffer, goShare }
}
