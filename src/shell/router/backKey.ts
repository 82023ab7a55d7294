import { f7 } from 'framework7-vue'
import { useAppStore } from '@/backend/store/appStore'
import { exitApp, moveToBackground, onBackKey } from '@/device/lifeCycle'
import { loginScreenBack, serviceScreenBack } from './screens'
import { onPageMounted } from '../page/usePageEvents'
import { frontRouter, routerOf } from './views'

const pageHandlers = new WeakMap<Element, () => unknown>()

/** For a page that handles the back key itself; the app's own handler then stays out of it. */
export const useBackKey = (handler: () => unknown) => onPageMounted((page) => pageHandlers.set(page, handler))

export const installBackKey = () =>
  onBackKey(() => {
    const page = frontRouter().view.el.querySelector('.page-current')
    const ownHandler = page && pageHandlers.get(page)
    ;(ownHandler ?? onBackPage)()
  })

/** The first case that applies decides. */
export function onBackPage() {
  const store = useAppStore()
  if (store.backButtonPrevent) return
  if (store.systemMaintenance.open) return exitApp()
  if (store.loginPageOpen) return loginScreenBack()
  if (store.servicePageOpen) return serviceScreenBack()
  if (closeModal()) return
  const router = routerOf('main')
  if (router.history.length > 1) router.back()
  else moveToBackground()
}

function closeModal() {
  const sheet = document.querySelector<HTMLElement>('.sheet-modal.modal-in')
  const popup = document.querySelector<HTMLElement>('.popup.modal-in')
  // Those that may not be closed, or see to the key themselves, say so.
  if ([sheet, popup].some((modal) => modal?.dataset.backKey === 'own')) return true
  if (sheet) return f7.sheet.close(sheet)
  if (!popup) return false
  const view = popup.querySelector<HTMLElement>('.view')
  const inner = view && f7.views.get(view).router
  if (inner && inner.history.length > 1) return inner.back()
  const closeButton = popup.querySelector<HTMLElement>('.closes-popup') // may ask first
  if (!closeButton) return f7.popup.close(popup)
  closeButton.click()
  return true
}
