/*
 * Checks when navigation calls and return handlers take effect while a page arrives, is shown,
 * covered and left. `mountPage` runs a composable in the setup of a page, and its `fire` sends the
 * page events that move the page along. Toasts, screens and the router's view functions are
 * mocked, so the tests look at how these were called, and fake timers control the delays and
 * retries. `frontView` is not mocked: the store's flags decide which view is in front.
 */
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { h, nextTick } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { $showToast } from '../dialogs/dialogs'
import { backIn } from '../router/screens'
import { openPageByText, routerOf } from '../router/views'
import { onReturn } from './onReturn'
import { usePageEvents } from './usePageEvents'
import { usePageNavigation } from './usePageNavigation'

vi.mock('../dialogs/dialogs')
vi.mock('../router/screens')
vi.mock('../router/views')

const store = useAppStore()
const router = { allowPageChange: true } as ReturnType<typeof routerOf>
enableAutoUnmount(afterEach)
beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  router.allowPageChange = true
  // Clearing the mocks forgets their calls but not their return values, and the test of `backTo`
  // sets a router of its own.
  vi.mocked(routerOf).mockReturnValue(router)
  store.loginPageOpen = false
  store.servicePageOpen = false
})

function mountPage<T>(use: () => T, container = 'main-view') {
  let result!: T
  const wrapper = mount(
    {
      setup() {
        result = use()
        return () => h('div', { class: 'page' })
      },
    },
    { attachTo: createView(container) },
  )
  function fire(...events: string[]) {
    // 'beforeout forward' gives a name and a direction; 'beforein' alone leaves the direction
    // undefined, which `usePageEvents` takes as forward.
    for (const [name, direction] of events.map((event) => event.split(' ')))
      (wrapper.element as Element).dispatchEvent(new CustomEvent(`page:${name}`, { detail: { direction } }))
  }
  return { page: result, fire, unmount: () => wrapper.unmount() }
}

function createView(id: string) {
  document.body.innerHTML = `<div id="${id}"><div class="view"></div></div>`
  return '.view'
}

it('passes the direction, and is in front only while nothing covers the page', () => {
  const pageBeforeIn = vi.fn()
  const { page, fire } = mountPage(() => usePageEvents({ pageBeforeIn }))
  const steps = [
    [() => fire('beforein'), false],
    [() => fire('afterin'), true],
    [() => (store.loginPageOpen = true), false],
    [() => (store.loginPageOpen = false), true],
    [() => fire('beforeout forward'), false],
    [() => fire('beforein backward', 'afterin backward'), true],
  ] as const
  for (const [step, isInFront] of steps) {
    step()
    expect(page.isInFront.value).toBe(isInFront)
  }
  // Two calls for two entries: the login screen changes `isInFront` but raises no page event.
  expect(pageBeforeIn.mock.calls).toEqual([[{ direction: 'forward' }], [{ direction: 'backward' }]])
})

it('opens and leaves pages in its own view', () => {
  store.servicePageOpen = true
  const { page, fire } = mountPage(usePageNavigation, 'service-screen')
  fire('beforein', 'afterin')
  page.open('barcode')
  page.back()
  expect(openPageByText).toHaveBeenCalledWith('barcode', undefined, { view: 'serviceScreen' })
  expect(backIn).toHaveBeenCalledWith('serviceScreen')
})

it('goes back once when offline on entry, and not before the page has arrived', () => {
  const { page, fire } = mountPage(usePageNavigation)
  expect(page.backIfOffline()).toBe(false)
  store.onLineType = 0
  expect(page.backIfOffline(300)).toBe(true)
  fire('beforein')
  page.backIfOffline(300)
  // The first call waited for `beforein`, which showed the toast and started the timer; the second
  // found it running and did nothing. When it ends, the page is still arriving, so the step back
  // waits for `afterin`.
  vi.advanceTimersByTime(300)
  expect(backIn).not.toHaveBeenCalled()
  fire('afterin')
  vi.runAllTimers()
  expect(backIn).toHaveBeenCalledOnce()
  expect($showToast).toHaveBeenCalledExactlyOnceWith('網路狀態異常')
})

it('does not blame the network when a host fails', () => {
  const { page, fire } = mountPage(usePageNavigation)
  // The test before leaves the store offline, and `failAndBack` picks its message by this value: 1
  // gives the general error, 0 the network one.
  store.onLineType = 1
  fire('beforein', 'afterin')
  page.failAndBack()
  vi.runAllTimers()
  expect($showToast).toHaveBeenCalledExactlyOnceWith('發生了些錯誤，別緊張！再試一次！')
  expect(backIn).toHaveBeenCalledOnce()
})

it('stays when somebody comes back to it offline, also for a listener that was added before its own', () => {
  const { page, fire } = mountPage(() => {
    // This listener is added first, yet `usePageNavigation` must learn the direction before it
    // runs, and therefore listens with `capture`. Otherwise `isReturn` would still be false here
    // on the way back, and the page would be left.
    usePageEvents({ pageBeforeIn: () => page.backIfOffline() }) // as a layout inside the page does
    const page = usePageNavigation()
    return page
  })
  store.onLineType = 1
  fire('beforein', 'afterin', 'beforeout', 'afterout')
  store.onLineType = 0
  fire('beforein backward', 'afterin backward')
  page.backIfOffline() // as after a failed load
  vi.runAllTimers()
  expect(backIn).not.toHaveBeenCalled()

  fire('beforeout', 'beforein')
  expect(page.backIfOffline()).toBe(true)
})

it('opens a page once it has arrived and the router is free, and none after it is left', () => {
  const { page, fire } = mountPage(usePageNavigation)
  router.allowPageChange = false
  fire('beforein backward')
  page.open('barcode')
  fire('afterin backward')
  expect(openPageByText).not.toHaveBeenCalled()
  // Set before the timers run: while the router is locked, each try schedules another after 50 ms,
  // and `runAllTimers` would find no end.
  router.allowPageChange = true
  vi.runAllTimers()
  expect(openPageByText).toHaveBeenCalledOnce()

  router.allowPageChange = false
  page.open('barcode') // the second tap, while the page of the first is loading
  fire('beforeout')
  router.allowPageChange = true
  vi.runAllTimers()
  page.open('barcode') // a late answer
  expect(openPageByText).toHaveBeenCalledOnce()
})

it('goes back to the nearest page with the address, not to an earlier one', () => {
  const history = ['/', '/vote/voteList', '/feedback/feedbackAdd', '/vote/voteList', '/vote/voting/1']
  const back = vi.fn((address: string) => history.indexOf(address)) // as framework7 finds it
  vi.mocked(routerOf).mockReturnValue({ ...router, history, back } as never)
  const { page, fire } = mountPage(usePageNavigation)
  fire('beforein', 'afterin')
  // The last match before the present page is at 3, but `indexOf` would find the same address at
  // 1. So `backTo` rewrites entry 3 to '/vote/voteList?', which occurs only once.
  page.backTo('/vote/voteList')
  expect(back).toHaveReturnedWith(3)
})

it('tells a page that the app has returned, unless another page covers it', async () => {
  const reload = vi.fn()
  const { fire } = mountPage(() => onReturn(reload))
  // The numbers are running totals: the return of the network while the page is covered adds none,
  // and the last row ends at 2, not 3.
  for (const [event, calls] of [
    ['afterin', 1],
    ['beforeout', 1],
    ['afterin', 2],
  ] as const) {
    fire(event)
    reconnections.value++
    await nextTick()
    expect(reload).toHaveBeenCalledTimes(calls)
  }
})

type Mounted = ReturnType<typeof mountPage>

it.each([
  ['left', ({ fire }: Mounted) => fire('beforeout')],
  ['covered by the login screen', () => (store.loginPageOpen = true)],
  ['unmounted', ({ unmount }: Mounted) => unmount()],
])('neither goes back nor shows a toast once the page is %s', (_, leave) => {
  const mounted = mountPage(usePageNavigation)
  mounted.fire('beforein', 'afterin')
  mounted.page.toastAndBack('first')
  leave(mounted)
  // Leaving and unmounting clear the timer of 'first'. Under the login screen it still runs out,
  // and `back` then does nothing because the page is not in front.
  vi.runAllTimers()
  mounted.page.toastAndBack('second')
  vi.runAllTimers()
  expect(backIn).not.toHaveBeenCalled()
  expect($showToast).toHaveBeenCalledExactlyOnceWith('first')
})
