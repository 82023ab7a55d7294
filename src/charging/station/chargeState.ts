import type { ChargingActiveObjects } from '@/backend/endpoints/charging'
import { finishedOrder } from '@/backend/cache/runningCharge'
import { chargingTime } from '../amounts'

/**
 * Where a member's charge stands. The server knows about orders and schedules; `connected`, `plugged` and `expired`
 * come from the connector that the app is preparing.
 */
export type ChargeState =
  | 'idle'
  /** The connector waits for the cable. */
  | 'connected'
  /** The cable is plugged in, and the charge can start. */
  | 'plugged'
  | 'charging'
  /** The preparation has run out. */
  | 'expired'
  /** Stopped, but still plugged in: the idle fee grows. */
  | 'stopped'
  | 'finished'
  | 'stopping'
  | 'scheduled'
  /** The time of the schedule has come, and the charger is about to start. */
  | 'starting'
  /** A start was sent, and neither its answer nor a charge has come yet. */
  | 'unconfirmed'

interface Rule {
  /** Milliseconds between two reads of the charge. */
  readEvery?: number
  /** Keeps asking the connector whether the cable is plugged in. */
  asksConnector?: boolean
  /** Waits for the schedule's start. */
  watchesClock?: boolean
  /** The position that the bottom sheet takes when the state begins. */
  sheetStep?: 1 | 2
  /** Whether the home page has a charging card. Otherwise only while a start is open. */
  homeCard?: boolean
}

export const chargeStates: Record<ChargeState, Rule> = {
  idle: { sheetStep: 2, homeCard: false },
  connected: { asksConnector: true, sheetStep: 1 },
  plugged: { asksConnector: true, sheetStep: 1 },
  charging: { readEvery: 60_000, homeCard: true },
  expired: {},
  stopped: { readEvery: 3000, homeCard: true },
  finished: { homeCard: false },
  stopping: { readEvery: 2000, homeCard: true },
  scheduled: { watchesClock: true },
  starting: { readEvery: 15_000 },
  unconfirmed: { homeCard: true },
}

const orderStates: Partial<Record<number, ChargeState>> = { 3: 'charging', 4: 'stopping', 5: 'stopped' }

type ChargeEvent =
  /**
   * The member's charge was read. `lastOrder` is the order that is known, but isn't among the active ones. With
   * `keepsConnection`, a connector stays connected although the server knows of no charge. With `isStartOpen`, there may
   * be one all the same.
   */
  | {
      type: 'read'
      active: ChargingActiveObjects
      lastOrder?: { Status: number }
      keepsConnection?: boolean
      isStartOpen?: boolean
      now: number
    }
  | { type: 'connectorAnswered'; isPreparing: boolean }
  | { type: 'preparationExpired' }
  | { type: 'connectionCancelled' }
  | { type: 'scheduleCancelled' }
  | { type: 'clockTicked'; start: string; now: number }
  | { type: 'signedOut' }
  | { type: 'startSent' }
  /** The server has accepted the start or the stop; the next read tells more. */
  | { type: 'startAccepted' }
  | { type: 'stopAccepted' }

const hasOrder: ChargeState[] = ['charging', 'stopping', 'stopped']
/** States that the server doesn't know. */
const ofConnector: ChargeState[] = ['connected', 'plugged', 'expired']

const scheduleState = (start: string, now: number) => (chargingTime(start) <= now ? 'starting' : 'scheduled')

function stateAfterRead(state: ChargeState, event: Extract<ChargeEvent, { type: 'read' }>): ChargeState {
  const { Order, Schedule } = event.active
  if (Order) return orderStates[Order.OrderStatus] ?? state
  if (event.lastOrder?.Status === finishedOrder) return 'finished'
  if (event.lastOrder) return hasOrder.includes(state) ? state : 'charging'
  if (Schedule) return scheduleState(Schedule.StartTime, event.now)
  if (event.keepsConnection && ofConnector.includes(state)) return state
  return event.isStartOpen ? 'unconfirmed' : 'idle'
}

export function nextState(state: ChargeState, event: ChargeEvent): ChargeState {
  switch (event.type) {
    case 'read':
      return stateAfterRead(state, event)
    case 'connectorAnswered':
      if (hasOrder.includes(state)) return state
      return event.isPreparing ? 'plugged' : 'connected'
    case 'preparationExpired':
      return hasOrder.includes(state) ? state : 'expired'
    case 'connectionCancelled':
      return state === 'connected' || state === 'plugged' ? 'idle' : state
    case 'scheduleCancelled':
      return state === 'scheduled' || state === 'starting' ? 'plugged' : state
    case 'clockTicked':
      return state === 'scheduled' ? scheduleState(event.start, event.now) : state
    case 'signedOut':
      return 'idle'
    case 'startSent':
      return state
    case 'startAccepted':
      return 'charging'
    case 'stopAccepted':
      return state === 'charging' ? 'stopping' : state
  }
}
