import { f7 } from 'framework7-vue'
import { onMounted, watch } from 'vue'
import { EnvConfig } from '@/base/env'
import { accountPersonalInfo } from '@/backend/endpoints/account'
import { useAppStore } from '@/backend/store/appStore'
import { hasPushPermission } from '@/device/push'
import { hideSplash } from '@/device/splash'
import { installBackKey } from './backKey'
import { areLayersMounted, emptyLayer, loginScreenOpen, mountLayers } from './layers'
import { listenForPushes } from './pushes'
import { useTabMarks } from './useTabMarks'
import { activePage, routerOf } from './views'

const whenIdle = (task: () => void) =>
  'requestIdleCallback' in window ? requestIdleCallback(task, { timeout: 2000 }) : setTimeout(task, 2000)

/** What the frame does around its pages: follows the route in front, and the member who comes and goes. */
export function useAppShell() {
  const store = useAppStore()
  const marks = useTabMarks()

  onMounted(() => {
    store.setDeviceWidth(f7.width)
    store.setDeviceHeight(f7.height)
    f7.on('routeChange', () => store.setViewName(activePage()))
    store.setViewName(activePage())
    requestAnimationFrame(() => {
      installBackKey()
      void hideSplash()
      store.setIsSplashHide(true)
    })
    whenIdle(() => {
      void mountLayers()
      listenForPushes()
      loadMember()
    })
    // Developers open a page by its path: /#/guideline/List
    if (EnvConfig.Mode === 'local' && location.hash)
      routerOf('main').navigate(location.hash.slice(1), { animate: false })
  })

  /** Nothing on the first screen waits for these, and a failure leaves everything as it was. */
  function loadMember() {
    void hasPushPermission().then(store.togglePushNotificationOpen)
    if (!store.loginStatus) return
    void accountPersonalInfo().catch(() => undefined)
    void marks.checkOrderIsQuotedAndUnread()
    void marks.checkHasNotFillGameGiftInfo()
  }

  watch(
    () => store.loginType,
    (loginType) => {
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

  return { marks, areLayersMounted, memberloginClose, clearServiceData }
}
