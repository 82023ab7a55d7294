/*
 * Moves charging orders and schedules along by comparing stored times with the clock. Starting,
 * stopping and unplugging write times into the shared records, and status, energy and fees are
 * worked out from them at each read. `goOn` turns due schedules into orders and applies their stop
 * times, so it has to run before the records are read; timers from `wakeFor` call it as well. An
 * order points to its schedule by id, and the schedule's history shows whether it still waits.
 */
import { defineData } from '../../area.ts'
import { Refusal } from '../../endpoint.ts'
import type { State } from '../../state.ts'
import type { World } from '../../world/world.ts'
import {
  chargersIn,
  isPublic,
  paidOnline,
  paidWithManagementFee,
  priceAt,
  pricingOf,
  type Charger,
} from './chargers.ts'
import { billStatuses, ordersIn, phases, schedulesIn, scheduleStatuses, type Order, type Schedule } from './records.ts'

// Charges that go on by the clock. `goOn` does what has become due since the last call.

export const settingsIn = defineData(() => ({ refusal: 0, nextStartFails: false }))

export const minute = 60_000
/** A charger takes this long to stop, and to start a scheduled charge. */
const stopping = 4_000
const starting = 20_000
const kilowatts = 7
/**
 * At 7 kilowatts this cap is reached after about 8 hours 51 minutes. Energy and fee then stay put,
 * though the order still counts as charging.
 */
const battery = 62

export function findCharger(world: World, sn: string) {
  const charger = chargersIn(world).find((charger) => charger.sn === sn)
  if (!charger) throw new Refusal(404009, '找不到這個充電樁')
  return charger
}

/**
 * A stopped order is still running until the cable is out, so it keeps both its charger and its
 * member taken.
 */
const isRunning = ({ finishedAt }: Order) => !finishedAt
export const orderAt = (world: World, { sn }: Charger) =>
  ordersIn(world).find((order) => order.charger === sn && isRunning(order))
export const orderOf = (world: World, member: string) =>
  ordersIn(world).find((order) => order.member === member && isRunning(order))

/** Schedules whose charge hasn't started. */
const isWaiting = ({ history }: Schedule) => history.every(({ phase }) => phase === phases.set)
/**
 * Starting, failing and cancelling each add another phase to the history, which is what takes a
 * schedule out of this search.
 */
export const scheduleAt = (world: World, { sn }: Charger) =>
  schedulesIn(world).find((schedule) => schedule.charger === sn && isWaiting(schedule))
export const scheduleOf = (world: World, member: string) =>
  schedulesIn(world).find((schedule) => schedule.member === member && isWaiting(schedule))

/** 3 charging, 4 stopping, 5 stopped but still plugged in, 6 finished */
export function statusOf({ stoppedAt, finishedAt }: Order) {
  if (finishedAt) return 6
  if (!stoppedAt) return 3
  // `stop` sets a time a few seconds ahead, so 4 turns into 5 by itself without another write.
  return stoppedAt > Date.now() ? 4 : 5
}

function energyOf(charger: Charger, from: number, to: number) {
  let [energy, fee] = [0, 0]
  // Each minute is priced by the rate at its beginning, so a charge may cross from one rate to
  // another. The last step may be shorter: 90 seconds give 0.117 + 0.058 = 0.175 kWh.
  for (let time = from; time < to && energy < battery; time += minute) {
    const part = Math.min((kilowatts * Math.min(minute, to - time)) / 3_600_000, battery - energy)
    energy += part
    fee += part * priceAt(charger, time)
  }
  return { energy, fee }
}

function idleFeeOf(charger: Charger, from: number, to: number) {
  const { Enabled, IdleUnitMinutes, IdlePricePerUnit, IdleBufferMinutes } = pricingOf(charger, from)?.IdlePrice ?? {}
  const minutes = (to - from) / minute
  // The buffer is a threshold, not a deduction. With a buffer of 10, units of 30 and a price of
  // 20, 10 minutes cost nothing, 11 cost 20 and 31 cost 40.
  if (!Enabled || !IdleUnitMinutes || minutes <= (IdleBufferMinutes ?? 0)) return 0
  return Math.ceil(minutes / IdleUnitMinutes) * (IdlePricePerUnit ?? 0)
}

/** What an order costs so far. Fees of a finished order are whole. */
export function amountsOf(world: World, order: Order) {
  const charger = findCharger(world, order.charger)
  const now = Date.now()
  // A stop that was just asked for lies in the future. Without the cap at now, energy would be
  // counted ahead of time.
  const stoppedAt = Math.min(order.stoppedAt ?? order.finishedAt ?? now, now)
  const { energy, fee } = energyOf(charger, order.startedAt, stoppedAt)
  const ElectricityFee = order.finishedAt ? Math.round(fee) : Math.round(fee * 10) / 10
  const IdleFee = idleFeeOf(charger, stoppedAt, order.finishedAt ?? now)
  return {
    KWH: Math.round(energy * 1000) / 1000,
    ElectricityFee,
    IdleFee,
    TotalFee: Math.round(ElectricityFee + IdleFee),
  }
}

/**
 * Needs at least one record in the list, as the maximum of nothing is -Infinity.
 */
const nextId = (records: { id: number }[]) => Math.max(...records.map(({ id }) => id)) + 1

type Start = Pick<Order, 'charger' | 'member' | 'household' | 'contractMode'> & Partial<Order>

export function addOrder(world: World, start: Start) {
  // `start` is spread last so that a scheduled charge can bring its own, earlier start time.
  const order: Order = { id: nextId(ordersIn(world)), startedAt: Date.now(), billStatus: 0, ...start }
  ordersIn(world).push(order)
  findCharger(world, start.charger).preparation = undefined
  return order
}

export function stop(world: World, order: Order) {
  // A second request must not push the stop time back.
  if (order.stoppedAt) return
  order.stoppedAt = Date.now() + stopping
  note(world, order, phases.stopped, order.stoppedAt)
}

/**
 * An order without a schedule matches no id, so nothing is noted.
 */
const note = (world: World, { schedule }: Order, phase: number, at = Date.now()) =>
  schedulesIn(world)
    .find(({ id }) => id === schedule)
    ?.history.push({ phase, at })

export function addSchedule(state: Due, schedule: Omit<Schedule, 'id' | 'status' | 'history' | 'createdAt'>) {
  const at = Date.now()
  const added: Schedule = {
    id: nextId(schedulesIn(state.world)),
    ...schedule,
    createdAt: at,
    status: scheduleStatuses.success,
    history: [{ phase: phases.set, at }],
  }
  schedulesIn(state.world).push(added)
  wakeFor(state, added)
  return added
}

export function cancelSchedule(schedule: Schedule) {
  schedule.status = scheduleStatuses.cancelled
  schedule.history.push({ phase: phases.cancelled, at: Date.now() })
}

type Due = Pick<State, 'world' | 'pushes'>

function pushTo({ world, pushes }: Due, member: string, title: string, message: string, Details: object) {
  for (const device of world.devices)
    if (device.member === member)
      pushes.send({ title, message, additionalData: { FeatureName: 'EVCharging', Details } }, device.pushId)
}

/** The charger takes a while, also for a schedule whose time had come when it was set. */
const startOf = ({ start, createdAt }: Schedule) => Math.max(start, createdAt) + starting

function startScheduled(state: Due, schedule: Schedule) {
  const { world } = state
  const charger = findCharger(world, schedule.charger)
  // The time when the charge was due, not the time of this call, so energy is right even if nobody
  // asked for an hour.
  const at = startOf(schedule)
  if (charger.isPluggedIn && !settingsIn(world).nextStartFails) {
    const { member, household, contractMode, id } = schedule
    addOrder(world, { charger: charger.sn, member, household, contractMode, schedule: id, startedAt: at })
    schedule.history.push({ phase: phases.started, at })
    return
  }
  settingsIn(world).nextStartFails = false
  schedule.status = scheduleStatuses.failed
  schedule.history.push({ phase: phases.startFailed, at })
  pushTo(state, schedule.member, '排程充電失敗', `${charger.name}沒有開始充電，請檢查充電槍。`, {
    Type: 'ScheduleStartFailed',
    ScheduleId: schedule.id,
  })
}

/** Starts and stops the scheduled charges whose time has come. */
export function goOn(state: Due) {
  const now = Date.now()
  for (const schedule of schedulesIn(state.world)) {
    // Starting comes before the search for an order, so a schedule whose start and stop have both
    // passed is started and stopped in one go.
    if (isWaiting(schedule) && startOf(schedule) <= now) startScheduled(state, schedule)
    const order = ordersIn(state.world).find((order) => order.schedule === schedule.id && !order.stoppedAt)
    if (!order || order.finishedAt || !schedule.stop || schedule.stop > now) continue
    // The stop may lie before the real start: set at 08:09 for 08:00 to 08:05, the charge starts
    // at 08:09:20 and stops at that same moment, without energy.
    order.stoppedAt = Math.max(schedule.stop, order.startedAt)
    note(state.world, order, phases.stoppedOnTime, order.stoppedAt)
  }
}

/** Lets the scheduled charge start, and its message go out, though no app asks. */
export function wakeFor(state: Due, schedule: Schedule) {
  const wait = startOf(schedule) - Date.now()
  // Timers can't hold 2 ** 31 milliseconds, about 24.8 days; later starts are left to other calls
  // of `goOn`. The extra 100 make sure the start is due, and `unref` lets the process end
  // meanwhile.
  if (wait < 2 ** 31) setTimeout(() => goOn(state), Math.max(wait, 0) + 100).unref()
}

/** Ends the order, if there is one, and tells the members who have been waiting for the charger. */
export function unplug(state: Due, charger: Charger) {
  const order = orderAt(state.world, charger)
  charger.isPluggedIn = false
  charger.guest = undefined
  charger.preparation = undefined
  if (order) {
    const now = Date.now()
    // Cuts short a stop still under way, but keeps an earlier one, from which the idle fee counts.
    order.stoppedAt = Math.min(order.stoppedAt ?? now, now)
    // Must be set before the amounts are read, since it makes the fees whole. A total of 0, as
    // where no rates are set, is waived.
    order.finishedAt = now
    const ownBill = amountsOf(state.world, order).TotalFee ? billStatuses.unpaid : billStatuses.waived
    order.billStatus = order.contractMode === paidOnline ? ownBill : billStatuses.withManagementFee
    note(state.world, order, phases.unplugged)
  }
  if (!isPublic(charger)) return order
  // `splice(0)` empties the list as it is read, so a subscription brings one message.
  for (const member of charger.subscribers.splice(0))
    pushTo(state, member, '充電樁閒置通知', `${charger.name}現在可以使用了。`, {
      Type: 'AvailableNotification',
      ComId: charger.community,
    })
  return order
}

const day = 86_400_000

/** 1 overdue, 2 due soon, 0 neither. What goes with the management fee is due after 30 days. */
export function paymentStateOf(world: World, household: number, mode: number) {
  const unpaid = ordersIn(world).filter(
    (order) => order.household === household && order.contractMode === mode && order.billStatus === billStatuses.unpaid,
  )
  if (mode !== paidWithManagementFee) return unpaid.length ? 1 : 0
  // The oldest unpaid order decides: finished 25 days ago leaves 5 days and gives 2, 31 days ago
  // gives 1. Without unpaid orders the minimum is Infinity, which gives 0.
  const daysLeft = Math.min(...unpaid.map(({ finishedAt = Infinity }) => 30 - (Date.now() - finishedAt) / day))
  if (daysLeft < 0) return 1
  return daysLeft < 7 ? 2 : 0
}
