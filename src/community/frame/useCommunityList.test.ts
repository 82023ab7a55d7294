/*
 * Checks where the community picker leads after a choice, and which counts it shows beside the
 * communities. Each test sets up a fake back end, opens a picker for one page name and lets it
 * load as if the page were coming into view. Then it either chooses a community and reads the
 * result from the mocks through `outcome`, or asks `badgeOf` for a count. The mocks, the stores
 * and the device record are shared, so what one test leaves there can reach the next.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { openIntercom } from '@/navigation/flows/intercom'
import { $alert, $errorAlert } from '@/shell/dialogs/dialogs'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { openPageByText } from '@/shell/router/views'
import { useCommunityHubStore } from '../communityHubStore'
import { useCommunityList } from './useCommunityList'

/**
 * `vi.mock` calls are moved above the imports, so the object that a factory hands out must be
 * hoisted too.
 */
const page = vi.hoisted(() => ({ open: vi.fn(), backIfOffline: () => false }))
vi.mock('@/shell/page/usePageNavigation', () => ({ usePageNavigation: () => page }))
// The mock keeps the handlers that it is given, which lets `openPicker` fire them itself.
vi.mock('@/shell/page/usePageEvents', () => ({ usePageEvents: vi.fn(() => ({ view: { value: 'main' } })) }))
vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/shell/router/views')
vi.mock('@/navigation/flows/intercom')

const switches = [
  { comId: 'on', isCheck: true },
  { comId: 'off', isCheck: false },
]
const enableList = () => success({ CommunityServices: switches })

async function openPicker(pageName: string) {
  const picker = useCommunityList(pageName)
  // The last call is the one that the picker has just made. No real page runs here, so the test
  // has to announce the arrival that starts the loading.
  vi.mocked(usePageEvents).mock.lastCall?.[0]?.pageBeforeIn?.({ direction: 'forward' })
  await flushPromises()
  return picker
}

/**
 * The order matters: an alert hides whatever opened, so older calls must be cleared before a
 * second outcome is read. Nothing opened gives an empty text, and a page without a `comId` gives
 * its bare name.
 */
function outcome() {
  if (vi.mocked($alert).mock.lastCall) return 'alert'
  if (vi.mocked(openIntercom).mock.lastCall) return 'intercom app'
  const [name, params] = page.open.mock.lastCall ?? vi.mocked(openPageByText).mock.lastCall ?? []
  return [name, params?.comId].join(' ').trim()
}

beforeEach(() => {
  vi.clearAllMocks()
  // A feature list kept from an earlier test would otherwise answer in place of this test's back
  // end.
  useCommunityHubStore().communityAuthData = null
  updateDeviceRecord({ code: 'device', AuthorizationToken: 'token', time: '2999-01-01 00:00:00' })
})

// A missing service has different results: an alert, a page that says so, or no effect at all, as
// `rulesList` opens even for "off". "unlisted" is in none of the switches and counts as switched
// off.
it.each([
  ['feedbackList', 'on', 'feedbackList on'],
  ['feedbackList', 'off', 'alert'],
  ['paymentList', '18091001', 'paymentList 18091001'],
  ['paymentList', 'on', 'alert'],
  ['intercomNoService', 'on', 'intercom app'],
  ['intercomNoService', 'off', 'intercomNoService off'],
  ['visitorRegistration', 'on', 'visitorRegistration on'],
  ['visitorRegistration', 'off', 'visitorNoService'],
  ['BAalertList', 'on', 'BAalertList on'],
  ['BAalertList', 'unlisted', 'alert'],
  ['rulesList', 'off', 'rulesList off'],
])('on the way to %s, the community "%s" leads to: %s', async (pageName, comId, expected) => {
  // 16, 17 and 20 are the service type ids of the intercom, the visitors and the alerts. Feedback
  // is read from the open features instead.
  fakeBackEnd({
    '/Service/16': enableList,
    '/Service/17': enableList,
    '/Service/20': enableList,
    GetCommunityOpenFeatures: () => success([{ feature: 'Feedback', detail: switches }]),
  })
  await (await openPicker(pageName)).choose(comId)
  expect(outcome()).toBe(expected)
})

it('knows the feedback switch of a community that was joined after the first visit', async () => {
  const app = useAppStore()
  const detail = [{ comId: 'on', isCheck: true }]
  const { to } = fakeBackEnd({ GetCommunityOpenFeatures: () => success([{ feature: 'Feedback', detail }]) })
  const visit = async () => (await openPicker('feedbackList')).choose('new')
  app.comInfo = [{ id: 'on', community: '晴川苑', default_community: true }]
  await visit()
  await visit()
  // The second visit sends no new request, although the first answer didn't contain the community:
  // the member's own list hasn't changed.
  expect([outcome(), to('GetCommunityOpenFeatures').length]).toEqual(['alert', 1])

  vi.clearAllMocks()
  // The fake back end answers with this same array, so the next request will see the addition.
  detail.push({ comId: 'new', isCheck: true })
  app.comInfo.push({ id: 'new', community: '微光示範社區', default_community: false })
  await visit()
  expect(outcome()).toBe('feedbackList new')
  // `beforeEach` doesn't reset the member's communities.
  app.comInfo = null
})

it('does not call a feature switched off when the check fails, and asks again at the next tap', async () => {
  fakeBackEnd({ '/Service/20': () => refused(500000, 500) })
  const { choose } = await openPicker('BAalertList')
  await choose('on')
  // Only the error alert appears. `outcome` doesn't look at that one, so its empty text proves
  // that no page opened and that no "switched off" alert was shown.
  expect([outcome(), vi.mocked($errorAlert).mock.calls.length]).toEqual(['', 1])
  fakeBackEnd({ '/Service/20': enableList })
  // The same picker is used again, so a failed check must not be remembered as an answer.
  await choose('on')
  expect(outcome()).toBe('BAalertList on')
})

it('adds parcels and returns up, and asks for other counts by service key', async () => {
  const { to } = fakeBackEnd({
    getPostalCount: () => ({ body: [{ com_id: 'a', total: 2 }] }),
    getPostalReturnTotal: () => success(['a', 'b'].map((com_id) => ({ com_id, total: 1 }))),
    '/Community/Badge': () => success({ Badges: [{ ComId: 'a', Count: 120 }] }),
  })
  // Community a has 2 parcels and 1 return, b has a return only, and c is in neither list, which
  // must give 0.
  expect(['a', 'b', 'c'].map((await openPicker('postal')).badgeOf)).toEqual([3, 1, 0])
  expect((await openPicker('facilityList')).badgeOf('a')).toBe(120)
  expect(to('CommunityServiceTypeName=reservation')).toHaveLength(1)
})

it('takes ids and counts as numbers or as texts', async () => {
  fakeBackEnd({
    getPostalCount: () => ({ body: [{ com_id: '7', total: '2' }] }),
    getPostalReturnTotal: () => success([{ com_id: 7, total: 1 }]),
    '/Service/20': () => success({ CommunityServices: [{ comId: 7, isCheck: true }] }),
  })
  // The id comes once as text and once as a number, and both must count for one community. The sum
  // has to be 3; joining the text "2" and 1 would give "21".
  expect((await openPicker('postal')).badgeOf('7')).toBe(3)
  await (await openPicker('BAalertList')).choose('7')
  expect(outcome()).toBe('BAalertList 7')
})
