import { createApp, h, ref, Transition, type Component } from 'vue'

/** As long as a closed dialog takes to leave. */
const duration = 300

/** Shows a component above everything, from wherever in the app, until it raises `close`. */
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
