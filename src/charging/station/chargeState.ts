import type { ChargingActiveObjects } from '@/backend/endpoints/charging'
import type { Unlisted } from '@/backend/cache/runningCharge'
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
  | 'stopping'
  | 'scheduled'
  /** The time of the schedule has come, and the charger is about to start. */
  | 'starting'
  /** A start was sent, and the server doesn't list the charge, nor its record. */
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
}

export const chargeStates: Record<ChargeState, Rule> = {
  idle: { sheetStep: 2 },
  connected: { asksConnector: true, sheetStep: 1 },
  plugged: { asksConnector: true, sheetStep: 1 },
  charging: { readEvery: 60_000 },
  expired: {},
  stopped: { readEvery: 3000 },
  stopping: { readEvery: 2000 },
  scheduled: { watchesClock: true },
  starting: { readEvery: 15_000 },
  unconfirmed: { readEvery: 3000 },
}

const orderStates: Partial<Record<number, ChargeState>> = { 3: 'charging', 4: 'stopping', 5: 'stopped' }

type ChargeEvent =
  /**
   * The member's charge was read. With `keepsConnection`, a connector stays connected although the server knows of no
   * charge.
   */
  | {
      type: 'read'
      active: ChargingActiveObjects
      unlisted?: Unlisted
      keepsConnection?: boolean
      now: number
    }
  | { type: 'connectorAnswered'; isPreparing: boolean }
  | { type: 'preparationExpired' }
  | { type: 'connectionCancelled' }
  | { type: 'scheduleCancelled' }
  | { type: 'clockTicked'; start: string; now: number }
  | { type: 'signedOut' }
  /** The server has accepted the start or the stop; the next read tells more. */
  | { type: 'startAccepted' }
  | { type: 'stopAccepted' }

const hasOrder: ChargeState[] = ['charging', 'stopping', 'stopped']
/** States that the server doesn't know. */
const ofConnector: ChargeState[] = ['connected', 'plugged', 'expired']

const scheduleState = (start: string, now: number) => (chargingTime(start) <= now ? 'starting' : 'scheduled')

function stateAfterRead(state: ChargeState, event: Extract<ChargeEvent, { type: 'read' }>): ChargeState {
  const { unlisted, active } = event
  if (active.Order) return orderStates[active.Order.OrderStatus] ?? state
  if (unlisted === 'running') return hasOrder.includes(state) ? state : 'charging'
  if (unlisted === 'unconfirmed' && state === unlisted) return state
  if (active.Schedule) return scheduleState(active.Schedule.StartTime, event.now)
  if (event.keepsConnection && ofConnector.includes(state)) return state
  return unlisted === 'unconfirmed' ? unlisted : 'idle'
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
    case 'startAccepted':
      return 'unconfirmed'
    case 'stopAccepted':
      return state === 'charging' ? 'stopping' : state
  }
}
