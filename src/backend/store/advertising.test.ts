/*
 * Checks which pop-up ads count as current, how empty lists are read, and when the banner may
 * show. The first two tests put raw ads into `adStorage` and compare what the store derives from
 * them, the time being taken from a fake clock. The banner test is one sequence in which each step
 * builds on the state that the step before has left.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { PageName } from '@/base/pagePaths'
import { useAdMobStore } from './adMob'
import { useAdvertisingStore, type Ad } from './advertising'
import { useAppStore } from './appStore'

// The store compares ad times with `Date.now()`, so without a fixed clock the results would change
// with the day of the run.
beforeEach(() => vi.useFakeTimers({ now: new Date('2024-03-10T12:00:00') }))
afterEach(() => vi.useRealTimers())

const popUp = (ComponentId: string, start: string, end: string): Ad => ({
  ComponentId,
  Title: '週年慶',
  Medias: [{ MediaType: 0, Path: 'https://files.example/a.webp' }],
  Additional: {
    Start: { DateTime: start },
    End: { DateTime: end },
    DynamicData: { Subtitle: '只到週日', IsTop: true },
  },
  Operations: [{ Reaction: { GoogleAnalytics: { Event: 'close', Value: ComponentId } } }],
  SubComponents: [
    { ComponentId: 'a', Title: '不用了', Reaction: { Path: 'noRedirect' } },
    { ComponentId: 'b', Title: '看看', Reaction: { Path: 'app://home' } },
  ],
})

it('lists the pop-ups whose time it is, their buttons last first, also while the clock goes on', () => {
  const store = useAdvertisingStore()
  expect(store.currentModals()).toEqual([])
  // "now" starts at the very moment of the clock, which shows that the start is inclusive. "over"
  // ended one second earlier. "timeless" has no `Additional`, and an ad without both times is left
  // out.
  const ads = [
    popUp('now', '2024-03-10T12:00:00', '2024-03-10T12:00:01'),
    popUp('over', '2024-03-01T00:00:00', '2024-03-10T11:59:59'),
    popUp('tomorrow', '2024-03-11T00:00:00', '2024-03-12T00:00:00'),
    { ComponentId: 'timeless' },
  ]
  store.adStorage = { ad_modal: ads }
  expect(store.currentModals().map(({ componentId }) => componentId)).toEqual(['now'])
  expect(store.currentModals()[0]).toEqual({
    componentId: 'now',
    title: '週年慶',
    subtitle: '只到週日',
    isTop: true,
    startDate: '2024-03-10T12:00:00',
    endDate: '2024-03-10T12:00:01',
    image: 'https://files.example/a.webp',
    close: { reaction: { GoogleAnalytics: { Event: 'close', Value: 'now' } } },
    buttons: [
      { componentId: 'b', title: '看看', reaction: { Path: 'app://home' } },
      { componentId: 'a', title: '不用了', reaction: { Path: null } },
    ],
  })
  // The clock moves to 12:00:02, one second past the end of "now". No reactive value has changed,
  // so a cached `computed` would still return the ad here.
  vi.advanceTimersByTime(2000)
  expect(store.currentModals()).toEqual([])
})

it('reads lists that come as null as empty ones', () => {
  const store = useAdvertisingStore()
  const plain = { ...popUp('plain', '2024-03-01T00:00:00', '2024-03-12T00:00:00'), SubComponents: null }
  // Covers null at two levels: as an entry within a list, and in place of a whole list.
  store.adStorage = { ad_modal: [null, plain], ad_card: [null], ad_bill: null }
  expect(store.currentModals()).toMatchObject([{ componentId: 'plain', buttons: [] }])
  expect([store.adCardData, store.adBillData]).toEqual([[], []])
})

it('shows the banner on its own pages, once the app stands and unless the member has switched it off', () => {
  const store = useAdMobStore()
  const shows = (routeName: PageName) => {
    store.showAdmob(routeName)
    return store.admobShow
  }
  // Until `admobInit` has run, `show` leaves the value at null, even for a page that is on the
  // list.
  expect(shows('calendar')).toBe(null)
  store.admobInit()
  // The calls run from left to right, so the banner is on after this line. The next step relies on
  // that.
  expect([shows('index'), shows('calendar')]).toEqual([false, true])
  // "index" isn't a banner page, so its overlay must not touch the banner.
  store.admobSwitch({ status: false, routeName: 'index' })
  expect(store.admobShow).toBe(true)
  store.admobSwitch({ status: false, routeName: 'calendar' })
  expect(store.admobShow).toBe(false)
  // The setting is only read when `show` runs, so both ways of turning the banner on are tried
  // after it.
  useAppStore().setAdSwitchSetting({ HideOfficialActivity: false, HideUserInterface: true })
  store.admobSwitch({ status: true, routeName: 'calendar' })
  expect([store.admobShow, shows('calendar')]).toEqual([false, false])
})
