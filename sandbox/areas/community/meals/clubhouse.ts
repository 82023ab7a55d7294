/*
 * Keeps the state behind meal ordering, the kitchen's schedule and the list of orders, and keeps
 * orders in step with the points ledger. `placeOrder` charges an order and lists it, while
 * `moveOrder` changes its state and refunds it where the new state calls for that. Both go through
 * `book`, which splits the amount over the two kinds of points. `seedLedger` writes the entries
 * that match the sample orders, and belongs to seeding only: a second run would book them twice.
 */
import { defineData } from '../../../area.ts'
import { Refusal } from '../../../endpoint.ts'
import { bookHouseholdPoints, type PointKind } from '../../../world/householdPoints.ts'
import { inDays } from '../../../world/time.ts'
import type { World } from '../../../world/world.ts'
import { lineOf, totalOf, type Line } from './menu.ts'

export const qinghe = '21090302'

/**
 * Times are compared as text, so they need the full two-digit form. '24:00:00' sorts after every
 * time of day, which keeps `allDay` open through 23:59:59. An empty list means never open.
 */
export const schedules = {
  allDay: { label: '全天營業', hours: [['00:00:00', '24:00:00']] },
  mealTimes: {
    label: '只在午餐與晚餐時段營業',
    hours: [
      ['11:00:00', '14:00:00'],
      ['17:00:00', '20:00:00'],
    ],
  },
  closed: { label: '休館', hours: [] },
} satisfies Record<string, { label: string; hours: [string, string][] }>

interface Kitchen {
  schedule: keyof typeof schedules
  /** How the next order fails. */
  fault?: string
}

export const kitchenIn = defineData((): Kitchen => ({ schedule: 'allDay' }))

/** Taiwan's date and time, without a zone. */
const localText = (time: number) => new Date(time + 8 * 3_600_000).toISOString().slice(0, 19)

/**
 * `slice(11)` leaves only the time of day. At 05:30 UTC it is '13:30:00', inside the lunch hours.
 * The closing time is exclusive, so '14:00:00' is already closed.
 */
export function isOpenNow(world: World) {
  const time = localText(Date.now()).slice(11)
  return schedules[kitchenIn(world).schedule].hours.some(([open, close]) => open <= time && time < close)
}

/** Only 青禾居 has tables. The day after tomorrow is always a holiday. */
export function clubhouseOf(world: World, community: string) {
  const { hours } = schedules[kitchenIn(world).schedule]
  // The schedule is shared by all communities and repeated for each weekday. Without hours, every
  // day gets `IsOpen` 0 and an empty list.
  return {
    BaseUtcOffset: '08:00:00',
    ClubhouseHolidays: [{ HolidayDate: `${localText(inDays(2)).slice(0, 10)}T00:00:00` }],
    ClubhouseBusinesses: [1, 2, 3, 4, 5, 6, 7].map((Weekday) => ({
      Weekday,
      IsOpen: hours.length ? 1 : 0,
      ClubhouseBusinessHourses: hours.map(([OpenTime, CloseTime]) => ({ OpenTime, CloseTime })),
    })),
    ClubhouseTables: community === qinghe ? ['A1', 'A2', 'A3', 'B1', 'B2', '包廂'].map((TableNo) => ({ TableNo })) : [],
  }
}

export const states = {
  waiting: { State: 4, StateName: '等待接單' },
  accepted: { State: 5, StateName: '接單成功' },
  ready: { State: 11, StateName: '等待取餐' },
  done: { State: 12, StateName: '已完成' },
  rejected: { State: 13, StateName: '接單拒絕' },
  cancelled: { State: 14, StateName: '已取消' },
  voided: { State: 15, StateName: '已作廢' },
}
export type OrderState = keyof typeof states

/**
 * A refund is worked out again from `kind`, `lines` and `topUp`, so these must stay as they were
 * when the order was charged.
 */
export interface Order {
  id: number
  household: number
  time: number
  state: OrderState
  kind: PointKind
  lines: Line[]
  /** The part of the total that was paid with the other kind of points. */
  topUp: number
  dining: object
  note?: string
}

export const otherKind = (kind: PointKind): PointKind => (kind === 'common' ? 'cash' : 'common')
/**
 * `done` belongs neither here nor in `isRefunded`: such an order is final and its points stay
 * spent.
 */
export const isInProgress = ({ state }: Order) => ['waiting', 'accepted', 'ready'].includes(state)
const isRefunded = ({ state }: Order) => ['rejected', 'cancelled', 'voided'].includes(state)

/**
 * The first twelve are in progress and the last twelve are closed. `sampleOrder` depends on that
 * boundary at index 12.
 */
const sampleStates: OrderState[] = [
  ...(['waiting', 'ready', 'accepted', 'waiting'] as const),
  ...Array<OrderState>(8).fill('accepted'),
  ...(['done', 'cancelled', 'voided', 'rejected'] as const),
  ...Array<OrderState>(8).fill('done'),
]
/**
 * These are menu ids, and each dish must be on sale for cash points. `lineOf` gives undefined for
 * others, and `flatMap` then drops the line.
 */
const sampleDishes = [[100, 502], [501], [200, 401], [300, 500], [101], [201, 302]]
const sampleNotes: Partial<Record<OrderState, string>> = { voided: '重複點餐，由櫃台作廢', rejected: '食材已售完' }

function sampleOrder(state: OrderState, index: number): Order {
  // Times fall as the index rises, which keeps the list newest first: index 0 is 0.01 days old,
  // index 11 is 0.23, index 12 is 1.4 and index 23 is 16.8.
  const time = inDays(index < 12 ? -0.01 - index * 0.02 : (11 - index) * 1.4)
  const pickUp = `${localText(index < 12 ? inDays(1) : time).slice(0, 10)}T18:30:00+08:00`
  // Indexes 0 and 1, and again 12 and 13, take these two forms. The others fall through to option
  // 3 with a pick-up time.
  const dinings = [
    { DiningOption: 1, TableNo: 'A2', ReservationAtUtc: null },
    { DiningOption: 2, TableNo: null, ReservationAtUtc: null },
  ]
  return {
    id: 3100 - index,
    household: 307,
    time,
    state,
    kind: 'cash',
    lines: (sampleDishes[index % sampleDishes.length] ?? []).flatMap((dish) => lineOf(dish, 2, 1) ?? []),
    topUp: 0,
    dining: dinings[index % 12] ?? { DiningOption: 3, TableNo: null, ReservationAtUtc: pickUp },
    note: sampleNotes[state],
  }
}

/** Newest first. */
export const ordersIn = defineData(() => sampleStates.map(sampleOrder))

const receiptOf = (lines: Line[]) =>
  [
    ...lines.map((line) => `【】 ${line.ItemName} x${line.Quantity} $${line.UnitPrice * line.Quantity}`),
    `合計 $${totalOf(lines)}`,
  ].join('\n')

/** Books the sample orders, after a deposit that leaves their household 800 cash points. */
export function seedLedger(world: World) {
  // Refunded orders are left out entirely, since a charge and its refund would cancel out anyway.
  // The deposit is dated 30 days back, before the oldest sample order.
  const paid = ordersIn(world).filter((order) => !isRefunded(order))
  const deposit = 800 + totalOf(paid.flatMap(({ lines }) => lines))
  world.householdPoints.push({ household: 307, kind: 'cash', amount: deposit, title: '管理室儲值', time: inDays(-30) })
  for (const { household, kind, lines, time } of paid)
    world.householdPoints.push({
      household,
      kind,
      time,
      amount: -totalOf(lines),
      title: '社區點餐',
      receipt: receiptOf(lines),
    })
}

/** Each kind of points is charged, and refunded, with its own share. */
function book(world: World, { household, kind, lines, topUp }: Order, sign: 1 | -1, title: string) {
  // With a total of 500 and a `topUp` of 120, a charge books -380 and -120, and a refund books 380
  // and 120.
  const shares = [
    { kind, amount: sign * (totalOf(lines) - topUp) },
    { kind: otherKind(kind), amount: sign * topUp },
  ]
  // A zero share is skipped, so an order without a top-up leaves a single entry.
  for (const share of shares)
    if (share.amount) bookHouseholdPoints(world, { household, title, receipt: receiptOf(lines), ...share })
}

export function placeOrder(world: World, order: Order) {
  // Booking comes first, so an error there leaves no unpaid order in the list. Adding at the front
  // keeps the newest-first order that new ids and the kitchen action rely on.
  book(world, order, -1, '社區點餐')
  ordersIn(world).unshift(order)
}

export function moveOrder(world: World, order: Order, state: OrderState) {
  // Also guards against a double refund: a cancelled, rejected or voided order is no longer in
  // progress and can't be moved again.
  if (!isInProgress(order)) throw new Refusal(400000, `訂單狀態為${states[order.state].StateName}`)
  order.state = state
  // Replaces any earlier note, and clears it for states that have no sample note.
  order.note = sampleNotes[state]
  if (isRefunded(order)) book(world, order, 1, '點餐退點')
}
