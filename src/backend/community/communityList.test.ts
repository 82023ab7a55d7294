/*
 * Tests the community list, the households and the profile with the real store and scripted host
 * answers, while the theme modules are mocked so that only the calls to them count. A test usually
 * puts a list in place with know, scripts the host, loads, and then reads the store or
 * localStorage. The request counters and the status of an empty list are module state that
 * beforeEach doesn't reset. Tests that depend on them therefore first load a list to reach a known
 * state.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { $setLocalStorageControl } from '@/base/deviceRecord'
import { $setLocalStorage, readStored } from '@/base/storage'
import { checkBuilder, refreshResidenceBuilder } from './builderCheck'
import { removeBuilderEnv, removeResidenceBuilder } from './builderTheme'
import {
  communityMainGetCommunityInfo,
  communitySetUserDefaultCommunity,
  communityStatus,
  forgetCommunities,
  loadAddedCommunities,
  loadCommunityList,
  profileGetProfileInfo,
  readCommunityInfo,
} from './communityList'
import { fakeBackEnd, refused, success } from '../fakeBackEnd'
import { storeMembership } from '../session/membership'
import { useAppStore } from '../store/appStore'

vi.mock('./builderCheck')
vi.mock('./builderTheme')

const store = useAppStore()
const entry = (id: string, default_community = false) => ({ id, community: `社區${id}`, default_community })

/** Sets the stored community list. */
function know(list: object[], selected?: string) {
  // The list goes to storage first because setComInfo takes it from there. No request is made, so
  // the request counters stay as they are.
  $setLocalStorage('comInfo', JSON.stringify(list))
  store.setComInfo()
  if (selected) store.setSelectedCommunity(selected)
}
const answer = (list: unknown) => fakeBackEnd({ GetUserCommunityList: () => success(list) })

beforeEach(() => {
  localStorage.clear()
  $setLocalStorageControl('time', '2999-12-31')
  vi.clearAllMocks()
  // Clearing localStorage doesn't empty the store, which would still hold the list of the previous
  // test.
  know([])
})

describe('the community list', () => {
  const [a, b, c] = [entry('1', true), entry('2'), entry('3')]

  // The columns are the new list, the selection before, the option, and the selection expected. In
  // the third row "2" is missing from the new list, so the default entry "1" is chosen. In the
  // last row nothing is selected and no entry is the default, so the list is stored without
  // selection marks.
  it.each([
    ['stays', [a, b], '2', true, '2'],
    ['gives way to the default one when asked to', [a, b], '2', false, '1'],
    ['gives way to the default one when it is gone', [a, c], '2', true, '1'],
    ['is none without a default one', [b, c], undefined, true, undefined],
  ])('the selected community %s', async (_, list, selected, keepSelectedCommunity, expected) => {
    know([a, b], selected)
    answer(list)
    await loadCommunityList({ keepSelectedCommunity })
    expect(store.selectedCommunity?.id).toBe(expected)
    expect(readStored('comInfo')).toEqual(
      list.map((entry) => (expected ? { ...entry, isSelectedCommunity: entry.id === expected } : entry)),
    )
    // Only the second row passes false, and its chosen community is the default one, so
    // isResidence is true there.
    expect(checkBuilder).toHaveBeenCalledExactlyOnceWith(expected, { isResidence: !keepSelectedCommunity })
  })

  it.each([
    ['fails', 503],
    ['is refused', 200],
  ])('is asked for again when the request %s', async (_, status) => {
    vi.useFakeTimers()
    // Two failures each ask for a later retry, and the third answer ends the retrying. The further
    // 600 seconds show that no fourth request follows; it would have emptied the list.
    const answers = [refused(500000, status), refused(500000, status), success([a])]
    const { sent } = fakeBackEnd({ GetUserCommunityList: () => answers.shift() ?? success([]) })
    void loadCommunityList().catch(() => undefined)
    await vi.advanceTimersByTimeAsync(41_000)
    expect(store.comInfo).toMatchObject([a])
    await vi.advanceTimersByTimeAsync(600_000)
    expect(sent.filter(({ url }) => url.includes('GetUserCommunityList'))).toHaveLength(3)
    vi.useRealTimers()
  })

  it('keeps ids as text, also if the host sends numbers', async () => {
    // Ids are compared strictly with stored ones, so a number 1 would never match a stored "1".
    answer([{ ...a, id: 1 }])
    await loadCommunityList()
    expect(store.selectedCommunity?.id).toBe('1')
  })

  it.each([true, false])('leaves the community that was picked meanwhile, keeping: %s', async (keep) => {
    know([a, b], '1')
    fakeBackEnd({
      GetUserCommunityList: () => {
        // The selection changes from "1" to "2" while the request runs. loadCommunityList compares
        // both moments and keeps "2" even when asked to select the default one.
        store.setSelectedCommunity('2')
        return success([a, b])
      },
    })
    await loadCommunityList({ keepSelectedCommunity: keep })
    expect(store.selectedCommunity?.id).toBe('2')
    expect(checkBuilder).toHaveBeenCalledWith('2', { isResidence: false })
  })

  it('is that of the newest request, though an older one is answered later', async () => {
    const answers: ((response: Response) => void)[] = []
    // The profile and household requests fail here, which the list must not depend on. Only the
    // list requests wait to be answered by hand.
    vi.stubGlobal('fetch', (address: string) =>
      address.includes('GetUserCommunityList')
        ? new Promise((resolve) => answers.push(resolve))
        : Promise.reject(new TypeError('offline')),
    )
    const loads = [loadCommunityList(), loadCommunityList()]
    await vi.waitFor(() => expect(answers).toHaveLength(2))
    answers[1]?.(Response.json(success([a, b]).body))
    await loads[1]
    // The older request is answered with one community after the newer one brought two. Its number
    // is below that of the newest answer, so it returns without storing anything.
    answers[0]?.(Response.json(success([a]).body))
    await loads[0]
    expect(store.comInfo).toHaveLength(2)
  })

  it('takes the theme away with the last community', async () => {
    know([a], '1')
    answer([])
    await loadCommunityList()
    expect(store.comInfo).toEqual([])
    expect(removeBuilderEnv).toHaveBeenCalledOnce()
    // A load that keeps the selection leaves the default community's builder alone; only one that
    // selects the default community removes it with an empty list.
    expect(removeResidenceBuilder).not.toHaveBeenCalled()
    await loadCommunityList({ keepSelectedCommunity: false })
    expect(removeResidenceBuilder).toHaveBeenCalledOnce()
  })

  it.each([
    [[], false],
    [['21021003', '16051002'], true],
    [['21021003', '18030501'], false],
  ])('%o are pilot communities only: %s', async (ids, expected) => {
    answer(ids.map((id) => entry(id)))
    await loadCommunityList()
    expect(store.communityPoc).toBe(expected)
  })

  it('stays as it was when no new one comes', async () => {
    know([entry('21021003', true)], '21021003')
    fakeBackEnd({ GetUserCommunityList: () => refused(500001, 500) })
    await expect(loadCommunityList()).rejects.toThrow()
    expect([store.selectedCommunity?.id, store.communityPoc]).toEqual(['21021003', true])
    // A failed load still checks the theme of the stored community before it rejects.
    expect(checkBuilder).toHaveBeenCalledWith('21021003', { isResidence: false })
    // A refusal with status 200, a body that isn't JSON and a text in place of the list all count
    // as failures. A null list doesn't: the next table expects it to empty the list.
    for (const answer of [refused(400000, 200), { body: '<html>' }, success('text')]) {
      vi.mocked(checkBuilder).mockClear()
      fakeBackEnd({ GetUserCommunityList: () => answer })
      await expect(loadCommunityList()).rejects.toThrow()
      expect(checkBuilder).toHaveBeenCalledOnce()
    }
    expect(store.comInfo).toHaveLength(1)
  })

  it.each([
    [null, []],
    [[null, b], [b]],
  ])('that comes as %o is %o', async (list, expected) => {
    know([a])
    answer(list)
    await loadCommunityList()
    expect(store.comInfo).toEqual(expected)
  })
})

describe('without any community in the list', () => {
  const load = () => loadCommunityList().catch(() => undefined)

  it('there is none while a host is slow that has said so, and nobody knows after a failure', async () => {
    answer([])
    await load()
    fakeBackEnd({ GetUserCommunityList: () => refused(500000, 500) })
    const first = load()
    // The host's earlier "none" stands while it is asked again. After the failure it no longer
    // does, so the second load shows "loading".
    expect(communityStatus.value).toBe('none')
    await first
    expect(communityStatus.value).toBe('unknown')
    const second = load()
    expect(communityStatus.value).toBe('loading')
    await second
  })

  it('a household that has just been added is not denied, also after a restart', async () => {
    answer([])
    await load()
    fakeBackEnd({ GetUserCommunityList: () => refused(500000, 500) })
    const added = loadAddedCommunities().catch(() => undefined)
    expect(communityStatus.value).toBe('loading')
    await added
    expect(communityStatus.value).toBe('unknown')
    // The missing record is what survives a restart: with no request made yet, communityStatus
    // reads a stored empty list as "none" but a missing one as "loading".
    expect(localStorage.getItem('comInfo')).toBeNull()
    answer([entry('1', true)])
    await load()
    expect(communityStatus.value).toBe('some')
  })
})

it('reads the households again that could not be read after a change, and keeps the old ones while the host fails', async () => {
  const [old, moved] = [[{ TabletId: 1 }], [{ TabletId: 2 }]]
  let households: ReturnType<typeof success | typeof refused> = success(old)
  // The households are read at each request, so assigning the variable changes the host's next
  // answer.
  fakeBackEnd({ GetUserCommunityList: () => success([]), GetCommunityInfo: () => households })
  await loadCommunityList()
  expect(await readCommunityInfo()).toEqual(old)

  households = refused(500001, 500)
  // The new list marks the stored households as outdated, and the refused request leaves them so.
  // The next read therefore falls back to the old ones, and the read after that asks again and
  // gets the moved ones.
  await loadCommunityList()
  expect(await readCommunityInfo()).toEqual(old)
  households = success(moved)
  expect(await readCommunityInfo()).toEqual(moved)
})

it('stores no households that have left this phone since they were asked for', async () => {
  const addresses = [{ TabletId: 1, Address: '文化路二段 88 號' }]
  fakeBackEnd({ GetCommunityInfo: () => success(addresses) })
  await communityMainGetCommunityInfo()
  expect(readStored('communityInfo')).toEqual(addresses)
  fakeBackEnd({
    GetCommunityInfo() {
      // The households leave while their request is running. keepCommunityInfo sees that the
      // number of the newest answer has changed and skips the write, which would otherwise bring
      // the addresses back.
      forgetCommunities()
      return success(addresses)
    },
  })
  await communityMainGetCommunityInfo()
  expect(localStorage.getItem('communityInfo')).toBeNull()
})

it('makes a community the default one only when the server has', async () => {
  know([entry('1', true), entry('2')])
  fakeBackEnd({ 'SetUserDefaultCommunity/2': () => refused(400000, 200) })
  await expect(communitySetUserDefaultCommunity('2')).rejects.toThrow()
  expect(store.defaultCommunity?.id).toBe('1')
  fakeBackEnd({ 'SetUserDefaultCommunity/2': () => success(null) })
  await communitySetUserDefaultCommunity('2')
  expect(store.defaultCommunity?.id).toBe('2')
  expect(refreshResidenceBuilder).toHaveBeenCalledExactlyOnceWith('2')
})

it('keeps the new default community when a list from before the change comes late', async () => {
  know([entry('1', true)], '1')
  const answers: ((response: Response) => void)[] = []
  vi.stubGlobal('fetch', (address: string) => {
    if (address.includes('GetUserCommunityList')) return new Promise((resolve) => answers.push(resolve))
    if (address.includes('SetUserDefaultCommunity')) return Promise.resolve(Response.json(success(null).body))
    return Promise.reject(new TypeError('offline'))
  })
  const load = loadCommunityList()
  await communitySetUserDefaultCommunity('2')
  // "2" isn't in the stored list yet, so the store can't make it the default before a new list
  // arrives.
  expect(store.defaultCommunity?.id).toBe('1')
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[1]?.(Response.json(success([entry('1'), entry('2', true)]).body))
  await vi.waitFor(() => expect(store.selectedCommunity?.id).toBe('2'))
  // The change of default raised the newest answer to the number of the reload. If the first load
  // was request 5, the reload is 6, and this late answer to 5 is dropped.
  answers[0]?.(Response.json(success([entry('1', true), entry('2')]).body))
  await load
  expect([store.defaultCommunity?.id, store.selectedCommunity?.id]).toEqual(['2', '2'])
})

describe('the profile', () => {
  const profile = (a_uid: string) => ({ pinfo: { a_uid }, plist: [] })

  it('is the stored one when no new one comes', async () => {
    storeMembership({ loginType: 0 })
    fakeBackEnd({ GetProfileInfo: () => refused(500001, 500) })
    await expect(profileGetProfileInfo()).rejects.toThrow()
    fakeBackEnd({ GetProfileInfo: () => success(profile('yijun')) })
    expect(await profileGetProfileInfo()).toEqual(profile('yijun'))
    fakeBackEnd({ GetProfileInfo: () => refused(500001, 500) })
    expect(await profileGetProfileInfo()).toEqual(profile('yijun'))
    // A text isn't a profile object, so it isn't stored and the earlier copy is returned.
    fakeBackEnd({ GetProfileInfo: () => success('OK') })
    expect(await profileGetProfileInfo()).toEqual(profile('yijun'))
  })

  it('is not kept while a new sign-in is due', async () => {
    fakeBackEnd({ GetProfileInfo: () => success(profile('yijun')) })
    // No membership is stored here, so the profile that arrives isn't kept, and without a stored
    // copy the call rejects.
    await expect(profileGetProfileInfo()).rejects.toThrow()
    expect(localStorage.getItem('profileInfo')).toBeNull()
  })

  it('is never that of a member who has left meanwhile', async () => {
    storeMembership({ loginType: 3, AccessToken: `.${btoa('{"ServiceAccountAId":"yijun"}')}.` })
    const { to } = fakeBackEnd({
      GetProfileInfo: () => {
        const first = to('GetProfileInfo').length === 1
        // The member changes during the first request, so its answer is discarded and the profile
        // is asked for again. The second time the member stays the same, which ends the repetition
        // and stores the second answer.
        storeMembership({ loginType: 0 })
        return success(profile(first ? 'yijun' : ''))
      },
    })
    await profileGetProfileInfo()
    expect(readStored('profileInfo')).toEqual(profile(''))
  })
})
