/*
 * Checks how point balances are split, how records are sorted into views and put into words, and
 * how phone models are named.
 */
import { afterEach, expect, it } from 'vitest'
import type { PointRecord } from '@/backend/endpoints/households'
import { switchLanguage } from '@/i18n/messages'
import { convertRealDevice } from './deviceModelNames'
import { balancesOf, formatFacility, formatNote, formatReceiptRecord, formatType, isInView } from './pointRecords'

const record = (fields: Partial<PointRecord>) => ({ PointName: '', PtId: '0', ...fields }) as PointRecord

// The language is shared by the whole module, so a test that switches to English would otherwise
// change the texts expected after it.
afterEach(() => switchLanguage('zhTW'))

// With three kinds the second can't be taken for cash, so 30, 5 and 2 give null for cash and a
// total of 30.
it.each([
  [[30], { comm: 30, cash: null, total: 30 }],
  [[30, 5], { comm: 30, cash: 5, total: 35 }],
  [[30, 5, 2], { comm: 30, cash: null, total: 30 }],
  [undefined, { comm: 0, cash: 0, total: 0 }],
  [[], { comm: 0, cash: 0, total: 0 }],
])('has cash points only with exactly two kinds, or without a balance: %j', (points, balances) =>
  expect(balancesOf(points)).toEqual(balances),
)

it('lists a record whose name and kind disagree in both views', () => {
  // A view accepts a record by its name or by its id: id 1 with the name of common points matches
  // cash by id and comm by name.
  const views = (fields: Partial<PointRecord>) =>
    (['comm', 'cash'] as const).filter((view) => isInView(record(fields), view))
  expect([views({}), views({ PtId: '1' }), views({ PtId: '1', PointName: '一般點數' })]).toEqual([
    ['comm'],
    ['cash'],
    ['comm', 'cash'],
  ])
})

it.each([
  ['【Menu】湯;飯;', '備註：【商品】湯\n【商品】飯'],
  ['【Menu】', '備註：【Menu】'],
  ['【公告】湯;飯', '備註：【公告】湯;飯'],
  ['請準時', '備註：請準時'],
])('formats the note %s', (note, text) => expect(formatNote(note)).toBe(text))

it('formats receipts and the type line', () => {
  expect(formatReceiptRecord('【】 雞腿飯  x1\r\n合計 90')).toBe('【商品】雞腿飯x1\n合計90')
  expect(formatType(record({ CarrierId: 'c', UserId: 'u' }))).toBe('一般點數 / 載具')
  expect(formatType(record({ PtId: '1', UserId: 'u' }))).toBe('現金點數 / 手機條碼')
})

// Matching uses the Chinese words in any language; only the labels are translated.
it("recognises the server's Chinese words in English too", async () => {
  await switchLanguage('en')
  expect(formatFacility(record({ TransferName: '現金點數', PfName: 'KTV' }))).toBe('Facility booked: KTV')
  expect(formatNote('【商品】湯')).toBe('Note: [Item] 湯')
  expect(isInView(record({ PtId: '1', PointName: '一般點數' }), 'comm')).toBe(true)
})

it('names phone models', () => {
  expect(['iPhone12,8', 'Pixel 9', 'constructor', ''].map(convertRealDevice)).toEqual([
    'iPhone SE 2nd Gen',
    'Pixel 9',
    'constructor',
    '-',
  ])
})
