import { ref } from 'vue'
import type { BrowserInstance } from '@/device/inAppBrowser'
import { handle, state } from './state'

interface BrowserData {
  open: boolean
  status: 'loadstart' | 'loadstop' | 'exit' | null
  url: string | null
}

const noAuthRedirect = { mode: '', clientId: '', targeturl: '', browsertitle: '' }
const noLinkRedirect = { referrer: '', title: '' }

/** The windows of the in-app browser, and the ways between them and the app. */
export function browserState() {
  const [browserInFront, setBrowserInFront] = handle<BrowserInstance | null>(null)
  const [browserInstances, setBrowserInstances] = handle<BrowserInstance[]>([])
  const addBrowserInstance = (instance: BrowserInstance) => setBrowserInstances([...browserInstances.value, instance])
  const clearAllBrowserInstances = () => setBrowserInstances([])

  const browserData = ref<BrowserData>({ open: false, status: null, url: null })
  /** Late events of a window that is no longer in front change nothing. */
  function setBrowserData({ instanceId, ...change }: Partial<BrowserData> & { instanceId?: string }) {
    const front = browserInFront.value?.instanceId
    if (instanceId && front && instanceId !== front) return
    browserData.value = { ...browserData.value, ...change }
  }

  const memberAuthRedirect = ref(noAuthRedirect)
  const setMemberAuthRedirect = (redirect: Partial<typeof noAuthRedirect>) => {
    memberAuthRedirect.value = { ...noAuthRedirect, ...redirect }
  }

  /** The web page that has sent the person into the app. */
  const [inAppLinkRedirect, setInAppLinkRedirect] = state(noLinkRedirect)
  const resetInAppLinkRedirect = () => setInAppLinkRedirect(noLinkRedirect)

  return {
    browserInFront,
    setBrowserInFront,
    browserInstances,
    addBrowserInstance,
    clearAllBrowserInstances,
    browserData,
    setBrowserData,
    memberAuthRedirect,
    setMemberAuthRedirect,
    inAppLinkRedirect,
    setInAppLinkRedirect,
    resetInAppLinkRedirect,
  }
}
