import { f7 } from 'framework7-vue'
import { nextTick, onMounted, provide, watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { goBackFrom } from '@/ui/layout/pageInjections'
import { givePortalRoom } from '../portal/portalPages'
import { frontView, viewOf } from '../router/frontView'
import { backIn, emptyScreen } from '../router/screens'
import { useTabMarks } from './useTabMarks'
import { activePage, frontRouter } from '../router/views'

/** Moves the focus to the title of the page that is visible again, for keyboard and screen reader users. */
function giveFocusBack() {
  const focused = document.activeElement
  const isLost = focused === document.body || focused?.closest('.login-screen')
  if (isLost) frontRouter().view.el.querySelector<HTMLElement>('.page-current h1')?.focus({ preventScroll: true })
}

/** State and event handlers of the app frame. */
export function useAppShell() {
  const store = useAppStore()
  provide(goBackFrom, (element) => backIn(viewOf(element)))

  onMounted(() => {
    store.setDeviceWidth(f7.width)
    store.setDeviceHeight(f7.height)
    const followPage = () => store.setViewName(activePage())
    f7.on('routeChange', followPage)
    watch(frontView, followPage) // the page below a closing screen shows before that screen's route changes
    followPage()
    f7.on('pageInit', givePortalRoom)
  })

  function memberloginClose() {
    emptyScreen('loginScreen')
    store.toggleLoginPage(false)
    void nextTick(giveFocusBack)
  }

  function onServiceScreenClosed() {
    emptyScreen('serviceScreen')
    store.setServicePage(false)
    void nextTick(giveFocusBack)
  }

  return { marks: useTabMarks(), memberloginClose, onServiceScreenClosed }
}
