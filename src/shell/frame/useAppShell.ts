/*
 * Connects the app frame to the router: once mounted, it copies the active page into the store at
 * each route change, and it provides the injected back step and alarm check to the components
 * below.
 */
import { f7 } from 'framework7-vue'
import { onMounted, provide, watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { goBackFrom, pageCovered } from '@/ui/layout/pageInjections'
import { givePortalRoom } from '../portal/portalPages'
import { frontView, isAlarmOpen, viewOf } from '../router/frontView'
import { backIn } from '../router/screens'
import { useTabMarks } from './useTabMarks'
import { activePage, routerOf } from '../router/views'

function stepBackFrom(element: Element) {
  const view = viewOf(element)
  // An element outside its view's current page is ignored, so a page that was already left can't
  // close its successor.
  if (routerOf(view).currentPageEl.contains(element)) backIn(view)
}

/** State and event handlers of the app frame. */
export function useAppShell() {
  const store = useAppStore()
  provide(goBackFrom, stepBackFrom)
  provide(pageCovered, isAlarmOpen)

  onMounted(() => {
    const followPage = () => (store.viewName = activePage())
    f7.on('routeChange', followPage)
    watch(frontView, followPage) // the page below a closing screen shows before that screen's route changes
    followPage()
    f7.on('pageInit', givePortalRoom)
  })

  return useTabMarks()
}
