import { reactive, watch, type Ref } from 'vue'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { usePageEvents } from '../page/usePageEvents'

/** The keys of new alarms that are on the screen. */
const shown = reactive(new Set<string>())

/** Each of these needs a notice: nobody has seen it, and no page is showing it. */
export const alarmsToTell = () => useOpenAlarms().unseen.filter(({ key }) => !shown.has(key))

const isCovered = () =>
  document.hidden ||
  useAppStore().shownBrowsers.length > 0 ||
  document.querySelector('dialog[open], :is(.popup, .sheet-modal).modal-in') !== null

function isInViewport(element: Element) {
  const { left, top, width, height } = element.getBoundingClientRect()
  const [x, y] = [left + width / 2, top + height / 2]
  return width > 0 && x > 0 && x < innerWidth && y > 0 && y < innerHeight
}

/** In milliseconds. */
const timeToSee = 3000

/**
 * For whatever draws open alarms: while `element` is on the screen, the alarms with these keys have no notice. On their own
 * pages, they have been seen then. The home page shows by itself, so there somebody has to go on from it after a while.
 */
export function useShownAlarms(
  element: Readonly<Ref<Element | null>>,
  keysOf: () => string[],
  { isOwnPage = true } = {},
) {
  const alarms = useOpenAlarms()
  const { isInFront, isCurrent } = usePageEvents()

  watch(
    () => (isInFront.value ? alarms.unseen.flatMap(({ key }) => (keysOf().includes(key) ? key : [])) : []).join('\n'),
    (joined, _, onCleanup) => {
      if (!joined) return
      const keys = joined.split('\n')
      let shownAt = Infinity
      function hide() {
        shownAt = Infinity
        keys.forEach((key) => shown.delete(key))
      }
      function look() {
        if (isCovered() || !element.value || !isInViewport(element.value)) return hide()
        if (isOwnPage) return alarms.markSeen(keys)
        shownAt = Math.min(shownAt, Date.now())
        keys.forEach((key) => shown.add(key))
      }
      look()
      const timer = setInterval(look, 1000)
      onCleanup(() => {
        clearInterval(timer)
        // A sign-in can cover the page by itself, while nobody is looking.
        if (!isCurrent.value && Date.now() - shownAt > timeToSee) alarms.markSeen(keys)
        hide()
      })
    },
    { immediate: true, flush: 'post' },
  )
}
