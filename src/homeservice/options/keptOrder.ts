import { onScopeDispose, watch, type Ref } from 'vue'
import { onAppEvent } from '@/base/events'
import { isExpiredMemberBack } from '@/backend/session/signOut'
import { useAppStore } from '@/backend/store/appStore'
import { $showToast } from '@/shell/dialogs/dialogs'
import { serviceScreenOpen } from '@/shell/router/screens'
import { useOrderDraftStore } from '../parts/orderDraft'
import { orderedService } from '../parts/orderSteps'
import { t } from './texts'

/** The end of a session drops the order. Returns how to take it up again. */
function copyOrder() {
  const store = useAppStore()
  const draft = useOrderDraftStore()
  const service = orderedService()
  const { orderData, orderConfirmData } = draft
  if (!service || !orderData) return null
  return async () => {
    store.setServiceDataIntroData(service)
    draft.orderData = orderData
    draft.orderConfirmData = orderConfirmData
    const { isPlatformConsultation, platformConsultationId } = orderData
    await serviceScreenOpen('serviceOption', { isPlatformConsultation, platformConsultationId })
    $showToast(t('ServiceOption.OrderKept'))
  }
}

function offerAfterSignIn(reopen: () => unknown) {
  const store = useAppStore()
  const stop = watch(
    () => store.loginType !== null && !store.loginPageOpen,
    (isSignInOver) => {
      if (!isSignInOver) return
      stop()
      if (isExpiredMemberBack()) void reopen()
    },
  )
}

/**
 * For each step of an order: if the session expires while it is the current one, `save` adds it to the draft, and the order
 * goes on once the same member has signed in again. `save` returns false if nothing must be kept, as after ordering.
 */
export function keepOrderOnExpiry(isCurrent: Ref<boolean>, save: () => unknown) {
  const stop = onAppEvent('sessionExpiring', () => {
    const reopen = isCurrent.value && save() !== false && copyOrder()
    if (reopen) offerAfterSignIn(reopen)
  })
  onScopeDispose(stop)
}
