/*
 * Tests the train search from its parts up to the whole. Stations, selection checks, train
 * filtering, running times and line notes are called directly with small samples; the last group
 * runs searchTrains against a fake back end. A fixed current time and one base selection are
 * shared, and each case changes only what it is about.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import type { RailStation, RailTrain } from '@/backend/endpoints/railway'
import { fakeBackEnd } from '@/backend/fakeBackEnd'
import { addRecord, readRecords } from './searchRecords'
import { searchTrains } from './searchTrains'
import { getStationName, groupByCounty } from './stations'
import { calcRuntime, matchingTrains, selectionError, tripLineNote, type Selection } from './timetable'

/**
 * 10 March 2026, as months count from 0. The 30 seconds matter: a train at 08:00 has already left.
 */
const now = new Date(2026, 2, 10, 8, 0, 30)
const selection: Selection = { departure: '1020', arrival: '3300', time: now, type: 'all' }

const train = (TrainNo: string, TrainTypeCode: string, DepartureTime = '09:00', TripLine = 0): RailTrain => ({
  TrainDate: '2026-03-10',
  DailyTrainInfo: { TrainNo, TrainTypeCode, TripLine },
  OriginStopTime: { DepartureTime },
  DestinationStopTime: { ArrivalTime: '11:00' },
})

// Searches are recorded in local storage, and the tests count these records.
beforeEach(() => localStorage.clear())

it('groups stations by the county of their postal code, main stations first', () => {
  const station = (StationID: string, StationAddress?: string, StationClass = '3'): RailStation => ({
    StationID,
    StationName: { Zh_tw: `站${StationID}` },
    StationAddress,
    StationClass,
  })
  // 7362 is moved from 202 to 207 by its corrected code, and 0900 and 1001 get a code they lack.
  // 5999 is excluded, 225 lies in no range, and the last two have no address or no name.
  const counties = groupByCounty([
    station('1030', '220新北市'),
    station('1020', '220新北市', '1'),
    station('7362', '202基隆市'),
    station('0900', '基隆市'),
    station('1001', '臺北市'),
    station('5999', '920屏東縣'),
    station('8000', '817高雄市'),
    station('8001', '225不存在'),
    station('8002'),
    { ...station('1040', '220新北市'), StationName: null },
  ])
  expect(counties.map(({ name, stations }) => [name, ...stations.map(({ StationID }) => StationID)].join(' '))).toEqual(
    ['基隆市 0900', '新北市 1020 1030 7362', '臺北市 1001', '高雄市 8000', '南海島 8000'],
  )
  expect(['1020', '8002'].map((id) => getStationName(counties, id))).toEqual(['站1020', '8002'])
})

// Days are compared, not times: 23:59 two days ago is refused, while yesterday at 00:00 is still
// allowed.
it.each<[Partial<Selection>, string | undefined]>([
  [{ departure: '', arrival: '' }, '請選擇出發站'],
  [{ arrival: '' }, '請選擇抵達站'],
  [{ arrival: '1020' }, '出發站與抵達站不可相同'],
  [{ time: new Date(2026, 2, 8, 23, 59) }, '查無此區段資料'],
  [{ time: new Date(2026, 2, 9, 0, 0) }, undefined],
])('checks the selection %j', (change, error) => expect(selectionError({ ...selection, ...change }, now)).toBe(error))

// A train must leave strictly later than the chosen time, so 08:00 is gone at 08:00:00 but kept at
// 07:59:59. Type 12 isn't in the type table: it shows up under "all" and in neither category.
it.each<[Partial<Selection>, string]>([
  [{}, 'express local unknown'],
  [{ time: new Date(2026, 2, 10, 8) }, 'express local unknown'],
  [{ time: new Date(2026, 2, 10, 7, 59, 59) }, 'gone express local unknown'],
  [{ type: 'number' }, 'express'],
  [{ type: 'nonumber' }, 'local'],
])('keeps the later trains of the category: %j', (change, kept) => {
  const trains = [
    train('gone', '3', '08:00'),
    train('express', '11', '08:01'),
    train('local', '10'),
    train('unknown', '12'),
    { ...train('nowhere', '12'), DestinationStopTime: null as never },
  ]
  const found = matchingTrains(trains, { ...selection, ...change })
  expect(found.map(({ DailyTrainInfo }) => DailyTrainInfo.TrainNo).join(' ')).toBe(kept)
})

// 23:10 to 01:15 gives -1315 minutes, plus 1440 is 125. Equal times count as a full day.
it.each([
  ['08:00', '08:45', '45分鐘'],
  ['08:00', '09:00', '1小時0分鐘'],
  ['23:10', '01:15', '2小時5分鐘'],
  ['08:00', '08:00', '24小時0分鐘'],
])('%s to %s takes %s', (departure, arrival, text) => expect(calcRuntime(departure, arrival)).toBe(text))

it.each([
  ['3', 2, '(海線)'],
  ['3', 3, ''],
  ['11', 1, '(3000)'],
])('type %s on line %i is noted as "%s"', (type, line, note) =>
  expect(tripLineNote(train('1', type, '09:00', line))).toBe(note),
)

it('keeps the last three different searches', () => {
  // The second b moves to the front, giving b, c, a; then d pushes out a.
  for (const arrival of ['a', 'b', 'c', 'b', 'd']) addRecord({ ...selection, arrival })
  expect(readRecords().map(({ arrival }) => arrival)).toEqual(['d', 'b', 'c'])
})

describe('a search', () => {
  // There is no child fare for 復, so train 103 has to come out without a child price.
  const Fares = [
    { TicketType: '成自', Price: 358 },
    { TicketType: '孩自', Price: 179 },
    { TicketType: '成復', Price: 230 },
  ]
  const failed = { status: 500, body: {} }
  // Answers passed in `more` replace the default ones for the same path.
  const service = (more: Parameters<typeof fakeBackEnd>[0] = {}) =>
    fakeBackEnd({
      '2026-03-10': () => ({ body: [train('101', '3'), train('103', '6'), train('105', '12')] }),
      'ODFare/1020/to/3300': () => ({ body: [{ Fares }] }),
      'Station/1020': () => ({ body: [101, 103].map((number, DelayTime) => ({ TrainNo: `${number}`, DelayTime })) }),
      ...more,
    })
  // Missing values become empty text in the join, which keeps a delay of 0 apart from no delay.
  const figures = (found: Awaited<ReturnType<typeof searchTrains>>) =>
    typeof found === 'string' ? found : found.map((each) => [each.AdultPrice, each.ChildPrice, each.DelayTime].join())

  it("adds each type's fares and today's delays", async () => {
    service()
    expect(figures(await searchTrains(selection, now))).toEqual(['358,179,0', '230,,1', ',,'])
  })

  it('shows no delays for another day, or when the live board fails', async () => {
    const { to } = service({ 'Station/1020': () => failed })
    const withoutDelays = ['358,179,', '230,,', ',,']
    // Seen from 9 March the selected day isn't today, so the live board must not even be asked.
    expect(figures(await searchTrains(selection, new Date(2026, 2, 9)))).toEqual(withoutDelays)
    expect(to('LiveBoard')).toEqual([])
    expect(figures(await searchTrains(selection, now))).toEqual(withoutDelays)
  })

  // The last column counts the saved searches. A search is saved once matching trains are found,
  // before the fares are requested, so a fare failure still leaves one record.
  it.each([
    ['2026-03-10', { body: null }, '取得時刻表失敗，請稍後再試', 0],
    ['2026-03-10', { body: { message: '' } }, '查無此區段資料', 0],
    ['2026-03-10', { body: [train('1', '3', '07:00')] }, '查無此區段資料', 0],
    ['ODFare/1020/to/3300', { body: [] }, '取得票價失敗，請稍後再試', 1],
    ['ODFare/1020/to/3300', failed, '取得票價失敗，請稍後再試', 1],
  ])('ends with a message when %s answers %j', async (path, answer, message, records) => {
    service({ [path]: () => answer })
    expect(await searchTrains(selection, now)).toBe(message)
    expect(readRecords()).toHaveLength(records)
  })
})
