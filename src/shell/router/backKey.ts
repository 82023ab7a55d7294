import { f7 } from 'framework7-vue'
import { onScopeDispose } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { exitApp, moveToBackground, onBackKey } from '@/device/lifeCycle'
import { comesBack, inPage, topModal } from '@/ui/modals/modalStack'
import { frontView } from './frontView'
import { backIn } from './screens'
import { onPageMounted } from '../page/usePageEvents'
import { frontRouter } from './views'

const frontPage = () => frontRouter().currentPageEl
const pageHandlers = new WeakMap<Element, Set<() => unknown>>()

/**
 * Replaces the default step back for this page while the component is mounted; the handler mounted last wins. An open
 * sheet or popup still closes first.
 */
export function useBackKey(handler: () => unknown) {
  let handlers: Set<() => unknown> | undefined
  onPageMounted((page) => {
    handlers = pageHandlers.get(page) ?? new Set()
    pageHandlers.set(page, handlers.add(handler))
  })
  onScopeDispose(() => handlers?.delete(handler), true)
}

export const installBackKey = () =>
  onBackKey(() => {
    const handlers = pageHandlers.get(frontPage()) ?? []
    handleBackKey([...handlers].at(-1) ?? stepBack)
  })

/** The default handling of the back key, for a page's own handler to fall back on. */
export const onBackPage = () => handleBackKey(stepBack)

function handleBackKey(onPage: () => unknown) {
  const store = useAppStore()
  if (store.backButtonPrevent) return
  if (store.systemMaintenance.open) return exitApp()
  const modal = topModal(frontPage())
  if (modal) closeModal(modal)
  else onPage()
}

function stepBack() {
  const view = frontView()
  const { history, allowPageChange } = frontRouter()
  if (view !== 'main' || history.length > 1) backIn(view)
  else if (allowPageChange) moveToBackground() // not by a second press while the home page slides in
}

function closeModal(modal: HTMLElement) {
  if (modal.dataset.backKey === 'own') return // must stay open, or listens to the key itself
  if (modal.matches(`${inPage}, ${comesBack}`))
    return modal.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  if (modal.matches('.sheet-modal')) return f7.sheet.close(modal)
  const closeButton = modal.querySelector<HTMLElement>('.closes-popup') // may ask for confirmation
  return closeButton ? closeButton.click() : f7.popup.close(modal)
}
