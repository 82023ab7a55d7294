/*
 * Mounts the portal button and checks when it can be seen and what a shortcut reports. The first
 * test changes the store and the shared backdrop flag step by step, and each step builds on the
 * state left by the one before. Fake timers let it measure how long the button stays away after a
 * scroll.
 */
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { openWebPage } from '../webPages'
import GlobalPortal from './GlobalPortal.vue'
import { isParentBackdropShow } from './portalPages'

vi.mock('../webPages')
vi.stubGlobal(
  'ResizeObserver',
  class {
    constructor(private readonly measure: () => void) {}
    /**
     * Reports a size as soon as something is observed. `usePortalPlace` sets its limits in this
     * callback and has no position without them.
     */
    observe() {
      this.measure()
    }
    disconnect() {}
  },
)

it('shows on its pages only, and not while they scroll or cover themselves', async () => {
  vi.useFakeTimers()
  const store = useAppStore()
  const portal = mount(GlobalPortal, { global: { stubs: { transition: true } }, attachTo: document.body })
  const isShown = async () => {
    await nextTick()
    const button = portal.find('.global-portal button')
    // A button that is rendered but has the class `away` counts as hidden.
    return button.exists() && !button.classes('away')
  }
  expect(await isShown()).toBe(false)
  store.viewName = 'postal'
  expect(await isShown()).toBe(true)

  portal.element.parentElement?.dispatchEvent(new Event('scroll'))
  await vi.advanceTimersByTimeAsync(150)
  // The second scroll, at 150 ms, starts the wait again: the button is still away at 300 ms and
  // back at 350 ms, 200 ms after that scroll.
  portal.element.parentElement?.dispatchEvent(new Event('scroll'))
  await vi.advanceTimersByTimeAsync(150)
  expect(await isShown()).toBe(false)
  await vi.advanceTimersByTimeAsync(50)
  expect(await isShown()).toBe(true)

  store.isScannerOpen = true
  expect(await isShown()).toBe(false)
  store.isScannerOpen = false
  isParentBackdropShow.value = true
  expect(await isShown()).toBe(false)

  store.isGlobalPortalOpen = true
  store.viewName = 'billList'
  // The backdrop flag is still true from the step above, yet the new page shows the button, and
  // the open portal has closed.
  expect(await isShown()).toBe(true)
  expect(store.isGlobalPortalOpen).toBe(false)
  store.viewName = 'index'
  expect(await isShown()).toBe(false)
  vi.useRealTimers()
})

it('tells the storefront that the visitor comes from the shortcuts', async () => {
  const portal = mount(GlobalPortal, { global: { stubs: { transition: true } }, attachTo: document.body })
  useAppStore().isGlobalPortalOpen = true
  // The shortcuts can be clicked once the parts loaded on demand are there.
  await vi.dynamicImportSettled()
  await portal.findAll('.actions button')[2]?.trigger('click')
  const entry = { entryPoint: '全域傳送控制器', entryDetail: '生活服務' }
  expect(openWebPage).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/storefront\/home\/$/), entry)
})
