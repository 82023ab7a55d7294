import { computed, inject, nextTick, onMounted, ref, watch, type Ref, type ShallowRef } from 'vue'
import { afterNextPaint } from '../afterNextPaint'
import { pageCovered } from '../layout/pageInjections'
import { useFocusTrap } from './useFocusTrap'

/**
 * The props and listeners of a sheet or popup. It is hidden while another page covers its own, and returns with its
 * page; `opened` stays true meanwhile.
 */
export function useModal(opened: Ref<boolean>, title: Readonly<ShallowRef<HTMLElement | null>>, onEscape: () => void) {
  const focus = useFocusTrap(title, onEscape)
  const isCovered = inject(pageCovered, ref(false))
  /** Tells `modalStack` to keep the old z-index, so that stacked modals return in their order. */
  const keepsPlace = ref(false)
  watch([opened, isCovered], ([isOpen], [wasOpen]) => (keepsPlace.value = isOpen && wasOpen))

  /** A closed modal stays out of its page's first frame. */
  const isDrawn = ref(opened.value)
  const mayOpen = ref(false)
  async function draw() {
    isDrawn.value = true
    await nextTick() // framework7 neither slides in nor properly closes a modal that was created open
    mayOpen.value = true
  }
  watch(opened, draw)
  onMounted(async () => {
    if (!opened.value) await afterNextPaint()
    await draw()
  })

  const props = computed(() => ({
    ...focus.attributes,
    'data-keeps-place': keepsPlace.value || undefined,
    opened: opened.value && mayOpen.value && !isCovered.value,
    'onUpdate:opened': (isOpen: boolean) => isCovered.value || (opened.value = isOpen),
  }))
  return {
    titleId: focus.titleId,
    props,
    isDrawn,
    onOpened: () => focus.takeFocus(),
    onClosed: () => isCovered.value || focus.giveFocusBack(),
  }
}
