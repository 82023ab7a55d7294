/*
 * Holds the charging history that the sandbox begins with, along with the shapes and status
 * numbers of orders and schedules. Compact rows give days ago, a clock time and lengths in
 * minutes, and the two builders turn them into timestamps, so the history stays equally old
 * whenever it is built. Ids come from a row's position, and order rows point to schedules by such
 * ids. Adding, removing or moving a row therefore shifts later ids, which the rows and the sample
 * addresses in payments.area.ts rely on.
 */
import { defineData } from '../../area.ts'
import { paidOnline, paidWithManagementFee } from './chargers.ts'
import { onDay } from '../../world/time.ts'

/**
 * An order begins as beingWritten or later as one of the others; only unpaid can be paid online.
 */
export const billStatuses = { beingWritten: 0, unpaid: 1, paid: 10, waived: 11, withManagementFee: 12 }

/**
 * Times are in milliseconds. Without stoppedAt the charge is still running. The field charger
 * holds a serial number, and schedule the id of the schedule that started the charge, if there was
 * one.
 */
export interface Order {
  id: number
  charger: string
  member: string
  household: number
  contractMode: number
  startedAt: number
  /** In the future while the charger is still stopping. */
  stoppedAt?: number
  /** When the cable was pulled out. */
  finishedAt?: number
  schedule?: number
  billStatus: number
  paid?: { at: number; method: number }
}

export const scheduleStatuses = { success: 1, failed: 2, exception: 3, cancelled: 4 }

/**
 * Steps in a schedule's history, numbered apart from scheduleStatuses: cancelled is 6 here and 4
 * there.
 */
export const phases = {
  set: 1,
  started: 2,
  stoppedOnTime: 3,
  stopped: 4,
  unplugged: 5,
  cancelled: 6,
  startFailed: 7,
  notStoppedOnTime: 8,
  emergencyStop: 9,
  turnedOff: 10,
}

/**
 * status tells how the schedule turned out as a whole, while history lists its steps with their
 * times, oldest first.
 */
export interface Schedule {
  id: number
  charger: string
  member: string
  household: number
  contractMode: number
  createdAt: number
  start: number
  stop?: number
  status: number
  history: { phase: number; at: number }[]
}

/**
 * In milliseconds.
 */
const minute = 60_000

const { beingWritten, unpaid, paid, waived, withManagementFee } = billStatuses

/** Minutes of charging, then minutes until the car left. */
type OrderRow = [
  daysAgo: number,
  clock: string,
  charged: number,
  idle: number,
  charger: string,
  household: number,
  member: string,
  billStatus: number,
  schedule?: number,
]

/**
 * Keep the rows from oldest to newest, since the list is built in this order. The last number of a
 * row is a schedule id: 508 is the eighth schedule row, set at 21:30 and started 90 minutes later,
 * which matches the 23:00 here, as do the 360 and 430 minutes.
 */
const orderRows: OrderRow[] = [
  [171, '19:20', 212, 8, 'QC1002', 1203, 'zhihao', paid],
  [152, '08:05', 95, 55, 'QC1001', 801, 'yijun', paid],
  [124, '21:40', 1630, 0, 'QC8012', 1203, 'zhihao', paid],
  [103, '18:12', 48, 3, 'QC1008', 801, 'meiling', waived],
  [88, '13:30', 140, 95, 'QC1002', 1203, 'yijun', paid],
  [61, '23:00', 360, 430, 'QC8012', 1203, 'zhihao', paid, 508],
  [57, '10:15', 75, 12, 'QH2001', 307, 'yijun', withManagementFee],
  [45, '20:02', 185, 5, 'QC1001', 801, 'yijun', paid],
  [41, '09:00', 240, 20, 'QH2002', 901, 'yating', unpaid],
  [33, '07:48', 66, 42, 'QC1003', 1203, 'zhihao', paid],
  [26, '11:20', 110, 34, 'QH2001', 307, 'yijun', unpaid],
  [19, '23:30', 330, 460, 'QC8012', 1203, 'yijun', paid, 511],
  [9, '17:55', 128, 0, 'QC1008', 1203, 'zhihao', paid],
  [3, '18:40', 154, 75, 'QC1002', 801, 'meiling', unpaid],
  [2, '07:30', 45, 4, 'QC1001', 1204, 'jiahao', unpaid],
  [1, '20:10', 92, 6, 'QC1001', 1203, 'yijun', beingWritten],
]

/** Oldest first. */
export const ordersIn = defineData((): Order[] => [
  ...orderRows.map(([daysAgo, clock, charged, idle, charger, household, member, billStatus, schedule], index) => {
    // The times build on one another. The first row starts at 19:20, stops 212 minutes later at
    // 22:52 and is unplugged at 23:00; its payment follows at 23:20. Lengths may pass midnight:
    // 1630 minutes from 21:40 end at 00:50 two days later.
    const startedAt = onDay(-daysAgo, clock)
    const stoppedAt = startedAt + charged * minute
    const finishedAt = stoppedAt + idle * minute
    // Chargers whose serial number begins with QH are settled with the management fee. Only paid
    // rows get a payment, and each third one, beginning with the first, has method 2 instead of 1.
    return {
      id: 7101 + index,
      charger,
      member,
      household,
      contractMode: charger.startsWith('QH') ? paidWithManagementFee : paidOnline,
      startedAt,
      stoppedAt,
      finishedAt,
      schedule,
      billStatus,
      paid: billStatus === paid ? { at: finishedAt + 20 * minute, method: index % 3 ? 1 : 2 } : undefined,
    }
  }),
  // A charge that is going on.
  {
    id: 7190,
    charger: 'QC1002',
    member: 'zhihao',
    household: 1203,
    contractMode: paidOnline,
    startedAt: Date.now() - 47 * minute,
    billStatus: beingWritten,
  },
])

const { set, started, stoppedOnTime, stopped, unplugged, cancelled } = phases
const { startFailed, notStoppedOnTime, emergencyStop, turnedOff } = phases
/**
 * The name cancelled already stands for the phase, so the rows below write
 * scheduleStatuses.cancelled in full.
 */
const { success, failed, exception } = scheduleStatuses

/** Each phase with the minutes since the one before it. */
type ScheduleRow = [daysAgo: number, clock: string, charger: string, member: string, status: number, [number, number][]]

/**
 * The minutes add up along a row: the first is set at 21:10, starts at 23:00, stops at 03:00 and
 * is unplugged at 03:35. Rows 508 and 511 have to agree with the orders that name them.
 */
const scheduleRows: ScheduleRow[] = [
  [
    140,
    '21:10',
    'QC8035',
    'yijun',
    success,
    [
      [started, 110],
      [stoppedOnTime, 240],
      [unplugged, 35],
    ],
  ],
  [131, '22:05', 'QC8012', 'zhihao', scheduleStatuses.cancelled, [[cancelled, 14]]],
  [
    118,
    '20:30',
    'QC8012',
    'zhihao',
    success,
    [
      [started, 150],
      [stopped, 95],
      [unplugged, 2],
    ],
  ],
  [109, '19:45', 'QC8035', 'meiling', failed, [[startFailed, 135]]],
  [
    96,
    '22:20',
    'QC8012',
    'yijun',
    exception,
    [
      [started, 40],
      [notStoppedOnTime, 300],
      [stopped, 26],
      [unplugged, 9],
    ],
  ],
  [
    83,
    '21:00',
    'QC8012',
    'zhihao',
    exception,
    [
      [started, 120],
      [emergencyStop, 18],
      [unplugged, 44],
    ],
  ],
  [
    72,
    '23:10',
    'QC8035',
    'yijun',
    exception,
    [
      [started, 50],
      [turnedOff, 7],
    ],
  ],
  [
    61,
    '21:30',
    'QC8012',
    'zhihao',
    success,
    [
      [started, 90],
      [stoppedOnTime, 360],
      [unplugged, 430],
    ],
  ],
  [48, '18:25', 'QC8035', 'meiling', scheduleStatuses.cancelled, [[cancelled, 3]]],
  [30, '22:40', 'QC8012', 'zhihao', failed, [[startFailed, 80]]],
  [
    19,
    '22:00',
    'QC8012',
    'yijun',
    success,
    [
      [started, 90],
      [stoppedOnTime, 330],
      [unplugged, 460],
    ],
  ],
  [6, '20:15', 'QC8035', 'yijun', scheduleStatuses.cancelled, [[cancelled, 31]]],
]

export const schedulesIn = defineData((): Schedule[] => [
  ...scheduleRows.map(([daysAgo, clock, charger, member, status, steps], index) => {
    const createdAt = onDay(-daysAgo, clock)
    // Beginning with the set phase gives the first step a time to count from.
    const history = [{ phase: set, at: createdAt }]
    // Each step reads the entry pushed just before it, so the steps must stay in order. The 0 is
    // only there for the type, as history is never empty here.
    for (const [phase, minutes] of steps) history.push({ phase, at: (history.at(-1)?.at ?? 0) + minutes * minute })
    // start is the time of the first step after set, whichever phase that is. No planned stop is
    // filled in for these rows.
    return {
      id: 501 + index,
      charger,
      member,
      household: charger === 'QC8035' ? 801 : 1203,
      contractMode: paidOnline,
      createdAt,
      start: history[1]?.at ?? createdAt,
      status,
      history,
    }
  }),
  // A charge that starts tonight.
  {
    id: 590,
    charger: 'QC8150',
    member: 'boyan',
    household: 1501,
    contractMode: paidOnline,
    createdAt: Date.now() - 25 * minute,
    start: Date.now() + 185 * minute,
    stop: Date.now() + 425 * minute,
    status: success,
    history: [{ phase: set, at: Date.now() - 25 * minute }],
  },
])
