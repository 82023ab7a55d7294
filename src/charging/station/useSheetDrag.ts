import { onBeforeUnmount, onMounted, ref, type Ref, type ShallowRef } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { stepAfterDrag, type SheetStep } from './sheetSteps'

/** How far a finger moves before it drags the sheet instead of tapping something in it. */
const slop = 8

/**
 * Moves a bottom sheet with the finger. `travel` is how far it has been dragged, in pixels, upward positive. At the
 * highest step, a list that is scrolled away from its top keeps the gesture.
 */
export function useSheetDrag(sheet: Readonly<ShallowRef<HTMLElement | null>>, step: Ref<SheetStep>) {
  const travel = ref<number>()
  let start: { y: number; id: number } | undefined

  const scrollsList = (target: EventTarget | null) => {
    const list = target instanceof Element ? target.closest('.sheet-list') : null
    return step.value === 3 && list !== null && list.scrollTop > 0
  }

  function onDown({ clientY, pointerId, target, isPrimary, button }: PointerEvent) {
    if (isPrimary && !button && !scrollsList(target)) start = { y: clientY, id: pointerId }
  }

  function onMove({ clientY, pointerId }: PointerEvent) {
    if (start?.id !== pointerId) return
    const distance = start.y - clientY
    if (travel.value === undefined) {
      if (Math.abs(distance) < slop) return
      if (step.value === 3 && distance > 0) return end() // it can't go higher: the list scrolls
      sheet.value?.setPointerCapture(pointerId)
    }
    travel.value = distance
  }

  function onUp({ pointerId }: PointerEvent) {
    if (start?.id !== pointerId) return
    const next = stepAfterDrag(step.value, travel.value ?? 0)
    if (next !== step.value)
      void $firebaseLogEvent('社區充電站', next > step.value ? '充電站抽屜選單上滑' : '充電站抽屜選單下滑')
    step.value = next
    end()
  }

  /** The browser has taken the gesture, to scroll a list. */
  function end() {
    start = undefined
    setTimeout(() => (travel.value = undefined)) // after the click that follows a drag with the mouse
  }

  const swallowClick = (event: Event) => travel.value !== undefined && event.stopPropagation()

  /** Keeps a list at its top from taking a downward swipe, which lowers the sheet. */
  let touchY = 0
  const onTouchStart = ({ touches }: TouchEvent) => (touchY = touches[0]?.clientY ?? 0)
  function onTouchMove(event: TouchEvent) {
    const isDownward = (event.touches[0]?.clientY ?? 0) > touchY
    if (start && (travel.value !== undefined || isDownward) && event.cancelable) event.preventDefault()
  }

  const listeners = {
    pointerdown: onDown,
    pointermove: onMove,
    pointerup: onUp,
    pointercancel: end,
    touchstart: onTouchStart,
    touchmove: onTouchMove,
  }
  onMounted(() => {
    for (const [type, listener] of Object.entries(listeners))
      sheet.value?.addEventListener(type, listener as EventListener, { passive: type !== 'touchmove' })
    sheet.value?.addEventListener('click', swallowClick, { capture: true })
  })
  onBeforeUnmount(() => (start = undefined))

  return { travel }
}
