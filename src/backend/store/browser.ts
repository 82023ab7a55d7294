import { ref } from 'vue'
import { handle, state } from './state'

interface BrowserWindow {
  instanceId: string
  close(): void
}

interface BrowserData {
  open: boolean
  status: 'loadstart' | 'loadstop' | 'exit' | null
  url: string | null
}

const noAuthRedirect = { mode: '', clientId: '', targeturl: '', browsertitle: '' }
const noLinkRedirect = { referrer: '', title: '', pageChangeNum: 0 }

/** The windows of the in-app browser, and the ways between them and the app. */
export function browserState() {
  const [browserInFront, setBrowserInFront] = handle<BrowserWindow | null>(null)
  const [browserInstances, setBrowserInstances] = handle<BrowserWindow[]>([])
  const addBrowserInstance = (instance: BrowserWindow) => setBrowserInstances([...browserInstances.value, instance])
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

  const [inAppLinkRedirect, set] = state(noLinkRedirect)
  const resetInAppLinkRedirect = () => set(noLinkRedirect)
  /** Keeps what is not given, or given empty. */
  const setInAppLinkRedirect = ({ referrer, title, pageChangeNum }: Partial<typeof noLinkRedirect>) => {
    const before = inAppLinkRedirect.value
    set({
      referrer: referrer || before.referrer,
      title: title || before.title,
      pageChangeNum: pageChangeNum || before.pageChangeNum,
    })
  }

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
