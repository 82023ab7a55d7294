/*
 * Checks what a tap on server content and the lazy loading of a block send, log and open. A fake
 * back end records the requests, while analytics and the page codes are mocked, so navigation
 * shows up as a call to `openPath`. The request context comes from shared state (device record,
 * position, communities), which is why it is set again before every test.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { $firebaseLogEvent } from '@/base/analytics'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { $setLocalStorage } from '@/base/storage'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { openPath } from './pageCodes'
import { lazyApiGetData, patchApiGetData, toggleReaction } from './reactions'

vi.mock('@/base/analytics')
vi.mock('./pageCodes')

const store = useAppStore()
const home = { id: '11', community: '', default_community: true }

/**
 * The store takes its communities from local storage, so they are written there first. `live()`
 * without arguments leaves the person with no community.
 */
function live(...communities: object[]) {
  $setLocalStorage('comInfo', JSON.stringify(communities))
  store.setComInfo()
}

beforeEach(() => {
  vi.clearAllMocks()
  updateDeviceRecord({ code: 'device-code' })
  store.GPSPosition = { lat: 25, lon: 121 }
  live(home)
})

const trusted = { trusted: true }
const hook = (Path: string) => ({ HttpMethod: 'post' as 'POST', Path, Headers: { From: 'server' } })

it('reports a tap, tells the server, and goes on without waiting for it', async () => {
  const { sent } = fakeBackEnd({ '/One': () => refused(500000, 500), '/Two': () => success(null) })
  const GoogleAnalytics = { Event: 'home card/1', Value: 'A' }
  // The middle hook has no method, so `send` rejects for it alone. The refused one before it and
  // the good one after it still go out, which makes two requests.
  const WebHooks = [hook('/One'), { HttpMethod: null, Path: '/Broken' } as never, hook('/Two')]
  toggleReaction({ Path: 'app://Ann?ann_id=1', GoogleAnalytics, WebHooks }, trusted)
  // `openPath` comes from a dynamic import, so it is called some time after `toggleReaction` has
  // returned.
  await vi.waitFor(() => expect(openPath).toHaveBeenCalledOnce())
  expect(openPath).toHaveBeenCalledWith('app://Ann?ann_id=1', {
    entryPoint: 'home_card_1',
    entryDetail: 'A',
    ...trusted,
  })
  // Analytics gets the event's name as it is, whereas the entry point above has underscores for
  // the space and the slash.
  expect($firebaseLogEvent).toHaveBeenCalledWith('home card/1', 'A')
  await vi.waitFor(() => expect(sent).toHaveLength(2))
  expect(sent.map(({ method, headers }) => [method, headers.from])).toEqual([
    ['POST', 'server'],
    ['POST', 'server'],
  ])
  expect(JSON.parse(sent[0]?.body ?? '')).toEqual({
    UserCommunityList: [home],
    LanguageCultureName: 'zh-TW',
    DeviceCode: 'device-code',
  })
})

it('follows the path although the webhooks are malformed', async () => {
  toggleReaction({ Path: 'app://Ann', WebHooks: {} as never }, trusted)
  await vi.waitFor(() => expect(openPath).toHaveBeenCalledExactlyOnceWith('app://Ann', expect.anything()))
})

// The path is checked before anything else, so an event and a webhook that would be valid don't go
// out either.
it('does nothing at all without a path', () => {
  const { sent } = fakeBackEnd({})
  toggleReaction({ Path: '', GoogleAnalytics: { Event: 'E' }, WebHooks: [hook('/One')] }, trusted)
  expect([sent, vi.mocked($firebaseLogEvent).mock.calls]).toEqual([[], []])
})

it('fetches what a block shows, by the place where the person is when they live nowhere yet', async () => {
  live()
  const { sent } = fakeBackEnd({ '/Block': () => success({ Items: [1], Style: 'theirs' }) })
  const block = { HttpMethod: 'POST', Path: '/Block', Style: 'ours' } as const
  // The block's style is spread last and wins over the one in the answer.
  expect(await lazyApiGetData(block)).toEqual({ Items: [1], Style: 'ours' })
  expect(JSON.parse(sent[0]?.body ?? '')).toMatchObject({ GPS: { Latitude: 25, Longitude: 121 } })
  // The refusal comes with HTTP status 200, so the code in the body alone must make the call
  // reject.
  fakeBackEnd({ '/Block': () => refused(1, 200) })
  await expect(lazyApiGetData(block)).rejects.toThrow()
})

it('sends the communities of a GET block as JSON', async () => {
  const { sent } = fakeBackEnd({ '/Block': () => success({}) })
  await lazyApiGetData({ HttpMethod: 'GET', Path: '/Block', Style: null })
  const query = new URL(sent[0]?.url ?? '', location.href).searchParams
  // The parameter's value is the JSON of the community itself, not of a list around it.
  expect(query.getAll('UserCommunityList')).toEqual([JSON.stringify(home)])
})

it('fetches one part of a block without telling where the person is', async () => {
  live()
  const { sent } = fakeBackEnd({ '/Block': () => success({ Style: 'theirs' }) })
  expect(await patchApiGetData({ HttpMethod: 'POST', Path: '/Block' }, { Id: 7 })).toEqual({ Style: 'theirs' })
  // `toEqual` would fail on an additional `GPS`, even though the community list is empty.
  expect(JSON.parse(sent[0]?.body ?? '')).toEqual({
    AppUserData: { UserCommunityList: [], LanguageCultureName: 'zh-TW', DeviceCode: 'device-code' },
    TargetComponent: { Id: 7 },
  })
})
