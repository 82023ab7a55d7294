/*
 * Checks who gets the phone's back key when several things are open, using a fake router and
 * mocked screens. The first test opens everything at once and then closes it from the front to the
 * back, so each press shows the next in line. The second mounts real components with `useBackKey`
 * and presses through the handler that `installBackKey` registers.
 */
import { mount } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { h, nextTick, ref } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { exitApp, moveToBackground, onBackKey } from '@/device/lifeCycle'
import { installBackKey, onBackPage, useBackKey } from './backKey'
import { isAlarmOpen } from './frontView'
import { backIn } from './screens'

const history = ['/']
const router = { history, allowPageChange: true, currentPageEl: document.body }
vi.mock('./screens')
vi.mock('@/device/lifeCycle')
// Vitest moves `vi.mock` above the constants, so `router` may be read only when `frontRouter` is
// called, not while the mock is set up.
vi.mock('./views', () => ({ frontRouter: () => router }))

beforeEach(() => vi.clearAllMocks())

it('gives the key to the first that is in front, down to the app itself', () => {
  const store = useAppStore()
  history.push('/guideline/List')
  store.servicePageOpen = true
  store.loginPageOpen = true
  isAlarmOpen.value = true
  store.systemMaintenance = { open: true, info: null }
  store.backButtonPrevent = true

  // Returns the steps one press has caused, each with its arguments; an empty list means that the
  // press did nothing.
  const press = () => {
    vi.clearAllMocks()
    onBackPage()
    const steps = { exitApp, backIn, moveToBackground }
    return Object.entries(steps).flatMap(([name, step]) => vi.mocked(step).mock.calls.map((views) => [name, ...views]))
  }
  // The prevent flag wins over everything else that is open, even the maintenance notice.
  expect(press()).toEqual([])
  store.backButtonPrevent = false
  expect(press()).toEqual([['exitApp']])
  store.systemMaintenance = { open: false, info: null }
  expect(press()).toEqual([['backIn', 'alarmScreen']])
  isAlarmOpen.value = false
  expect(press()).toEqual([['backIn', 'loginScreen']])
  store.loginPageOpen = false
  expect(press()).toEqual([['backIn', 'serviceScreen']])
  store.servicePageOpen = false
  expect(press()).toEqual([['backIn', 'main']])
  // Leaves the home page as the single entry, so there is no page to go back to.
  history.pop()
  router.allowPageChange = false // the home page still slides in
  expect(press()).toEqual([])
  router.allowPageChange = true
  expect(press()).toEqual([['moveToBackground']])
})

it('gives the key back to the page when a part of it, such as a scanner, has gone', async () => {
  const pressed: string[] = []
  const isScanning = ref(false)
  const withHandler = (name: string, render: () => unknown) => ({
    setup() {
      useBackKey(() => pressed.push(name))
      return render
    },
  })
  const scanner = withHandler('scanner', () => h('video'))
  const page = withHandler('page', () => h('div', { class: 'page page-current' }, [isScanning.value && h(scanner)]))
  const wrapper = mount(page, { attachTo: document.body })
  // Makes the mounted page the router's current one, in place of the body used above.
  router.currentPageEl = wrapper.element as HTMLElement
  installBackKey()
  for (const scans of [false, true, false]) {
    isScanning.value = scans
    await nextTick()
    // Calls the handler last passed to the mocked `onBackKey`, as a press of the real key would.
    vi.mocked(onBackKey).mock.lastCall?.[0]()
  }
  // The scanner has the key while it is mounted. Once it has gone, the page's own handler answers
  // again without being registered anew.
  expect(pressed).toEqual(['page', 'scanner', 'page'])
  wrapper.unmount()
})
