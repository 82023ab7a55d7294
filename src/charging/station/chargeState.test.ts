/*
 * Checks `nextState` on its own, without a server or a running clock: a state and an event go in,
 * and the resulting state is compared. One table covers reads of the charge, where order, schedule
 * and unlisted start compete; the other covers further events, and a loop those that arrive too
 * late to matter.
 */
import { describe, expect, it } from 'vitest'
import { nextState, type ChargeState } from './chargeState'

/**
 * Taken from the function, as `chargeState` doesn't export its event type.
 */
type Event = Parameters<typeof nextState>[1]

/**
 * Has no offset, so JavaScript takes it as local time.
 */
const now = new Date('2024-05-01T10:00:00').getTime()
/**
 * The cast lets a row give only the fields that `nextState` reads; `more` adds `unlisted` and
 * `keepsConnection`.
 */
const read = (active: object, more = {}) => ({ type: 'read', active, now, ...more }) as Event
const order = (OrderStatus: number) => ({ Order: { OrderStatus } })
const schedule = (StartTime: string) => ({ Schedule: { StartTime } })

// An order decides before a schedule does. Status 9 has no entry in `orderStates`, so the state
// stays. A schedule at 10:00:01 is one second ahead and gives "scheduled"; one at 10:00:00 equals
// `now` and gives "starting". `keepsConnection` preserves "plugged" but not "starting", which
// isn't a state of the connector.
describe('a read of the charge', () => {
  it.each<[ChargeState, string, Event, ChargeState]>([
    ['idle', 'a charge that was started on another phone', read(order(3)), 'charging'],
    ['charging', 'an order that is stopping', read(order(4)), 'stopping'],
    ['stopping', 'an order that has stopped', read(order(5)), 'stopped'],
    ['charging', 'an order with an unknown status', read(order(9)), 'charging'],
    ['charging', 'an order beside its schedule', read({ ...order(3), ...schedule('2024-05-02 08:00:00') }), 'charging'],
    ['idle', 'a schedule for later', read(schedule('2024-05-01 10:00:01')), 'scheduled'],
    ['idle', 'a schedule whose time has come', read(schedule('2024-05-01 10:00:00')), 'starting'],
    ['stopped', 'the end of the known order', read({}), 'idle'],
    [
      'unconfirmed',
      'a start that is not listed yet, beside its schedule',
      read(schedule('2024-05-02 08:00:00'), { unlisted: 'unconfirmed' }),
      'unconfirmed',
    ],
    ['stopped', 'no end yet of the known order', read({}, { unlisted: 'running' }), 'stopped'],
    ['idle', 'a start that is not listed yet', read({}, { unlisted: 'unconfirmed' }), 'unconfirmed'],
    ['unconfirmed', 'the record of the charge', read({}, { unlisted: 'finished' }), 'idle'],
    ['plugged', 'a start without an answer', read({}, { unlisted: 'unconfirmed', keepsConnection: true }), 'plugged'],
    ['starting', 'nothing, because the schedule failed', read({}), 'idle'],
    ['plugged', 'nothing', read({}), 'idle'],
    ['plugged', 'nothing, on the way back from an unsaved schedule', read({}, { keepsConnection: true }), 'plugged'],
    ['starting', 'nothing, in a regular read', read({}, { keepsConnection: true }), 'idle'],
  ])('in the state "%s" finds %s', (state, _, event, expected) => {
    expect(nextState(state, event)).toBe(expected)
  })
})

// A connector's answer or an expiry may come in after the charge has begun. Going to "plugged"
// then would present a running charge as one that can be started.
it('never offers to start a charge that is running', () => {
  const late: Event[] = [
    { type: 'connectorAnswered', isPreparing: true },
    { type: 'connectorAnswered', isPreparing: false },
    { type: 'preparationExpired' },
    { type: 'connectionCancelled' },
    { type: 'scheduleCancelled' },
  ]
  for (const state of ['charging', 'stopping', 'stopped'] as const)
    for (const event of late) expect(nextState(state, event)).toBe(state)
})

// The last two rows differ by one second: a start equal to `now` already counts as come.
it.each<[ChargeState, Event, ChargeState]>([
  ['idle', { type: 'connectorAnswered', isPreparing: false }, 'connected'],
  ['connected', { type: 'connectorAnswered', isPreparing: true }, 'plugged'],
  ['plugged', { type: 'connectorAnswered', isPreparing: false }, 'connected'],
  ['plugged', { type: 'preparationExpired' }, 'expired'],
  ['expired', { type: 'connectorAnswered', isPreparing: false }, 'connected'],
  ['plugged', { type: 'connectionCancelled' }, 'idle'],
  ['plugged', { type: 'startAccepted' }, 'unconfirmed'],
  ['scheduled', { type: 'startAccepted' }, 'unconfirmed'],
  ['charging', { type: 'stopAccepted' }, 'stopping'],
  ['scheduled', { type: 'scheduleCancelled' }, 'plugged'],
  ['starting', { type: 'scheduleCancelled' }, 'plugged'],
  ['scheduled', { type: 'clockTicked', start: '2024-05-01 10:00:01', now }, 'scheduled'],
  ['scheduled', { type: 'clockTicked', start: '2024-05-01 10:00:00', now }, 'starting'],
])('goes from "%s" by %o to "%s"', (state, event, expected) => {
  expect(nextState(state, event)).toBe(expected)
})
