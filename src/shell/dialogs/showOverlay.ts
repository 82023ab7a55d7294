import { createApp, h, ref, Transition, type Component, type Ref } from 'vue'
import { onSignOut } from '@/backend/store/state'
import { pageCovered } from '@/ui/layout/pageInjections'
import { isAlarmOpen } from '../router/frontView'

/** Duration of the closing transition, in milliseconds. */
const duration = 300

let overlays = 0

const mounted = new Set<Ref<boolean>>()
onSignOut(() => mounted.forEach((shown) => (shown.value = false)))

/**
 * Mounts a component above everything but alarms until it emits `close` or the caller closes it. Works outside components.
 * `closed` resolves with the value of that event. A sign-out removes the overlay without resolving it.
 */
export function showOverlay<Answer = void>(overlay: Component, props: object = {}) {
  const shown = ref(true)
  mounted.add(shown)
  let close!: (answer: Answer) => void
  const closed = new Promise<Answer>((resolve) => {
    close = (answer) => {
      shown.value = false
      resolve(answer)
    }
  })
  const place = document.body.appendChild(document.createElement('div'))
  const app = createApp(() =>
    h(
      Transition,
      {
        duration,
        onAfterLeave() {
          mounted.delete(shown)
          app.unmount()
          place.remove()
        },
      },
      () => shown.value && h(overlay, { ...props, onClose: close }),
    ),
  )
  app.provide(pageCovered, isAlarmOpen.value ? ref(false) : isAlarmOpen)
  app.config.idPrefix = `overlay${++overlays}` // `useId` counts per app
  app.mount(place)
  return { closed, close }
}
