/*
 * Mounts the two banner components with the ad network mocked, and checks what they request and
 * when they take up room. The app store is real and shared by the tests, so a test that changes a
 * setting has to put it back.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { openModal } from '@/device/dialogs/modal'
import { showAd } from '@/device/vendors/ads'
import AdInlineBanner from './AdInlineBanner.vue'
import AdStickyBottom from './AdStickyBottom.vue'

vi.mock('@/device/vendors/ads')
const store = useAppStore()
beforeEach(() => {
  // Clears the calls of the previous test, since the tests look at the last call or at the number
  // of calls.
  vi.clearAllMocks()
  vi.mocked(showAd).mockResolvedValue(true)
})

// Without a content type the request says "unknown" instead of leaving the field out.
it.each([
  ['facility', 'facility'],
  [undefined, 'unknown'],
])('tells the ad network what a page is about: %s', (contentType, content_type) => {
  mount(AdInlineBanner, { props: { contentType } })
  // The second argument of showAd is the request; the first is the element.
  const request = vi.mocked(showAd).mock.lastCall?.[1]
  expect(request).toMatchObject({ width: 320, height: 100, targeting: { app_version: store.version, content_type } })
  // Only the end is matched, because the unit is preceded by a prefix from the environment.
  expect(request?.unit).toMatch(/\/dovrin-listtop-banner$/)
})

it('asks for no ad and takes no room when the member has switched ads off', async () => {
  store.setAdSwitchSetting({ HideOfficialActivity: false, HideUserInterface: true })
  const slot = mount(AdInlineBanner)
  await nextTick()
  expect(slot.find('div').exists()).toBe(false)
  expect(showAd).not.toHaveBeenCalled()
  // Restores the shared store, or the next test would find ads switched off.
  store.setAdSwitchSetting(null)
})

// The banner is hidden and shown again, not mounted anew, which is why showAd is called just once.
it('takes the bottom banner out of the way of sheets and dialogs, and asks only once', async () => {
  const slot = mount(AdStickyBottom, { attachTo: document.body })
  await flushPromises()
  const isAdShown = () => slot.get('div').isVisible()
  const sheet = document.body.appendChild(document.createElement('div'))
  const change = async (isOpen: boolean) => {
    sheet.className = isOpen ? 'modal-in' : 'modal-out'
    // Sent from the sheet itself, so a listener further up the document hears it only because it
    // bubbles.
    sheet.dispatchEvent(new Event(isOpen ? 'modal:open' : 'modal:close', { bubbles: true }))
    await nextTick()
  }
  expect(isAdShown()).toBe(true)
  await change(true)
  expect(isAdShown()).toBe(false)
  await change(false)
  expect(isAdShown()).toBe(true)

  // Real dialogs are counted apart from sheets: no sheet event is sent here, yet the banner must
  // give way.
  const closeDialog = openModal(document.createElement('dialog'), () => {})
  await nextTick()
  expect(isAdShown()).toBe(false)
  closeDialog()
  await nextTick()
  expect(isAdShown()).toBe(true)
  expect(showAd).toHaveBeenCalledOnce()
  // Removes the banner from the document, to which it was attached.
  slot.unmount()
})
