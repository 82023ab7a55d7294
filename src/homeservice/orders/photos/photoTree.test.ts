/*
 * Builds a small template tree and a handful of photos, then checks how photoTree joins the two:
 * which photos are chosen, on which day's card they land and under which section. The tests share
 * this data and don't change it.
 */
import { expect, it } from 'vitest'
import type { PictureTemplate } from '@/backend/records/orders'
import type { ExecutionPhoto, ServicePhotos } from '../servicePhotos'
import { chosenPhotos, newestDay, photoCards, regionNames } from './photoTree'

const node = (StructureTypeId: number, StructureId: number, StructureName: string, ...Structure: PictureTemplate[]) =>
  ({ StructureTypeId, StructureId, StructureName, Structure }) as PictureTemplate

/**
 * Slot 1 lies a level deeper than slot 2, so its section has to be carried down through the node
 * between them. Slot 3 hangs directly below its region and belongs to no section.
 */
const regions = [
  node(
    3,
    10,
    '廚房',
    node(4, 11, '流理臺', node(1, 12, '', node(5, 1, '水槽'))),
    node(4, 13, '地板', node(5, 2, '全景')),
  ),
  node(3, 20, '客廳', node(5, 3, '沒有分區')),
]
const photo = (Uri: string, StructureId: number, date: string, IsAfter = false) =>
  ({ Uri, StructureId, date, IsAfter }) as ExecutionPhoto

/**
 * The photo without a date is never chosen, and the last one is the only one of the other side.
 */
const data: ServicePhotos = {
  orderTaskImg: [
    photo('sink', 1, '2026/03/05'),
    photo('floor', 2, '2026/03/01'),
    photo('later sink', 1, '2026/03/01'),
    photo('outside', 3, '2026/03/05'),
    photo('undated', 1, ''),
    photo('clean sink', 1, '2026/03/07', true),
  ],
  acceptanceImg: [],
  allDispatchDates: ['2026/03/07', '2026/03/05', '2026/03/01'],
  hasExecutionPictureRegions: [],
  servicePictureTemplate: [node(1, 100, '前', ...regions), node(1, 200, '後', ...regions)],
}
/**
 * Reduces the cards to names and Uris: a day first, then each section with its photos.
 */
const shown = (choice: Parameters<typeof photoCards>[1]) =>
  photoCards(data, choice).map(({ date, sections }) => [
    date,
    ...sections.map(({ name, photos }) => [name, ...photos.map(({ Uri }) => Uri)]),
  ])

it('puts each photo on the card of its day, below the section that holds its slot', () =>
  expect(shown({ isAfter: false, date: '', region: '廚房' })).toEqual([
    ['2026/03/07', ['流理臺'], ['地板']],
    ['2026/03/05', ['流理臺', 'sink'], ['地板']],
    ['2026/03/01', ['流理臺', 'later sink'], ['地板', 'floor']],
  ]))

// No photo of this side has that day, so chosenPhotos falls back to all of them. The date check in
// photoCards keeps those off the card.
it('shows a day without photos as one card of empty sections', () =>
  expect(shown({ isAfter: false, date: '2026/03/07', region: '廚房' })).toEqual([['2026/03/07', ['流理臺'], ['地板']]]))

// The day keeps its card even when there is nothing to put on it.
it('has no sections without a template for the side or a known region', () => {
  expect(shown({ isAfter: false, date: '2026/03/05', region: '浴室' })).toEqual([['2026/03/05']])
  const cards = photoCards({ ...data, servicePictureTemplate: [] }, { isAfter: true, date: '2026/03/07', region: '' })
  expect(cards).toEqual([{ date: '2026/03/07', sections: [] }])
})

// Without a date, the days follow their first appearance in the list, here 03/05 before 03/01, and
// photos of one day keep their order.
it('browses the photos of the chosen day, or all dated ones day by day', () => {
  const uris = (date: string) => chosenPhotos(data, { isAfter: false, date, region: '' }).map(({ Uri }) => Uri)
  expect(uris('2026/03/01')).toEqual(['floor', 'later sink'])
  expect(uris('')).toEqual(['sink', 'outside', 'floor', 'later sink'])
})

// 03/07 has a photo of the after side only, so the before side goes on to 03/05. Both sides repeat
// the same regions, which are named once.
it('finds the newest day of each side, and each region once', () => {
  expect([newestDay(data, false), newestDay(data, true)]).toEqual(['2026/03/05', '2026/03/07'])
  expect(regionNames(data.servicePictureTemplate)).toEqual(['廚房', '客廳'])
})
