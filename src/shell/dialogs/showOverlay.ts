import { createApp, h, ref, Transition, type Component } from 'vue'

/** Duration of the closing transition, in milliseconds. */
const duration = 300

/** Mounts a component above everything else until it emits `close`. Works outside components. */
export function showOverlay(overlay: Component, props: object = {}) {
  const shown = ref(true)
  const place = document.body.appendChild(document.createElement('div'))
  const app = createApp(() =>
    h(
      Transition,
      {
        duration,
        onAfterLeave() {
          app.unmount()
          place.remove()
        },
      },
      () => shown.value && h(overlay, { ...props, onClose: () => (shown.value = false) }),
    ),
  )
  app.mount(place)
}
