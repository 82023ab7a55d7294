/*
 * Tests how the loader merges, filters and orders the photos of a job and its order, with fixed
 * answers from a fake back end.
 */
import { expect, it } from 'vitest'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { loadServicePhotos } from './servicePhotos'

const photo = (Uri: string, StructureId: number, Sort: number, more: object = {}) => ({
  Uri,
  StructureId,
  Sort,
  ...more,
})
const order = { service_id: 7, ScheduleDateList: ['2026-03-02 09:00', '2026-03-09 09:00', '2026-03-09 14:00'] }
const slot = (StructureId: number) => ({ StructureId, StructureTypeId: 5 })
/**
 * Slot 12 is listed before 11, so sorting by slot id would fail the test.
 */
const template = { Structure: [{ StructureId: 1, StructureTypeId: 3, Structure: [slot(12), slot(11)] }] }

it('sorts photos by their slot, then those of visits first, and lists each day once', async () => {
  fakeBackEnd({
    '/Images': () =>
      success({
        OrderJob: {
          ServicePictures: [
            photo('second', 12, 2, { ScheduleStartDate: '2026-03-09 09:00' }),
            photo('first', 12, 1, { ScheduleStartDate: '2026-03-16 09:00' }),
            photo('unknown slot', 99, 1),
            photo('', 12, 0),
          ],
          ServiceDatas: null,
          HasExecutionPictureRegions: [{ Name: '客廳' }, { Name: '臥室' }],
        },
        OrderCase: {
          ServicePictures: [photo('last', 11, 1), photo('with the order', 12, 1)],
          ServiceDatas: [photo('report', 11, 1)],
          HasExecutionPictureRegions: [{ Name: '客廳' }],
        },
      }),
    '/ServicePictureTemplate': () => success(template),
  })
  // The slots become [12, 11]. Slot 99 isn't among them, so its index is −1 and its photo comes
  // first. Within slot 12, the stable sort keeps the visits' photos, already ordered by `Sort`,
  // ahead of the order's own. The photo with an empty `Uri` is dropped.
  const photos = await loadServicePhotos(1, order)
  expect(photos.orderTaskImg.map(({ Uri }) => Uri)).toEqual([
    'unknown slot',
    'first',
    'second',
    'with the order',
    'last',
  ])
  expect(photos.acceptanceImg.map(({ Uri }) => Uri)).toEqual(['report'])
  // 03/16 comes only from a photo, while 03/09 is twice in the schedule and once on a photo.
  expect(photos.allDispatchDates).toEqual(['2026/03/16', '2026/03/09', '2026/03/02'])
  expect(photos.hasExecutionPictureRegions).toEqual(['客廳', '臥室'])
})

it('shows the photos of an order without visits or a template', async () => {
  fakeBackEnd({
    '/Images': () => success({ OrderJob: null, OrderCase: { ServicePictures: [photo('only', 11, 1)] } }),
  })
  const photos = await loadServicePhotos(1, { service_id: 7, ScheduleDateList: null })
  expect([photos.orderTaskImg.length, photos.allDispatchDates]).toEqual([1, []])
})
