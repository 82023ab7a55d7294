/*
 * Runs a floating consultation button and its tooltip. The tooltip shows while `canShown` is true
 * and `hasClosed` is false. Scrolling or the timer sets the first and closing sets the second;
 * neither goes back to false, so a closed tooltip stays closed.
 */
import { computed, onScopeDispose, ref, watch, type Ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import type { Service } from '@/backend/records/services'
import { $checkMembership } from '@/backend/session/membership'
import { startQuickConsultation } from '@/navigation/flows/consultations'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import { useAction } from '@/shell/page/useAction'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { t } from '../texts'

const tooltipDelay = 10_000

/** The floating entry to customer service. Its tooltip shows after a while, or after a quarter of the page. */
export function useQuickConsultation(service: Ref<Service | undefined>, scrolledPercent: Ref<number>) {
  const { isInFront } = usePageEvents()
  const canShown = ref(false)
  const hasClosed = ref(false)
  const hasConsulted = ref(false)
  // `||=` keeps the tooltip when the user scrolls back up: 26 sets it and a later 10 doesn't unset
  // it. Exactly 25 isn't enough.
  watch(scrolledPercent, (percent) => (canShown.value ||= percent > 25))

  let timer: ReturnType<typeof setTimeout> | undefined
  // `true` keeps Vue from warning when there is no active scope.
  onScopeDispose(() => clearTimeout(timer), true)

  const { run: goQuickConsultation } = useAction(
    async () => {
      if (!$checkMembership()) return membershipConfirm
      if (!service.value) return
      hasConsulted.value = true
      const { service_title, service_id } = service.value
      void $firebaseLogEvent('商品頁', `button_平台諮詢_${service_title}_${service_id}`)
      await startQuickConsultation(service_id, {
        question: t('ServiceIntro.GoPlatformConsultationCheckText'),
        // A function, so that it tells whether the page is in front at the time of asking, not at
        // the tap.
        isWanted: () => isInFront.value,
      })
    },
    { cooldown: 1000 },
  )

  return {
    hasConsulted,
    showsTooltip: computed(() => canShown.value && !hasClosed.value),
    // `??=` keeps the first timer, so the ten seconds run from the first call however often this
    // is called.
    startTooltipTimer: () => (timer ??= setTimeout(() => (canShown.value = true), tooltipDelay)),
    closePlatformConsultationTooltip: () => (hasClosed.value = true),
    goQuickConsultation,
  }
}
