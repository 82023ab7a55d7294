/*
 * Tests the central store mostly through `localStorage`: a test writes a record, calls the setter
 * that reads it, and compares the derived values. All tests share one store instance, so state in
 * memory passes from one to the next and only the storage starts empty. Each test therefore has to
 * load or set what it depends on.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { $setLocalStorage, readStored } from '@/base/storage'
import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { storeMembership } from '../session/membership'
import { useAppStore } from './appStore'
import { resetSelectedCommunityToDefault } from './communities'

/**
 * `marks` may hold both words, as in "default selected", because each is looked up with
 * `includes`.
 */
const community = (id: string, marks = '') => ({
  id,
  community: `社區${id}`,
  default_community: marks.includes('default'),
  isSelectedCommunity: marks.includes('selected'),
})
const store = useAppStore()
/**
 * The store doesn't watch the storage, so `setComInfo` has to follow each write.
 */
const load = (list: unknown) => {
  $setLocalStorage('comInfo', JSON.stringify(list))
  store.setComInfo()
}

beforeEach(() => localStorage.clear())

describe('communities', () => {
  it('are read in both stored forms, and are none when there is nothing to read', () => {
    store.setComInfo()
    expect([store.comInfo, store.selectedCommunity]).toEqual([[], null])
    load({ info: [community('9', 'default')] })
    expect(store.selectedCommunity?.id).toBe('9')
    // Written past the storage helper, to show that unreadable text gives an empty list and
    // replaces the community loaded before.
    localStorage.setItem('comInfo', 'foreign text')
    store.setComInfo()
    expect(store.comInfo).toEqual([])
  })

  it('the selected one wins over the default one, and a choice is kept', () => {
    load([community('1', 'default'), community('2'), community('3', 'selected')])
    expect(store.selectedCommunity?.id).toBe('3')
    // No entry has the id 4, so the call must leave the selection alone instead of clearing it.
    store.setSelectedCommunity('4')
    expect(store.selectedCommunity?.id).toBe('3')
    store.setSelectedCommunity('2')
    // Reading the list again shows that the choice was stored and not just held in memory.
    store.setComInfo()
    expect(store.selectedCommunity?.id).toBe('2')
  })

  it('start with the default one selected', () => {
    load({ info: [community('1', 'default'), community('2', 'selected')] })
    resetSelectedCommunityToDefault()
    // The record was loaded in the `info` form and comes back as a plain array, since that is the
    // form in which lists are written.
    expect(readStored('comInfo')).toEqual([community('1', 'default selected'), community('2')])
    // Without a default community there is nothing to reset to, so the selection stays.
    load([community('1'), community('2', 'selected')])
    resetSelectedCommunityToDefault()
    expect(readStored('comInfo')).toEqual([community('1'), community('2', 'selected')])
  })

  it('are read without damaged entries, and tell at once whether they are pilot communities', () => {
    load([null, 7, community('21021003', 'default')])
    resetSelectedCommunityToDefault()
    // `comInfo` has no "selected" flag here although the stored entry now does: the reset writes
    // to the storage only, and the store keeps its copy until the next `setComInfo`.
    expect([store.comInfo, store.communityPoc]).toEqual([[community('21021003', 'default')], true])
  })

  it('are picked from a list of selected, default, then by number', () => {
    load(['21021003', '9', '18091001'].map((id) => community(id)))
    // As text, "18091001" would come before "9", so this order shows that ids are compared as
    // numbers.
    expect(store.communitySelectorList.map(({ id }) => id)).toEqual(['9', '18091001', '21021003'])
    store.setDefaultCommunity('21021003')
    store.setSelectedCommunity('18091001')
    expect(store.communitySelectorList.map(({ id }) => id)).toEqual(['18091001', '21021003', '9'])
  })
})

// Each row gives the record, then the expected status, type and name. For null nothing is stored.
// The rows after the first also show that the earlier name is removed.
it.each([
  [{ loginType: 3 as const, personalInfo: { Name: '怡君' } }, true, 3, '怡君'],
  [{ loginType: 0 as const }, false, 0, undefined],
  [null, false, null, undefined],
  [{}, false, null, undefined],
])('takes the sign-in state from the record %o', (record, status, type, name) => {
  if (record) storeMembership(record)
  store.setLoginStatus()
  store.setPersonalInfo()
  expect([store.loginStatus, store.loginType, store.personalInfo?.Name]).toEqual([status, type, name])
})

it('knows which window is in front when others come and go', () => {
  // Empty objects are enough, because windows are told apart by identity alone.
  const [lower, upper] = [{}, {}] as [BrowserInstance, BrowserInstance]
  store.setBrowserShown(lower, true)
  store.setBrowserShown(upper, true)
  expect(store.browserInFront).toBe(upper)
  // Showing a window that is already listed moves it to the front and doesn't list it twice.
  store.setBrowserShown(lower, true)
  expect(store.browserInFront).toBe(lower)
  store.setBrowserShown(lower, false)
  expect(store.browserInFront).toBe(upper)
  store.setBrowserShown(upper, false)
  expect(store.browserInFront).toBeUndefined()
})

it('keeps what a hand-over does not name', () => {
  store.serviceData.selectType = '洗衣'
  store.setServiceDataIntroData({ service_id: 1 })
  store.clearServiceDataAllData()
  expect(store.serviceData).toMatchObject({ selectType: '洗衣', introData: null })
})

it('has something unread when any count says so', () => {
  expect(store.hasAnyUnread).toBe(false)
  store.chatUnreadCount = 1
  expect(store.hasAnyUnread).toBe(true)
  // Both kinds of count are above zero now, so the clearing has to reset both.
  store.CountUnread.Notice = 1
  store.clearUnreadCount()
  expect(store.hasAnyUnread).toBe(false)
})
