/*
 * Checks the filters against one invented reader: app 4.20.2 on system 14, on the page
 * `rulesList`, with two homes. The helpers `update` and `notice` build entries that reach this
 * reader as they are, so a case states just the fields that matter to it. The cases go from the
 * audience of a single notice to the choice among several updates, and end with the wallet, which
 * has its own rule for entries without a version.
 */
import { describe, expect, it } from 'vitest'
import type { NoticeEntry, UpdateNoticeEntry } from '@/backend/live/realtimeDatabase'
import { noticeFilter, plusPayFilter, updateFilter, type Reader } from './noticeFilters'

/**
 * The reader has this community twice, once with another city and district. That way a case can
 * tell a match within one home from the city of one home joined to the district of the other.
 */
const home = { id: '1', community: '晴川苑', city: '臺北市', area: '大安區', default_community: true }
const reader: Reader = {
  appVersion: '4.20.2',
  systemVersion: '14',
  page: 'rulesList',
  params: { comId: '18030501' },
  communities: [{ ...home, city: '新北市', area: '板橋區' }, home],
  ignoredVersion: '',
}
const here = { page: ['home', 'rulesList'] }

/**
 * 4.21.0 is above the reader's 4.20.2, so an update without overrides is offered.
 */
const update = (entry: Partial<UpdateNoticeEntry> = {}) => ({
  open: 1,
  AppVersion: '4.21.0',
  title: '',
  content: '',
  ...entry,
})
const notice = (entry: Partial<NoticeEntry> = {}) => ({ open: 1, title: '', content: '', ...entry })

describe('whom a notice is for', () => {
  // Version parts compare as numbers: 4.20.10 is above 4.20.2, so that notice is withheld, though
  // text order would let it through. Bounds are inclusive, and 14.0 admits system 14. The reader's
  // `comId` is text and the entry's a number, yet they match. An empty parameter value matches
  // nothing, not even a parameter that the page lacks. One matching place is enough, even if the
  // community named beside it is a different one.
  it.each<[string, Partial<NoticeEntry>, boolean]>([
    ['everybody', { DeviceVer_min: '', page: [], param: [], city: [] }, true],
    ['nobody any more', { open: 0 }, false],
    ['newer systems', { DeviceVer_min: '14.1' }, false],
    ['this system and newer ones', { DeviceVer_min: '14.0' }, true],
    ['older systems', { DeviceVer_max: '13.9' }, false],
    ['a system between two bounds', { DeviceVer_min: '9', DeviceVer_max: '14' }, true],
    ['newer apps', { AppVer_min: '4.20.10' }, false],
    ['apps up to this one', { AppVer_Max: '4.20.2' }, true],
    ['readers of another page', { page: ['home'] }, false],
    ['readers of this page', here, true],
    ['readers of this page about that community', { ...here, param: [{ key: 'comId', value: 18030501 }] }, true],
    ['readers of this page about another one', { ...here, param: [{ key: 'comId', value: '2' }] }, false],
    ['readers of a page with more parameters', { ...here, param: [{ key: 'id', value: '' }] }, false],
    ['people in a city of the member', { city: ['臺北市'], community: ['青禾居'] }, true],
    ['people in a district of the member', { area: ['臺北市大安區'] }, true],
    ['people in a district of that name elsewhere', { area: ['新北市大安區'] }, false],
    ['people in a community of the member', { community: ['晴川苑'] }, true],
  ])('%s', (_, entry, isShown) => expect(Boolean(noticeFilter([notice(entry)], reader))).toBe(isShown))

  // Without a mode both entries fit and the first in the list wins. With "page" the general one
  // drops out, although it comes first.
  it('those without a page are not for a page that comes to the front', () => {
    const [general, special] = [notice({ title: 'general' }), notice({ ...here, title: 'special' })]
    expect(noticeFilter([general, special], reader)).toBe(general)
    expect(noticeFilter([general, special], reader, 'page')).toBe(special)
  })

  it('nobody, where nothing is known about the home of the member', () =>
    expect(noticeFilter([notice({ city: ['臺北市'] })], { ...reader, communities: [] })).toBeUndefined())
})

describe('the update that is shown', () => {
  const versions = (...list: string[]) => list.map((AppVersion) => update({ AppVersion }))

  // Among forced 4.21.0, forced 4.22.0 and optional 4.23.0, the answer is 4.22.0: being forced
  // outweighs being newer. `targetVersion` is the highest installed version that is addressed, so
  // 4.20.1 leaves out the reader's 4.20.2.
  it.each([
    ['none for the current version', versions('4.20.2', '4.9.9'), undefined],
    ['the newest', versions('4.21.0', '4.22.0', '4.21.5'), '4.22.0'],
    [
      'the newest forced one, before newer ones',
      [update({ compulsion: 1 }), update({ AppVersion: '4.22.0', compulsion: 1 }), ...versions('4.23.0')],
      '4.22.0',
    ],
    ['only one for old apps', [update({ targetVersion: '4.20.1' }), update({ targetVersion: '4.20.2' })], '4.21.0'],
    ['none for older apps', [update({ targetVersion: '4.20.1' })], undefined],
  ])('%s', (_, list, version) => expect(updateFilter(list, reader)?.AppVersion).toBe(version))

  it('is found among gaps and entries that nobody can read', () => {
    // One bad entry must not cost the reader the good one after it, so the last entry still has to
    // come out, as the same object.
    const unreadable = [null, { open: 1 }, update({ AppVersion: 5 as unknown as string }), update()]
    expect(updateFilter(unreadable as UpdateNoticeEntry[], reader)).toBe(unreadable[3])
    expect(updateFilter(null, reader)).toBeUndefined()
  })
})

it('the wallet tells every version what names none, but a newer version first', () => {
  // `old` names the installed version and is therefore dropped, which leaves `plain`. Once `newer`
  // is there, its 4.21.0 sorts before the entry without a version.
  const [plain, old, newer] = [{ open: 1, content: '維護' }, { open: 1, AppVersion: '4.20.2', content: '' }, update()]
  expect(plusPayFilter([old, plain], reader)).toBe(plain)
  expect(plusPayFilter([old, plain, newer], reader)).toBe(newer)
})
