/*
 * Covers the community card from three sides: which service tiles the counts produce, how the
 * card's requests follow the selected community, and what a tap on a builder icon opens. The tiles
 * are computed directly, the card runs in an effect scope against a fake back end, and the icon
 * tests replace each opener with a mock. What counts there is which opener was called, and with
 * which first argument.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { constructionActionRedirect } from '@/backend/endpoints/construction'
import { fakeBackEnd, refused, success, responseWith } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { openInSystem } from '@/device/openAddress'
import { openExternalLink } from '@/navigation/browser/outsideLinks'
import { $appUpdateConfirm } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import { openPage } from '@/shell/router/views'
import { openWebPage } from '@/shell/webPages'
import { openBuilderIcon } from './builderIcons'
import { displayItems, formatCount } from './serviceTiles'
import { useCommunityCard } from './useCommunityCard'

vi.mock('@/backend/endpoints/construction')
// The rest of the module stays real; only the function that would leave the app is replaced.
vi.mock(import('@/device/openAddress'), async (load) => ({ ...(await load()), openInSystem: vi.fn() }))
// No other app can be launched, so a link that wants one has to fall back to its download address.
vi.mock('@/device/otherApps/otherApps', () => ({ launchApp: () => ({ outcome: 'notInstalled' }) }))
vi.mock('@/navigation/browser/outsideLinks')
vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/shell/dialogs/invitations')
vi.mock('@/shell/router/views')
vi.mock('@/shell/webPages')

const store = useAppStore()

beforeEach(() => {
  vi.clearAllMocks()
  updateDeviceRecord({ code: 'device', AuthorizationToken: 'token', time: '2999-01-01 00:00:00' })
  // Community 1 is the default, hence the one selected until a test chooses another.
  store.comInfo = ['1', '2'].map((id) => ({ id, community: id, default_community: id === '1' }))
})

// Waiting services come first, otherwise the order of homeServices holds, and two tiles remain. In
// the first row 49, 46 and 48 are waiting, so 48 is cut off and 2 comes too late. In the third, 53
// belongs to no tile and is ignored, while 9 is still written out.
it.each([
  [{ 2: 0, 49: 3, 46: 12, 48: 1 }, 'postal 3, announcementList 9+'],
  [{ 2: 0, 49: 0, 46: 0, 48: 0 }, 'billList 0, postal 0'],
  [{ 2: 0, 48: 9, 53: 4 }, 'collectionPayment 9, billList 0'],
  [{ 46: 0 }, 'announcementList 0'],
])('the counts %o show %s', (counts, expected) => {
  const tiles = displayItems(Object.entries(counts).map(([id, Count]) => ({ Id: Number(id), Count })))
  expect(tiles.map(({ routeName, count }) => `${routeName} ${formatCount(count)}`).join(', ')).toBe(expected)
})

it("never shows another community's counts, and forgets a failure with the last community", async () => {
  const backEnd = fakeBackEnd({
    '/1/ServiceBadges/ByServices': () => success({ Services: [{ Id: 49, Count: 3 }] }),
    '/2/ServiceBadges/ByServices': () => refused(500000, 200),
    '/TotalBadge': () => success({ Communities: null }),
  })
  const scope = effectScope()
  const card = scope.run(useCommunityCard)
  await vi.waitFor(() => expect(card?.tiles.value).toHaveLength(1))

  // The host refuses the counts of community 2, and the tile of community 1 must not stay in their
  // place.
  store.setSelectedCommunity('2')
  await vi.waitFor(() => expect(card?.failure.value).toBeTruthy())
  expect(card?.tiles.value).toBeNull()
  expect([backEnd.to('ByServices').length, backEnd.to('TotalBadge').length]).toEqual([2, 2])

  // Without a community nothing is asked: the requests remain the 2 + 2 from before, and the
  // failure gives way to an empty result.
  store.comInfo = []
  await flushPromises()
  expect([card?.failure.value, card?.badges.value, backEnd.sent.length]).toEqual([null, null, 4])
  scope.stop()
})

async function tap(IconUrlLink: string) {
  // The icon resolves to a function that has yet to be called, and may resolve to none.
  const open = await openBuilderIcon({ IconUrlLink, IconName: '', IconImageLink: '', ActionId: 7, sort_idx: 0 })
  await open?.()
}

// The query of an app link does not affect the page, inner and external links become https
// addresses, and an unknown page or scheme leads to the update dialog.
it.each([
  ['app://Msg?from=home', openPage, 'myMsg'],
  ['app://ConstructionCheckIn', membershipConfirm, undefined],
  ['app://ConstructionMember', membershipConfirm, undefined],
  ['app://Other', $appUpdateConfirm, undefined],
  ['inner://a.example/b?c=1', openWebPage, 'https://a.example/b?c=1'],
  ['external://a.example', openExternalLink, 'https://a.example'],
  ['javascript:alert(1)', $appUpdateConfirm, undefined],
])("a visitor's tap on the builder icon %s", async (link, opener, target) => {
  await tap(link)
  // Comparing the whole list also proves that the opener was called exactly once; undefined means
  // without an argument.
  expect(vi.mocked(opener).mock.calls.map(([first]: unknown[]) => first)).toEqual([target])
})

// The authorization page takes precedence over the open mode. Mode 4 passes the address on
// unchanged, mode 3 adds the community's id, and mode 2 ends at the download address, as the app
// is not installed.
it.each([
  [{ ShowAuthorizationPage: true, OpenMode: 3 }, openPage, 'constructionMemberAuth'],
  [{ OpenMode: 4 }, openExternalLink, 'https://a.example/?t=1'],
  [{ OpenMode: 2 }, openInSystem, 'https://store.example'],
  [{ OpenMode: 3 }, openWebPage, 'https://a.example/?t=1&ComId=1'],
])("the builder's member service answers %o", async (answer, opener, target) => {
  // A visitor would get the membership dialog before the service is asked.
  vi.spyOn(store, 'loginStatus', 'get').mockReturnValue(true)
  // The row is spread last, so that it could also replace one of these addresses.
  const Data = { RedirectUri: 'https://a.example/?t=1', DownloadPath: 'https://store.example', ...answer }
  vi.mocked(constructionActionRedirect).mockResolvedValue(responseWith(Data) as never)
  await tap('app://ConstructionMember')
  expect(vi.mocked(opener).mock.calls.map(([first]: unknown[]) => first)).toEqual([target])
})
