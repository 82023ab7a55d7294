/*
 * Checks the community main page's time rules and its tool tiles against fake hosts. The tile
 * tests share one store and one set of host answers, and each overrides only the answer it wants
 * to fail. Pages are opened in an effect scope that is renewed for every test, and local storage
 * is cleared with it, so no copy of the page leaks from one test to the next.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { isCampaignShown } from './activityMascot'
import { greetingAt, isNightAt } from './daytime'
import { useCommunityServices } from './useCommunityServices'

vi.mock('@/shell/router/views', () => ({ activePage: () => 'communityMain' }))

// The hours sit on both sides of the changes at 6, 12 and 18.
it.each([
  [5, 'GoodEvening', true],
  [6, 'GoodMorning', false],
  [12, 'GoodAfterNoon', false],
  [17, 'GoodAfterNoon', false],
  [18, 'GoodEvening', true],
])('at %i:30 the header says %s', (hour, greeting, isNight) => {
  // Months count from zero, so this is January 1.
  const now = new Date(2026, 0, 1, hour, 30)
  expect([greetingAt(now), isNightAt(now)]).toEqual([greeting, isNight])
})

// The rows come in pairs, a minute apart, around the campaign's end and around the hide date.
it.each([
  ['2026-02-27T23:59', null, true],
  ['2026-02-28T00:00', null, false],
  ['2026-01-10T23:59', '2026/01/11', false],
  ['2026-01-11T00:00', '2026/01/11', true],
])('at %s, hidden until %s, the campaign shows: %s', (now, hideExpirationDate, expected) => {
  expect(isCampaignShown({ expirationDate: '2026/02/28', hideExpirationDate }, new Date(now))).toBe(expected)
})

const store = useAppStore()
const service = (Id: number, CommunityMainServiceType = 1) => ({ Id, CommunityMainServiceType, Name: '工具' })
const workingHosts = {
  '/Services': () =>
    success({
      ImportedServices: [...[46, 99, 60, 49, 2, 53, 54].map((id) => service(id)), service(46, 2), service(7, 255)],
      UnimportedServices: [64, 98, 60].map((CommunityMainPluginTypeId) => ({ CommunityMainPluginTypeId })),
      ImportedResidentServices: null,
    }),
  '/ServiceBadges': () => success({ Services: [{ Id: 46, Count: 2 }] }),
  '/TotalBadge': () => success({ Communities: [{ Id: 1, BadgeTotal: 0 }] }),
  '/GetActionByCom': () => success([{ com_id: '1' }]),
}
/**
 * The builder area, -1, comes first because community 1 has a builder. Of the seven built-in tools
 * 99 and 60 are dropped, which leaves eight tiles, split into six and two. The second 46 is of
 * another type, so it has no badge although the id matches.
 */
const tiles = [
  ['-1', '46:2', '49', '2', '53', '54'],
  ['46', '7'],
]

let scope: EffectScope
function open() {
  // Running inside the scope lets `afterEach` stop the page's effects; `run` gives undefined only
  // if the scope is no longer active.
  const page = scope.run(useCommunityServices) ?? expect.unreachable()
  const shown = () =>
    page.pages.value.map((tools) => tools.map(({ Id, Badge }) => (Badge ? `${Id}:${Badge.Count}` : `${Id}`)))
  return { ...page, shown }
}

beforeEach(() => {
  scope = effectScope()
  localStorage.clear()
  updateDeviceRecord({ code: 'device', AuthorizationToken: 'token', time: '2999-01-01 00:00:00' })
  store.comInfo = ['1', '2'].map((id) => ({ id, community: id, default_community: id === '1' }))
})
afterEach(() => scope.stop())

it('leads with the builder area, drops built-in tools that are unknown or have no name and icon, and gives only built-in tools a badge', async () => {
  fakeBackEnd(workingHosts)
  const page = open()
  await page.load()
  expect(page.shown()).toEqual(tiles)
  // Only one of the three unimported tools has a usable catalogue entry.
  expect(page.unimported.value.map(({ rawEnName }) => rawEnName)).toEqual(['orderFood'])
})

it('keeps the badge of an alarm when the next count fails', async () => {
  fakeBackEnd(workingHosts)
  const page = open()
  await page.load()
  fakeBackEnd({ ...workingHosts, '/ServiceBadges': () => refused(500000, 500) })
  await page.load()
  expect(page.shown()).toEqual(tiles)
})

it("marks the tab by the communities' totals, or by the tools of the only community", async () => {
  fakeBackEnd(workingHosts)
  // Starts as true, so the false below shows that the totals, which are 0, were really applied.
  store.myCommunityUnread = true
  const page = open()
  await page.load()
  expect(store.myCommunityUnread).toBe(false)
  // With one community left, its tools decide: the total is still 0, but tool 46 has a count of 2,
  // so the mark returns.
  store.comInfo = store.comInfo?.slice(0, 1) ?? null
  await page.load()
  await flushPromises()
  expect(store.myCommunityUnread).toBe(true)
})

it("paints the default community from its copy, which survives a failed load and isn't shown for another", async () => {
  fakeBackEnd(workingHosts)
  await open().load()
  await flushPromises()

  fakeBackEnd({ ...workingHosts, '/Services': () => refused(500000, 200) })
  const page = open()
  // Nothing has been requested for this page yet, so the tiles can only come from the stored copy.
  expect(page.shown()).toEqual(tiles)
  await page.load()
  await flushPromises()
  // The page opened last shows that the failed load didn't overwrite the copy.
  expect([page.failure.value, page.shown(), open().shown()]).toEqual([expect.any(String), tiles, tiles])

  // The copy carries the id of community 1, so community 2 starts empty instead of showing foreign
  // tiles.
  store.setSelectedCommunity('2')
  await flushPromises()
  expect(page.shown()).toEqual([])
})
