import {
  computed,
  getCurrentInstance,
  inject,
  nextTick,
  onMounted,
  provide,
  ref,
  watch,
  type InjectionKey,
  type Ref,
  type ShallowRef,
} from 'vue'
import { afterNextPaint } from '../afterNextPaint'
import { pageCovered } from '../layout/pageInjections'
import { keepScrollPlaces } from '../layout/scrollPlaces'
import { useFocusTrap } from './useFocusTrap'

/** Provided by a modal for those inside it. */
const outerModal: InjectionKey<Readonly<Ref<boolean>>> = Symbol('outerModal')

/** The attributes by which scoped styles of the components around a modal reach its element. */
function scopeAttributes() {
  const attributes: Record<string, string> = {}
  for (let each = getCurrentInstance(); each; each = each.parent) {
    if (each.vnode.scopeId) attributes[each.vnode.scopeId] = ''
    if (each.parent?.subTree !== each.vnode) break
  }
  return attributes
}

/**
 * The props and listeners of a sheet or popup. It is hidden while another page covers its own, and returns with its
 * page; `opened` stays true meanwhile. It closes with the sheet or popup that contains it.
 *
 * framework7 moves an open modal out of its page, and a closed one to the end of its parent. So its component needs a
 * hidden element around it, which keeps the place where Vue inserts other content.
 */
export function useModal(opened: Ref<boolean>, title: Readonly<ShallowRef<HTMLElement | null>>, onEscape: () => void) {
  watch(inject(outerModal, ref(true)), (isOpen) => isOpen || (opened.value = false))
  provide(outerModal, opened)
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

  let scrollBack = () => {}
  /** If it is opened again meanwhile, it waits: framework7 would listen to clicks twice, and never stop. */
  const isSlidingOut = ref(false)

  /** A modal that closes because its page is covered returns with it. */
  function onClose() {
    isSlidingOut.value = true
    const modal = title.value?.closest('[role=dialog]')
    if (!isCovered.value) opened.value = false
    else if (modal) scrollBack = keepScrollPlaces(modal)
  }

  const isWanted = computed(() => opened.value && mayOpen.value && !isCovered.value)
  const scopes = scopeAttributes()
  const props = computed(() => ({
    ...scopes,
    ...focus.attributes,
    'data-keeps-place': keepsPlace.value || undefined,
    'data-comes-back': (isWanted.value && isSlidingOut.value) || undefined, // for the back key
    opened: isWanted.value && !isSlidingOut.value,
  }))
  return {
    titleId: focus.titleId,
    props,
    isDrawn,
    onOpen: () => keepsPlace.value && scrollBack(),
    onOpened: () => focus.takeFocus(),
    onClose,
    onClosed() {
      isSlidingOut.value = false
      if (!isCovered.value) focus.giveFocusBack()
    },
  }
}
