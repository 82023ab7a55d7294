/*
 * Ties the app's frame to the store. Once mounted, it records the screen size and keeps the name
 * of the page in front current; a login type that turns null sends the main view home and opens
 * the login screen.
 */
import { f7 } from 'framework7-vue'
import { onMounted, watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { emptyLayer, loginScreenOpen } from './layers'
import { useTabMarks } from './useTabMarks'
import { activePage, routerOf } from './views'

/** What the frame does around its pages: follows the route in front, and the member who goes. */
export function useAppShell() {
  const store = useAppStore()

  onMounted(() => {
    store.setDeviceWidth(f7.width)
    store.setDeviceHeight(f7.height)
    f7.on('routeChange', () => store.setViewName(activePage()))
    // The listener hears only later changes, so the first page is recorded here.
    store.setViewName(activePage())
  })

  watch(
    () => store.loginType,
    (loginType) => {
      // Signing in changes the login type too, but only a change to null matters.
      if (loginType !== null || store.loginPageOpen) return
      routerOf('main').back('/', { force: true, animate: false })
      void loginScreenOpen()
    },
  )

  function memberloginClose() {
    emptyLayer('loginScreen')
    store.toggleLoginPage(false)
  }

  function clearServiceData() {
    emptyLayer('serviceScreen')
    store.clearServiceDataAllData()
    store.setServicePage(false)
  }

  return { marks: useTabMarks(), memberloginClose, clearServiceData }
}
