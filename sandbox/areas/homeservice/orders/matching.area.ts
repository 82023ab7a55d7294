/*
 * Plays the matching of an order with service staff, from the proposed results to the member's
 * answer, and serves the vendors' details and reviews. A result is looked up through `searchFor`
 * and `resultsOf` both when it is shown and when it is accepted. Accepting stores the vendors and
 * date and moves the order on, while rejecting changes only the match status. The sample orders
 * start in different match statuses, and one is already arranged.
 */
import type { Evaluation, MatchResults } from '../../../../src/backend/endpoints/vendors.ts'
import type { Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { findOwnOrder, moveOrder } from '../../../world/orders.ts'
import { inDays } from '../../../world/time.ts'
import { dateText } from '../../../world/world.ts'
import { reviewsOf } from '../serviceRatings.ts'
import { findService } from '../../../world/services.ts'
import { addSampleOrder, samplePages, type OrderSample } from './sampleOrder.ts'
import { arranged, batchesLeft, dayText, requireIdle, resultsOf, searchFor, vendors, visit } from './vendorMatches.ts'

const matched = (Id: number) => ({ customerOrder: { MatchStatus: { Id } } })
/**
 * Shared by all the samples here. It is spread before a sample's own fields, so 45_208 can replace
 * `stages`.
 */
const aircon = { service: 201, items: { 分離式室內機: 2 }, payment: 2, stages: [1] }

const samples: (OrderSample & { title: string })[] = [
  { id: 45_201, title: '媒合：請選擇服務人員', ...aircon, ...matched(2) },
  { id: 45_202, title: '媒合：其他時段', ...aircon, ...matched(2) },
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
    customerOrder: arranged([7101, 7102], [dayText(inDays(2)), dayText(inDays(9))]),
    detail: { ServiceTask: {} },
  },
]

/**
 * One search supplies both the remaining batches and the results. `MatchType` is 2 when the search
 * covers other times, and `SendJobType` is 2 when a result has more than one vendor.
 */
function matchResult(request: Request): MatchResults {
  const order = findOwnOrder(request.world, request.device, request.number('OrderId'))
  const search = searchFor(request.world, order)
  return {
    RemainingTimes: batchesLeft(search),
    ExpiredAt: new Date(search.expiresAt).toISOString(),
    MatchResults: resultsOf(search, order).map(({ id, date, vendorIds }) => ({
      Id: id,
      MatchType: { Id: search.isAtOtherTimes ? 2 : 1 },
      SendJobType: vendorIds.length > 1 ? 2 : 1,
      ServiceTime: { Date: date, ...visit },
      Venders: vendorIds.map((Id) => ({ Id })),
    })),
  }
}

function accept(request: Request) {
  const { world, device, number } = request
  const order = findOwnOrder(world, device, number('OrderId'))
  requireIdle(order)
  // The results are worked out again instead of relying on what the app last showed, so an id that
  // is no longer among them is refused with 404000.
  const result = resultsOf(searchFor(world, order), order).find(({ id }) => id === number('MatchResultId'))
  if (!result) throw new Refusal(404000, '找不到這個媒合結果')
  // `MatchStatus` is cleared, and `arranged` comes last so that its fields win over older ones of
  // the same name.
  order.customerOrder = { ...order.customerOrder, MatchStatus: null, ...arranged(result.vendorIds, [result.date]) }
  order.detail = { ...order.detail, ServiceTask: {} }
  moveOrder(order, 10)
}

/**
 * The order keeps its stage and takes match status 5, the one that sample 45_205 starts with.
 */
function reject({ world, device, number }: Request) {
  const order = findOwnOrder(world, device, number('OrderId'))
  requireIdle(order)
  order.customerOrder = { ...order.customerOrder, MatchStatus: { Id: 5 } }
}

const places = [
  { Community: '晴川苑', City: '新北市', Area: '板橋區' },
  { Community: '', City: '臺北市', Area: '文山區' },
  { Community: '松濤園', City: '新北市', Area: '新莊區' },
]

/** A vendor who is new has none. */
function evaluations({ number }: Request): { CurrentCursor: null; Data: Evaluation[] } {
  // Vendors share the reviews of service 101, and the id shifts the start so that their lists
  // differ: 7101 skips one review, 7102 skips two.
  const id = number('authorizationSupplierId')
  const reviews = id === 7104 ? [] : reviewsOf(findService(101)).slice(id % 5)
  // Everything comes in a single page, hence the null cursor. Vendor 7102 gets at most three
  // reviews whatever the `Limit`. The index also spaces the reviews nine days apart, newest first,
  // and cycles through `places`.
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
          // Wrapping and flattening accepts a single id as well as a list of them.
          const ids = [value('AuthorizationSupplierIds')].flat().map(Number)
          // The answer is an object keyed by vendor id; unknown ids are simply absent.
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
