import { computed, inject, ref, watch, type Ref, type ShallowRef } from 'vue'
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

  const props = computed(() => ({
    ...focus.attributes,
    'data-keeps-place': keepsPlace.value || undefined,
    opened: opened.value && !isCovered.value,
    'onUpdate:opened': (isOpen: boolean) => isCovered.value || (opened.value = isOpen),
  }))
  return {
    titleId: focus.titleId,
    props,
    onOpened: () => focus.takeFocus(),
    onClosed: () => isCovered.value || focus.giveFocusBack(),
  }
}
