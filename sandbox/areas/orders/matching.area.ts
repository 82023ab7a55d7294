/*
 * Plays the matching of an order with vendors, using fixed batches of results. Reading the result
 * starts a search for the order if none is stored, and nextBatch moves it on to the next batch
 * with a new deadline. Accepting a result writes its vendors and times into the order and moves it
 * to stage 10, while rejecting just changes the match status. Searches are kept per world by order
 * id.
 */
import type { Evaluation, MatchResults, Vendor } from '../../../src/backend/endpoints/vendors.ts'
import { defineData, type Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { findOwnOrder, moveOrder, type Order } from '../../world/orders.ts'
import { inDays } from '../../world/time.ts'
import { dateText } from '../../world/world.ts'
import { reviewsOf } from '../homeservice/serviceRatings.ts'
import { findService } from '../../world/services.ts'
import { addSampleOrder, samplePages, type OrderSample } from './sampleOrder.ts'

/**
 * AverageScore may be text for a vendor without a number yet, and figures are text, so 1,204 keeps
 * its comma. They go by position: orders, punctuality, good ratings; a missing one becomes empty.
 */
const vendor = (Id: number, Name: string, Badge: string, AverageScore: number | string, figures: string[]): Vendor => ({
  Id,
  Name,
  PictureUri: '',
  Badge,
  AverageScore,
  PerformanceMetrics: [
    ['Orders', '服務次數', figures[0] ?? '', '次'],
    ['Punctual', '準時率', figures[1] ?? '', '%'],
    ['Good', '好評率', figures[2] ?? '', '%'],
  ],
})

const vendors = [
  vendor(7101, '黃國彬', '冷氣清洗達人', 4.8, ['862', '99', '98']),
  vendor(7102, '蘇柏翰', '細心好評', 4.5, ['415', '97', '96']),
  vendor(7103, '方雅琪', '準時到府', 4.9, ['633', '100', '99']),
  vendor(7104, '曾子維', '新進技師', '統計中', ['12', '100', '100']),
  vendor(7105, '游振宇', '資深技師', 4.3, ['1,204', '95', '94']),
]

/** The batches that a member can leaf through. Each result is a day from now and the vendors who come. */
const batches = [
  [
    { id: 1, day: 3, Venders: [7101, 7102] },
    { id: 2, day: 4, Venders: [7103] },
  ],
  [
    { id: 3, day: 5, Venders: [7105] },
    { id: 4, day: 6, Venders: [7104] },
    { id: 5, day: 7, Venders: [7102] },
  ],
  [{ id: 6, day: 8, Venders: [7103] }],
]

/**
 * Thirty minutes in milliseconds, to be added to Date.now().
 */
const timeToChoose = 30 * 60_000

interface Search {
  batch: number
  expiresAt: number
}
const searchesIn = defineData(() => new Map<number, Search>())

const matched = (Id: number) => ({ customerOrder: { MatchStatus: { Id } } })
/**
 * Spread before the fields that differ, so that an entry such as 45_208 can replace stages.
 */
const aircon = { service: 201, items: { 分離式室內機: 2 }, payment: 2, stages: [1] }

const samples: (OrderSample & { title: string; isAtOtherTimes?: boolean })[] = [
  { id: 45_201, title: '媒合：請選擇服務人員', ...aircon, ...matched(2) },
  { id: 45_202, title: '媒合：其他時段', ...aircon, ...matched(2), isAtOtherTimes: true },
  { id: 45_203, title: '媒合：尋找中', ...aircon, ...matched(1) },
  { id: 45_204, title: '媒合：超過時限', ...aircon, ...matched(3) },
  { id: 45_205, title: '媒合：專員協調中', ...aircon, ...matched(5) },
  { id: 45_206, title: '媒合：沒有適合的人員', ...aircon, ...matched(6) },
  { id: 45_207, title: '媒合：系統忙碌', ...aircon, ...matched(2) },
  {
    id: 45_208,
    title: '服務人員已確認',
    ...aircon,
    daysAgo: 4,
    stages: [1, 7, 10],
    customerOrder: arranged([7101, 7102], [2, 9]),
    detail: { ServiceTask: {} },
  },
]

/**
 * Writes the schedule for some vendors on days counted from now. The first day gets every vendor,
 * later days just the first one: [7101, 7102] with days [2, 9] gives 7101 at 09:30 and 7102 at
 * 13:00 on day 2, then 7101 at 09:30 on day 9. It has to stay a hoisted function, because samples
 * calls it further up while the module loads.
 */
function arranged(AuthorizationSupplierIds: number[], days: number[]) {
  const dates = days.map((day) => dateText(inDays(day)).slice(0, 10))
  return {
    AuthorizationSupplierIds,
    ScheduleDateList: dates.map((date) => `${date} 09:30:00`),
    ScheduleServiceTime: dates.flatMap((Date, place) =>
      (place ? AuthorizationSupplierIds.slice(0, 1) : AuthorizationSupplierIds).map(
        (AuthorizationSupplierId, index) => ({
          Date,
          AuthorizationSupplierId,
          ServiceHour: 2,
          StartTime: index ? '13:00:00' : '09:30:00',
          DueTime: index ? '15:00:00' : '11:30:00',
        }),
      ),
    ),
  }
}

/**
 * The result of this order can be read, but searching anew, accepting and rejecting are refused.
 */
const busyOrder = 45_207

function searchFor({ world }: Request, { id }: Order) {
  // The first read fixes the deadline. Later reads return the stored search, so asking again does
  // not extend it.
  const search = searchesIn(world).get(id) ?? { batch: 0, expiresAt: Date.now() + timeToChoose }
  searchesIn(world).set(id, search)
  return search
}

/** Called when the search starts anew. */
export function nextBatch(request: Request, order: Order) {
  if (order.id === busyOrder) throw new Refusal(500000, '媒合系統忙碌中')
  const search = searchesIn(request.world).get(order.id)
  // Without a stored search the first batch comes up; otherwise the index goes 0, 1, 2 and then
  // stays at 2, the last batch.
  searchesIn(request.world).set(order.id, {
    batch: search ? Math.min(search.batch + 1, batches.length - 1) : 0,
    expiresAt: Date.now() + timeToChoose,
  })
  order.customerOrder = { ...order.customerOrder, MatchStatus: { Id: 2 } }
}

/**
 * RemainingTimes counts the batches still to come: 2 at batch 0 and 0 at batch 2. SendJobType is 2
 * for a result with several vendors and 1 for a single one.
 */
function matchResult(request: Request): MatchResults {
  const order = findOwnOrder(request.world, request.device, request.number('OrderId'))
  const { batch, expiresAt } = searchFor(request, order)
  // The flag is on the sample and not on the order, so it is found by id. An order that is not
  // among the samples gets MatchType 1.
  const isAtOtherTimes = samples.find(({ id }) => id === order.id)?.isAtOtherTimes
  return {
    RemainingTimes: batches.length - 1 - batch,
    ExpiredAt: new Date(expiresAt).toISOString(),
    MatchResults: (batches[batch] ?? []).map(({ id, day, Venders }) => ({
      Id: id,
      MatchType: { Id: isAtOtherTimes ? 2 : 1 },
      SendJobType: Venders.length > 1 ? 2 : 1,
      ServiceTime: {
        Date: dateText(inDays(day)).slice(0, 10),
        StartTime: '09:30:00',
        DueTime: '11:30:00',
        ServiceHour: 2,
      },
      Venders: Venders.map((Id) => ({ Id })),
    })),
  }
}

function accept(request: Request) {
  const { world, device, number } = request
  const order = findOwnOrder(world, device, number('OrderId'))
  // Result ids run on through the batches, 1 to 6, so an id is enough to find its result. They
  // must stay unique across batches.
  const result = batches.flat().find(({ id }) => id === number('MatchResultId'))
  if (!result || order.id === busyOrder) throw new Refusal(500000, '媒合系統忙碌中')
  // Result 1 puts 7101 and 7102 on day 3. The new schedule is spread after the old fields so that
  // it replaces an earlier one.
  order.customerOrder = { ...order.customerOrder, MatchStatus: null, ...arranged(result.Venders, [result.day]) }
  order.detail = { ...order.detail, ServiceTask: {} }
  moveOrder(order, 10)
}

function reject({ world, device, number }: Request) {
  const order = findOwnOrder(world, device, number('OrderId'))
  if (order.id === busyOrder) throw new Refusal(500000, '媒合系統忙碌中')
  order.customerOrder = { ...order.customerOrder, MatchStatus: { Id: 5 } }
}

const places = [
  { Community: '晴川苑', City: '新北市', Area: '板橋區' },
  { Community: '', City: '臺北市', Area: '文山區' },
  { Community: '松濤園', City: '新北市', Area: '新莊區' },
]

/** A vendor who is new has none. */
function evaluations({ number }: Request): { CurrentCursor: null; Data: Evaluation[] } {
  const id = number('authorizationSupplierId')
  // Vendors share the reviews of service 101 but start at different places: 7101 skips one, 7103
  // skips three and 7105 none.
  const reviews = id === 7104 ? [] : reviewsOf(findService(101)).slice(id % 5)
  // Vendor 7102 gets up to three reviews whatever Limit says.
  return {
    CurrentCursor: null,
    Data: reviews.slice(0, id === 7102 ? 3 : number('Limit')).map(([Name, Score, Note], index) => ({
      ScoreId: id * 100 + index,
      Name,
      ...(places[index % places.length] ?? { Community: '', City: '', Area: '' }),
      ScoreTime: dateText(inDays(-9 * (index + 1))),
      Score,
      Note,
      Tags: ['準時', '細心', '態度親切'].slice(index % 3).map((TagName, place) => ({ Id: place + 1, TagName })),
    })),
  }
}

const scheme = 'DeviceToken'

export default {
  title: '到府服務：媒合訂單',
  seed: (world) => samples.forEach((sample) => addSampleOrder(world, sample)),
  routes: {
    ecommerce: [
      {
        method: 'GET',
        path: '/v2/OrderSendJob/OrderMatchResult',
        scheme,
        query: { OrderId: 'id' },
        answer: matchResult,
      },
      {
        method: 'POST',
        path: '/v2/OrderSendJob/AcceptOrderMatchResult',
        scheme,
        body: { OrderId: 'number', MatchResultId: 'number' },
        answer: accept,
      },
      {
        method: 'POST',
        path: '/v2/OrderSendJob/RejectOrderMatchResult',
        scheme,
        body: { OrderId: 'number' },
        answer: reject,
      },
      {
        method: 'GET',
        path: '/Vendor/Info',
        scheme,
        query: { AuthorizationSupplierIds: 'list' },
        answer: ({ value }) => {
          // A single id and a list both end up as a flat array of numbers, which includes needs
          // because Id is a number. Unknown ids are left out of the answer.
          const ids = [value('AuthorizationSupplierIds')].flat().map(Number)
          return Object.fromEntries(vendors.filter(({ Id }) => ids.includes(Id)).map((each) => [each.Id, each]))
        },
      },
      {
        method: 'GET',
        path: '/Vendor/{authorizationSupplierId}/Evaluations',
        scheme,
        query: { Cursor: 'number?', Limit: 'number', SourceType: 'number' },
        answer: evaluations,
      },
    ],
  },
  samples: samplePages(samples),
} satisfies Area
