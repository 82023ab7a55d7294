import { computed, ref, shallowRef } from 'vue'
import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { memberRef } from './state'

const noAuthRedirect = { mode: '', clientId: '', targeturl: '', browsertitle: '', askers: [] as string[] }
const noLinkRedirect = { referrer: '', title: '' }

/** In-app browser windows, and the state of links between them and the app. */
export function browserState() {
  const browserInstances = shallowRef<BrowserInstance[]>([])
  const addBrowserInstance = (instance: BrowserInstance) =>
    (browserInstances.value = [...browserInstances.value, instance])

  /** The visible windows, topmost last. Minimised and closed ones aren't listed. */
  const shownBrowsers = shallowRef<BrowserInstance[]>([])
  const browserInFront = computed(() => shownBrowsers.value.at(-1))
  const setBrowserShown = (browser: BrowserInstance, isShown: boolean) => {
    const others = shownBrowsers.value.filter((shown) => shown !== browser)
    shownBrowsers.value = isShown ? [...others, browser] : others
  }

  const memberAuthRedirect = ref(noAuthRedirect)
  const setMemberAuthRedirect = (redirect: Partial<typeof noAuthRedirect>) => {
    memberAuthRedirect.value = { ...noAuthRedirect, ...redirect }
  }

  /** The web page whose link opened a page of the app. */
  const inAppLinkRedirect = memberRef(noLinkRedirect)
  const resetInAppLinkRedirect = () => (inAppLinkRedirect.value = noLinkRedirect)

  return {
    browserInstances,
    addBrowserInstance,
    shownBrowsers,
    browserInFront,
    setBrowserShown,
    memberAuthRedirect,
    setMemberAuthRedirect,
    inAppLinkRedirect,
    resetInAppLinkRedirect,
  }
}
