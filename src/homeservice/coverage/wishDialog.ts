import { $firebaseLogEvent } from '@/base/analytics'
import type { Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { defineTexts } from '@/i18n/messages'
import { goServiceList } from '@/navigation/flows/homeServices'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import zhTW from './zhTW.json'

const { t } = defineTexts(zhTW)

/** Says that something isn't offered in the user's community. A wish for it is only an analytics event. */
export async function offerWish(subject: Id, afterWish?: () => unknown) {
  const question = {
    confirmTitle: t('ServiceOption.AdEnterNoValidCommunityAlertTitle'),
    confirmText: t('ServiceOption.AdEnterNoValidCommunityAlertText'),
    confirmButton: t('ServiceOption.AdEnterNoValidCommunityAlertConfirm'),
    cancelButton: t('ServiceOption.AdEnterNoValidCommunityAlertCancel'),
  }
  if (await $confirm(question)) {
    void $firebaseLogEvent('許願開放', `${subject}_${useAppStore().defaultCommunity?.id ?? 0}`)
    $showToast(t('ServiceOption.AdEnterNoValidCommunityToast'))
    await afterWish?.()
  }
}

/** After a wish for a service, the catalogue shows what is offered instead. */
export const offerServiceWish = (serviceId: Id) => offerWish(serviceId, () => goServiceList())
