/*
 * Mounts the tabbed banners and checks which tab is pressed and when the empty note appears. In
 * the first test the carousel is a stub, and the test plays its part by sending `index` back to
 * the component.
 */
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import BannerTab from './BannerTab.vue'

vi.mock('@/shell/page/usePageEvents')
vi.mock('@/ui/layout/measures', () => ({ getSwiperParamsSlidesPerView: () => 2 }))

it('keeps a tapped tab whose banner can only come into view as the second', async () => {
  const banner = { Description: [{ ImageUrl: 'a.jpg' }] }
  const page = (Title: string, count: number) => ({ Title, SubComponents: Array.from({ length: count }, () => banner) })
  const section = { SubComponents: [page('Offers', 1), page('Events', 2), page('Pets', 1)] }
  const campaigns = mount(BannerTab, { props: { section }, global: { stubs: { AppCarousel: true } } })
  const carousel = campaigns.getComponent({ name: 'AppCarousel' })
  const tabs = campaigns.findAll('[aria-pressed]')
  const pressed = () => tabs.filter((tab) => tab.attributes('aria-pressed') === 'true').map((tab) => tab.text())
  /** With four banners, two of them in view, it can't go further than to the third. */
  async function settle(position = Number(carousel.props('index'))) {
    await carousel.setValue(Math.min(position, 2), 'index')
  }

  // The tabs hold 1, 2 and 1 banners, so that of Pets has index 3, but the carousel stops at 2, a
  // banner of Events. The tap must win over that position until the carousel moves on to 1.
  await tabs[2]?.trigger('click')
  await settle()
  expect(pressed()).toEqual(['Pets'])
  await settle(1)
  expect(pressed()).toEqual(['Events'])
})

it('says that there are no campaigns only once that is known', async () => {
  // A section with a path but no items hasn't loaded yet, so nothing may be claimed.
  const campaigns = mount(BannerTab, { props: { section: { Path: '/Campaigns' } } })
  expect(campaigns.text()).toBe('')
  await campaigns.setProps({ section: { SubComponents: [] } })
  expect(campaigns.text()).toContain('目前沒有活動')
})
