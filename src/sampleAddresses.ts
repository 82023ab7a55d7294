import { f7 } from 'framework7-vue'
import { $sleep } from './base/data'
import { useAppStore } from './backend/store/appStore'
import { isHomeDeferred } from './home/isHomeDeferred'
import { showSaveLink } from './navigation/browser/referrerToast'
import { mountScreens, openInMainView } from './shell/router/screens'
import { openPageByText, routerOf, transitionEnded } from './shell/router/views'

// Local builds only: opens any page directly, for the links at /sandbox/ and for tests.

type Props = Record<string, unknown>

/** Sets the state that a page expects from the page before it, and may return the page's props. */
type Preparation = () => Promise<Props | undefined> | Props | undefined

const preparations = import.meta.glob<Partial<Record<string, Preparation>>>('./**/*.samples.ts')

/** Runs the function of that name, whichever `*.samples.ts` file exports it. */
export async function prepareSample(name?: string | null) {
  if (!name) return undefined
  const modules = await Promise.all(Object.values(preparations).map((load) => load()))
  const [prepare, twin] = modules.flatMap((module) => module[name] ?? [])
  if (!prepare || twin) throw new Error(`Exactly one *.samples.ts file must export ${name}`)
  return prepare()
}

export async function openSample(address: string, view?: string | null, props?: Props) {
  const options = { animate: false, props }
  if (view !== 'loginScreen' && view !== 'serviceScreen') {
    await transitionEnded('main') // framework7 doesn't wait, and the unfinished transition would block the next one
    return void routerOf('main').navigate(address, options)
  }
  await mountScreens()
  const store = useAppStore()
  if (view === 'loginScreen') store.loginPageOpen = true
  else store.servicePageOpen = true
  f7.loginScreen.open(view === 'loginScreen' ? '#memberlogin-screen' : '#service-screen', false)
  routerOf(view).navigate(address, { ...options, reloadCurrent: true, clearPreviousHistory: true })
}

/** Opens the page named in the URL: `/#/guideline/List`, or `/?view=loginScreen&prepare=name#/member/memberLogin`. */
export async function openSampleFromUrl() {
  const query = new URLSearchParams(location.search)
  await openSample(location.hash.slice(1), query.get('view'), await prepareSample(query.get('prepare')))
  await loadHomeWhenShown()
}

/** Opens the page that a link on a sample web page names, with the way back to a web page, as links of real ones do. */
export const openSampleInApp = ({ address, referrer, title }: Record<'address' | 'referrer' | 'title', string>) =>
  openInMainView(() => {
    showSaveLink(referrer, title)
    const { name, params, query } = routerOf('main').findMatchingRoute(address)
    return openPageByText(name, params, { query })
  })

/** The home page shows on the way back, or at once if a guard refuses the sample's page. */
async function loadHomeWhenShown() {
  const router = routerOf('main')
  do await $sleep(100)
  while (!router.allowPageChange)
  const check = () => (isHomeDeferred.value &&= router.currentRoute.name !== 'index')
  f7.on('routeChanged', check)
  check()
}
