import { setTimeout as wait } from 'node:timers/promises'
import type { Page, Request, Response } from '@playwright/test'
import type { Sample } from '../../sandbox/area.ts'
import { inApp, returnToApp, startAs } from '../app.ts'
import { typeAndScroll, watchFrontPage } from './disturbances.ts'
import { findAccessibilityViolations, findScreenFaults, findUnreachableControls } from './screenChecks.ts'

export interface Conditions {
  language?: string
  width?: number
  height?: number
  /** In percent. Only a page with `isMobile` can have another size. */
  textSize?: number
  /** What every host does in place of answering. */
  fault?: 'error' | 'nonsense'
  checksAccessibility?: boolean
  /** How long a page may load, in ms. */
  patience?: number
}

/** The body says what the sandbox disliked: an unknown path, a missing field, a wrong auth scheme. */
async function describeFailure(response: Response) {
  // A body that the page never reads never arrives.
  const body = await Promise.race([response.text(), wait(1000, '')]).catch(() => '')
  return `${response.status()} from ${new URL(response.url()).pathname} ${body.slice(0, 200)}`
}

/** What the app asks for itself a moment after its start, when the first page may be open already. */
const askedAtStart = /\/(CheckTheme|GetCommunityInfo)$/

/** Opens sample addresses one after another in one loaded app, and reports what is wrong with each page. */
export class Walker {
  #problems: string[] = []
  #failedRequests: Promise<string>[] = []
  #pending = new Set<Request>()
  /** Sent since the page was opened. The one before may have sent a last request, for a file that the reset removes. */
  #own = new Set<Request>()
  /** Whether the page that was opened last shows errors. A request of its own may still fail after the checks. */
  #showsErrors?: boolean
  #requestCount = 0
  #person?: string
  /** Of the page in front when the app last came to rest. */
  #path = ''

  constructor(
    private readonly page: Page,
    private readonly uncaughtErrors: string[],
    private readonly conditions: Conditions,
  ) {
    page.on('request', (request) => {
      if (!['fetch', 'script', 'stylesheet', 'image'].includes(request.resourceType())) return
      this.#pending.add(request)
      this.#own.add(request)
      this.#requestCount++
    })
    page.on('requestfailed', (request) => this.#pending.delete(request))
    // Not "requestfinished": streams never finish.
    page.on('response', (response) => {
      this.#pending.delete(response.request())
      const isFailure = response.status() >= 400 && this.#own.has(response.request())
      if (isFailure && !conditions.fault && !this.#showsErrors) this.#failedRequests.push(describeFailure(response))
    })
    page.on('console', (message) => {
      if (message.text().startsWith('[crash log]')) this.#problems.push(message.text())
    })
  }

  async visit(sample: Sample) {
    const { page, conditions } = this
    if (sample.as !== this.#person || !(await this.#leavePage())) await this.#startApp(sample.as)
    await this.#open(sample)
    const unsettled = await this.#settle(sample)
    const failedRequests = await Promise.all(this.#failedRequests.splice(0))
    const allowsErrors = Boolean(conditions.fault ?? sample.showsErrors)
    const isElsewhere = this.#path !== sample.address.split('?')[0]
    const problems = [
      ...unsettled,
      ...failedRequests,
      // After a failure, a page may go back.
      ...(isElsewhere && !conditions.fault && !sample.leavesPage ? [`did not open: the app is at ${this.#path}`] : []),
      ...(await findScreenFaults(page, allowsErrors)),
      ...(conditions.textSize ? await findUnreachableControls(page) : []),
      ...(conditions.checksAccessibility ? await findAccessibilityViolations(page) : []),
      ...this.#problems.splice(0),
      ...this.uncaughtErrors.splice(0).map((message) => `uncaught error: ${message}`),
    ]
    return [...new Set(problems)]
  }

  /**
   * Types into the page that was opened last, scrolls it, leaves the app and returns. Resolves to the page's name, to
   * whether it has asked a host for data, and again after the return, and to what the return has disturbed.
   */
  async returnToApp(sample: Sample) {
    const { page } = this
    const before = this.#readEndpoints()
    await typeAndScroll(page)
    await this.#settle(sample)
    this.#own.clear()
    const disturbances = await watchFrontPage(page)
    await returnToApp(page)
    await this.#settle(sample)
    const after = new Set(this.#readEndpoints())
    const name = await inApp(page, async () => (await import('@/shell/router/views')).activePage())
    return {
      name,
      /** What the page has read, if it read none of it again. */
      outdated: before.some((endpoint) => after.has(endpoint))
        ? []
        : before.filter((endpoint) => !askedAtStart.test(endpoint)),
      disturbances: await disturbances(),
    }
  }

  /** What the page has asked since it was opened. Files, adverts and reports are nothing that could be outdated. */
  #readEndpoints() {
    return [...this.#own]
      .map((request) => `${request.method()} ${new URL(request.url()).pathname}`)
      .filter((endpoint) => /\/hosts\/(?!files|ads|events)/.test(endpoint))
  }

  #setFault() {
    const { fault } = this.conditions
    return this.page.request.post('/sandbox/faults', { data: { host: '*', fault } })
  }

  async #startApp(person: string) {
    const { page } = this
    const { language, width = 390, height = 844, textSize } = this.conditions
    await page.setViewportSize({ width, height })
    await page.emulateMedia({ reducedMotion: 'reduce' })
    await this.#setFault()
    if (this.#person) {
      await page.goto('/sandbox/people') // a running app would send requests without its tokens
      await page.evaluate(() => localStorage.clear())
    }
    await startAs(page, person, '/sandbox/people')
    if (language) await page.evaluate((language) => localStorage.setItem('language', language), language)
    // Marks the push delivery check as done: it runs when idle, and would fail across a reset of the sandbox.
    await page.evaluate(() => localStorage.setItem('pushCheckLog', '{"checkVersion":"999"}'))
    this.#pending.clear()
    this.#showsErrors = false
    await page.goto('/')
    if (textSize) await page.addStyleTag({ content: `body { text-size-adjust: ${textSize}% }` })
    // `useLoad` and `useAction` catch programming errors, so only the crash log hears of them.
    await inApp(page, async () => {
      const { crashLog } = await import('@/device/vendors/crashLog')
      crashLog.recordError = (name, message) => {
        if (name === 'caught') console.error('[crash log]', message)
        return Promise.resolve(true)
      }
    })
    await page.locator('#service-screen').waitFor({ state: 'attached' }) // mounted after the first paint
    await page.locator('.builder-splash').waitFor({ state: 'detached' })
    // The app's last steps of a start wait for idle time. Their requests are none of the first page's.
    await inApp(page, () => new Promise<void>((resolve) => requestIdleCallback(() => resolve())))
    await this.#settle()
    await this.#leavePage()
    this.#person = person
  }

  /** Goes to a blank page. Returns false if a dialog refuses to close: then only a restart helps. */
  async #leavePage() {
    const { page } = this
    await inApp(page, async () => {
      const { closeScreens } = await import('@/shell/router/screens')
      const { routerOf } = await import('@/shell/router/views')
      await closeScreens()
      routerOf('main').navigate('/emptypage/', { reloadAll: true, animate: false })
    })
    await this.#settle()
    // A sample may have selected another community.
    const hasDialog = await inApp(page, async () => {
      const store = (await import('@/backend/store/appStore')).useAppStore()
      if (store.defaultCommunity) store.setSelectedCommunity(store.defaultCommunity.id)
      return document.querySelector('dialog[open]') !== null
    })
    if (!hasDialog) return true
    const dialogs = page.locator('dialog[open]')
    for (let tries = 0; tries < 5 && (await dialogs.count()); tries++) await page.keyboard.press('Escape')
    return !(await dialogs.count())
  }

  async #open({ address, view, prepare, showsErrors }: Sample) {
    // No page depends on those before it. This also lifts the fault while the page's state is prepared.
    await this.page.request.post('/sandbox/reset')
    const props =
      prepare &&
      (await inApp(this.page, async (name) => (await import('@/sampleAddresses')).prepareSample(name), prepare))
    if (this.conditions.fault) await this.#setFault()
    this.#own.clear()
    this.#showsErrors = showsErrors
    await inApp(
      this.page,
      async ({ address, view, props }) => (await import('@/sampleAddresses')).openSample(address, view, props),
      { address, view, props: props || undefined },
    )
  }

  /** Waits for a frame without requests, page transitions or loading indicators. Returns what never came to rest. */
  async #settle(sample?: Sample) {
    const { page } = this
    const deadline = Date.now() + (this.conditions.patience ?? 8000)
    for (;;) {
      const requestCount = this.#requestCount
      const waitingFor = [...this.#pending].map((request) => `no answer from ${request.url()}`)
      const { path, canNavigate, indicators } = await inApp(page, async () => {
        const { frontRouter } = await import('@/shell/router/views')
        await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve, 20)))
        // Spinners and skeletons below the fold don't count: they may wait until they are scrolled to.
        const indicators = [
          ...document.querySelectorAll('[class*=spinner], [class*=skeleton], .preloader, [aria-busy=true]'),
        ]
          .filter((element) => element.checkVisibility() && !element.closest('.page-previous, .ptr-preloader'))
          .filter((element) => element.getBoundingClientRect().top < innerHeight)
          .map((element) => `still loading: <${element.localName} class="${element.getAttribute('class')}">`)
        const { allowPageChange, currentRoute } = frontRouter()
        return { path: currentRoute.path, canNavigate: allowPageChange, indicators }
      })
      this.#path = path
      if (!canNavigate) waitingFor.push('the router is locked')
      if (sample && !sample.showsLoadingStates) waitingFor.push(...indicators)
      if (requestCount !== this.#requestCount) waitingFor.push('keeps sending requests')
      if (!waitingFor.length || Date.now() > deadline) return waitingFor
    }
  }
}
