import { computed, onBeforeUnmount, onMounted, ref, type ShallowRef } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { freeShift, keepInside, nearestEdge, type Limits, type Point } from './portalPlace'

const size = 58
/** Movement up to this many pixels still counts as a tap. */
const tremble = 8
/** Must stay visible or free to tap. A wide row can still be tapped beside the button. */
const smallThings = ':is(button, a, input, label, [role="img"], .status-tag, .price-text, .entry-card .action)'

/** The button's position: follows the finger while dragged, then snaps to an edge of `area`. */
export function usePortalPlace(area: Readonly<ShallowRef<HTMLElement | null>>) {
  const store = useAppStore()
  const limits = ref<Limits>()
  const dragged = ref<Point>()
  let grip: Point | undefined
  let wasDragged = false

  const observer = new ResizeObserver(() => {
    if (!area.value) return
    const { top, left, right, bottom } = area.value.getBoundingClientRect()
    limits.value = { top, left, right: right - size, bottom: bottom - size }
  })
  onMounted(() => area.value && observer.observe(area.value))
  onBeforeUnmount(() => observer.disconnect())

  const place = computed(() => {
    if (!limits.value) return undefined
    const firstPlace = { x: limits.value.right, y: innerHeight - 102 - size }
    return nearestEdge(store.portalButtonPosition ?? firstPlace, limits.value)
  })
  /** How far the button has moved up or down, off the small things of the page. */
  const shift = ref(0)
  const position = computed(
    () => dragged.value ?? (place.value && { x: place.value.x, y: place.value.y + shift.value }),
  )

  function moveAside() {
    if (!place.value || !limits.value || grip) return // never away from the finger
    const boxes = [...document.querySelectorAll(`.page-current ${smallThings}`)].map((each) =>
      each.getBoundingClientRect(),
    )
    const small = boxes.filter(({ width }) => width < innerWidth / 2)
    shift.value = freeShift(place.value, size, limits.value, small)
  }

  function hold({ currentTarget, pointerId, clientX, clientY }: PointerEvent) {
    if (!position.value || !(currentTarget instanceof Element)) return
    currentTarget.setPointerCapture(pointerId)
    grip = { x: clientX - position.value.x, y: clientY - position.value.y }
    wasDragged = false
  }

  function drag({ clientX, clientY }: PointerEvent) {
    if (!grip || !limits.value || !position.value) return
    const to = { x: clientX - grip.x, y: clientY - grip.y }
    wasDragged ||= Math.hypot(to.x - position.value.x, to.y - position.value.y) > tremble
    if (wasDragged) dragged.value = keepInside(to, limits.value)
  }

  function release() {
    if (dragged.value && limits.value) {
      store.portalButtonPosition = nearestEdge(dragged.value, limits.value)
      shift.value = 0
    }
    dragged.value = grip = undefined
  }

  /** Ignores the click that ends a drag. Keyboard clicks (`detail` 0) always count. */
  const isTap = ({ detail }: MouseEvent) => !wasDragged || !detail

  return { position, dragged, moveAside, hold, drag, release, isTap }
}
