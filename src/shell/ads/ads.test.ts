import { mount } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { openModal } from '@/device/dialogs/modal'
import { openAd } from '@/device/vendors/ads'
import AdInlineBanner from './AdInlineBanner.vue'
import AdStickyBottom from './AdStickyBottom.vue'

vi.mock('@/device/vendors/ads')
const banner = { show: vi.fn(), hide: vi.fn(), close: vi.fn() }
const store = useAppStore()
beforeEach(() => {
  vi.clearAllMocks()
  vi.mocked(openAd).mockReturnValue(banner)
})

it.each([
  ['facility', 'facility'],
  [undefined, 'unknown'],
])('tells the ad network what a page is about: %s', (contentType, content_type) => {
  mount(AdInlineBanner, { props: { contentType } })
  const request = vi.mocked(openAd).mock.lastCall?.[2]
  expect(request).toMatchObject({ width: 320, height: 100, targeting: { app_version: store.version, content_type } })
  expect(request?.unit).toMatch(/\/dovrin-listtop-banner$/)
})

it('asks for no ad and takes no room when the member has switched ads off', async () => {
  store.setAdSwitchSetting({ HideOfficialActivity: false, HideUserInterface: true })
  const slot = mount(AdInlineBanner)
  await nextTick()
  expect(slot.find('div').exists()).toBe(false)
  expect(openAd).not.toHaveBeenCalled()
  store.setAdSwitchSetting(null)
})

it('ignores taps on a bottom banner that has just come under the finger', async () => {
  const slot = mount(AdStickyBottom)
  await nextTick()
  expect(slot.find('.tap-cover').exists()).toBe(false)
  vi.mocked(openAd).mock.lastCall?.[3](false)
  await nextTick()
  expect(slot.find('.tap-cover').exists()).toBe(true)
  slot.unmount()
})

it('takes the bottom banner out of the way of sheets, of dialogs and of the portal, and asks only once', async () => {
  const slot = mount(AdStickyBottom)
  await nextTick()
  const sheet = document.body.appendChild(document.createElement('div'))
  const change = async (isOpen: boolean) => {
    vi.clearAllMocks()
    sheet.className = isOpen ? 'modal-in' : 'modal-out'
    sheet.dispatchEvent(new Event(isOpen ? 'modal:open' : 'modal:close', { bubbles: true }))
    await nextTick()
  }
  await change(true)
  expect(banner.hide).toHaveBeenCalledOnce()
  store.setIsGlobalPortalOpen(true)
  await change(false)
  expect(banner.show).not.toHaveBeenCalled()
  store.setIsGlobalPortalOpen(false)
  await nextTick()
  expect(banner.show).toHaveBeenCalledOnce()

  const closeDialog = openModal(document.createElement('dialog'), () => {})
  await nextTick()
  expect(banner.hide).toHaveBeenCalledOnce()
  closeDialog()
  await nextTick()
  expect(banner.show).toHaveBeenCalledTimes(2)
  expect(openAd).not.toHaveBeenCalled()

  slot.unmount()
  expect(banner.close).toHaveBeenCalledOnce()
})
