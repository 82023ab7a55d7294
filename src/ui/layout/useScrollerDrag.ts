import { onBeforeUnmount, onMounted, type ShallowRef } from 'vue'

interface Drag {
  accepts: (target: Element, scroller: Element) => boolean
  /** `distance` is in pixels from where the touch began; right and down are positive. */
  onMove: (distance: number) => void
  /** A cancelled drag ends with the distance 0. */
  onEnd: (distance: number) => void
}

/** How far a finger moves before its direction is decided. */
const slop = 10

/** The element that scrolls a page, popup or sheet. */
export const scrollerOf = (element?: Element | null) => element?.closest<HTMLElement>('.page-content, .sheet-content')

/** Follows one-finger drags along an axis in the scroller around `root`, while `root` is displayed. */
export function useScrollerDrag(root: Readonly<ShallowRef<HTMLElement | null>>, axis: 'x' | 'y', drag: Drag) {
  let scroller: HTMLElement | null | undefined
  let start: Touch | undefined
  let distance: number | undefined

  function end(finalDistance = 0) {
    if (distance !== undefined) drag.onEnd(finalDistance)
    start = distance = undefined
  }

  const listeners = {
    touchstart: ({ touches, target }: TouchEvent) => {
      end()
      if (touches.length > 1 || !scroller || !root.value?.offsetParent) return
      if (target instanceof Element && drag.accepts(target, scroller)) start = touches[0]
    },
    touchmove: ({ touches: { 0: touch } }: TouchEvent) => {
      if (!start || !touch) return
      const x = touch.clientX - start.clientX
      const y = touch.clientY - start.clientY
      const [along, across] = axis === 'x' ? [x, y] : [y, x]
      if (distance === undefined) {
        if (Math.hypot(x, y) < slop) return
        if (Math.abs(along) <= Math.abs(across)) return end()
      }
      drag.onMove((distance = along))
    },
    touchend: () => end(distance),
    touchcancel: () => end(),
  }
  const types = Object.keys(listeners) as (keyof typeof listeners)[]

  onMounted(() => {
    scroller = scrollerOf(root.value)
    for (const type of types) scroller?.addEventListener(type, listeners[type], { passive: true })
  })
  onBeforeUnmount(() => {
    for (const type of types) scroller?.removeEventListener(type, listeners[type])
  })
}
