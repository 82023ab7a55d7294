import type { Vendor } from '../../../../src/backend/endpoints/vendors.ts'
import { defineData } from '../../../area.ts'
import { Refusal } from '../../../endpoint.ts'
import type { Order } from '../../../world/orders.ts'
import { inDays } from '../../../world/time.ts'
import { dateText, type World } from '../../../world/world.ts'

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

export const vendors = [
  vendor(7101, '黃國彬', '冷氣清洗達人', 4.8, ['862', '99', '98']),
  vendor(7102, '蘇柏翰', '細心好評', 4.5, ['415', '97', '96']),
  vendor(7103, '方雅琪', '準時到府', 4.9, ['633', '100', '99']),
  vendor(7104, '曾子維', '新進技師', '統計中', ['12', '100', '100']),
  vendor(7105, '游振宇', '資深技師', 4.3, ['1,204', '95', '94']),
]

/** The batches that a member can leaf through. Each result names the vendors who come together. */
const batches = [[[7101, 7102], [7103]], [[7105], [7104], [7102]], [[7103]]]

const timeToChoose = 30 * 60_000

interface Search {
  isAtOtherTimes: boolean
  batch: number
  expiresAt: number
}
/** By order. */
const searchesIn = defineData(() => new Map<number, Search>())

/** The hours at which every vendor comes. */
export const visit = { StartTime: '09:30:00', DueTime: '11:30:00', ServiceHour: 2 }

export const dayText = (time: number) => dateText(time).slice(0, 10)

/** The fields of an order for which these vendors come together. Later dates need only the first. */
export function arranged(AuthorizationSupplierIds: number[], dates: string[]) {
  return {
    AuthorizationSupplierIds,
    ScheduleDateList: dates.map((date) => `${date} 09:00:00`), // half an hour before the visit
    ScheduleServiceTime: dates.flatMap((Date, place) =>
      (place ? AuthorizationSupplierIds.slice(0, 1) : AuthorizationSupplierIds).map((AuthorizationSupplierId) => ({
        Date,
        AuthorizationSupplierId,
        ...visit,
      })),
    ),
  }
}

const [orderAtOtherTimes, busyOrder] = [45_202, 45_207]

/** The system that finds vendors is busy for one of the sample orders. */
export function requireIdle({ id }: Order) {
  if (id === busyOrder) throw new Refusal(500000, '媒合系統忙碌中')
}

const firstSearch = ({ id }: Order): Search => ({
  batch: 0,
  expiresAt: Date.now() + timeToChoose,
  isAtOtherTimes: id === orderAtOtherTimes,
})

export function searchFor(world: World, order: Order) {
  const search = searchesIn(world).get(order.id) ?? firstSearch(order)
  searchesIn(world).set(order.id, search)
  return search
}

/** What the search has found: vendors for the day that the buyer wants, or for the days after it. */
export function resultsOf({ batch, isAtOtherTimes }: Search, { request }: Order) {
  const wanted = new Date(request.reservation_datetime).getTime()
  const first = wanted > Date.now() ? wanted : inDays(3) // the buyer may have named only weekdays or weekends
  return (batches[batch] ?? []).map((vendorIds, place) => ({
    id: batch * 10 + place + 1,
    date: dayText(first + (isAtOtherTimes ? place + 1 : 0) * 86_400_000),
    vendorIds,
  }))
}

export const batchesLeft = ({ batch }: Search) => batches.length - 1 - batch

/** A search begins, or begins again. `status` is how it will end. */
export function searchAgain(world: World, order: Order, status: number, isAtOtherTimes: boolean) {
  requireIdle(order)
  const last = searchesIn(world).get(order.id)
  const batch = last ? Math.min(last.batch + 1, batches.length - 1) : 0
  searchesIn(world).set(order.id, { ...firstSearch(order), batch, isAtOtherTimes })
  order.customerOrder = { ...order.customerOrder, MatchStatus: { Id: status } }
}
