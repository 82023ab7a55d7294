import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { settleBooked } from '@/backend/cache/sent'
import { LostWrite, type ApiEnvelope } from '@/backend/http'
import { removeMember } from '@/backend/session/signOut'
import { deviceAlert, showChoices } from '@/device/dialogs/dialogs'
import { payOnce, sendOnce, tellInterrupted, type PaymentOutcome } from './sendOnce'

vi.mock('@/device/dialogs/dialogs')

const minute = 60_000
const day = 1440 * minute
const pass = (time: number) => vi.setSystemTime(Date.now() + time)

let events: string[]
let isSure: boolean

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 10, 23, 59) })
  localStorage.clear()
  events = []
  isSure = false
  vi.mocked(deviceAlert).mockReset()
  vi.mocked(showChoices).mockImplementation(({ buttons }) => {
    events.push('asked')
    return Promise.resolve(buttons[isSure ? 0 : 1] ?? null)
  })
  return () => vi.useRealTimers()
})

const answer = (data: Partial<ApiEnvelope<null>>) => () =>
  Promise.resolve({
    status: 200,
    headers: new Headers(),
    isWrite: true,
    data: { Status: 0, Data: null, ErrorMessage: null, ...data },
  })
const answers = {
  done: answer({ Status: 1 }),
  refused: answer({}),
  unreadable: answer({ unreadable: true }),
  lost: () => Promise.reject(new LostWrite('no answer')),
  missing: () => new Promise<never>(() => {}), // the app ends meanwhile
}

/** Resolves to what happened: "asked", "sent" or both. */
async function outcomeOf(work: Promise<unknown>) {
  work.catch(() => undefined)
  await flushPromises()
  return events.splice(0).join(', ')
}

const send = (subject: string, answered: keyof typeof answers) =>
  outcomeOf(
    sendOnce({ subject, title: subject }, () => {
      events.push('sent')
      return answers[answered]()
    }),
  )

const pay = (outcome: PaymentOutcome, booked = 3000) =>
  outcomeOf(
    payOnce({ subject: 'bill 1001', booked }, () => {
      events.push('sent')
      return Promise.resolve(outcome)
    }),
  )

it.each([
  ['done', 'sent'],
  ['refused', 'sent'],
  ['lost', 'asked'],
  ['unreadable', 'asked'],
  ['missing', 'asked'],
] as const)('after a response that is %s, the same is %s', async (response, expected) => {
  expect(await send('visitor 7', response)).toBe('sent')
  removeMember()
  pass(2 * minute) // to the next date
  expect(await send('visitor 7', 'done')).toBe(expected)
  expect(await send('visitor 8', 'done')).toBe('sent')
  pass(day)
  expect(await send('visitor 7', 'done')).toBe('sent')
})

it('goes on asking, whatever is answered and whatever becomes of a repeat', async () => {
  await send('visitor 7', 'lost')
  expect(await send('visitor 7', 'done')).toBe('asked')
  isSure = true
  for (const response of ['refused', 'done', 'done'] as const)
    expect(await send('visitor 7', response)).toBe('asked, sent')
})

it('repeats a request under its key, for a host that recognises it, until it is carried out', async () => {
  const keys: number[] = []
  for (const response of ['lost', 'refused', 'done', 'done'] as const) {
    const comment = sendOnce({ subject: 'comment', isRecognised: true }, (key) => {
      keys.push(key)
      return answers[response]()
    })
    expect(await outcomeOf(comment)).toBe('')
    pass(minute)
  }
  const [first, , , next] = keys
  expect(keys).toEqual([first, first, first, next])
  expect(next).not.toBe(first)
})

it.each<[PaymentOutcome, string, string]>([
  ['paid', 'asked', 'asked'],
  ['unknown', 'asked', 'asked'],
  ['leftAtCashier', 'asked', 'sent'],
  ['failed', 'sent', 'sent'],
])('after a payment that is %s, the next is %s; a day later, %s', async (outcome, atOnce, nextDay) => {
  await pay(outcome)
  expect(await pay('failed')).toBe(atOnce)
  pass(day)
  expect(await pay('failed')).toBe(nextDay)
})

it('asks about a payment until the host has booked as much', async () => {
  await pay('unknown', 3000)
  settleBooked('bill 1001', 1000) // from somebody else
  expect(await pay('failed', 3000)).toBe('asked')
  settleBooked('bill 1001', 3000)
  expect(await pay('failed', 3500)).toBe('sent')
})

it('remembers it after a restart, and tells once what was cut off', async () => {
  for (const response of ['done', 'lost', 'missing'] as const) await send(response, response)
  vi.resetModules()
  const { sentAbout } = await import('@/backend/cache/sent')
  expect(sentAbout('done', 'lost', 'missing')).toHaveLength(2)
  await tellInterrupted()
  await tellInterrupted()
  expect(vi.mocked(deviceAlert).mock.calls.map(([{ title }]) => title)).toEqual(['missing'])
})
