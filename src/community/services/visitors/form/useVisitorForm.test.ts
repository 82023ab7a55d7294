/*
 * Follows the proposed arrival through a faked clock. The page events are mocked, so the test
 * itself plays entering the page and coming back to it.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { onReturn } from '@/shell/page/onReturn'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { minuteText } from '../visitorRules'
import { useVisitorForm, visitorEntries } from './useVisitorForm'

vi.mock('@/shell/page/usePageEvents')
vi.mock('@/shell/page/onReturn')
afterEach(() => vi.useRealTimers())

it('keeps the arrival while the user looks at it, and never opens with one that has passed', () => {
  const at = (time: string) => vi.setSystemTime(`2026-05-${time}:00+08:00`)
  vi.useFakeTimers({ toFake: ['Date'] })
  at('01T10:00')
  const entries = visitorEntries()
  const scope = effectScope()
  const form = scope.run(() => useVisitorForm(() => '11', entries))
  // The form has handed its callbacks to the mocks; the last call of each holds the one to fire.
  const enter = () => vi.mocked(usePageEvents).mock.lastCall?.[0]?.pageBeforeIn?.({ direction: 'forward' })
  const comeBack = () => vi.mocked(onReturn).mock.lastCall?.[0]()
  const arrivalAfter = (time: string, event: () => unknown) => {
    at(time)
    event()
    return minuteText(form?.arriveTime).slice(8)
  }

  // The proposal made at 10:00 is 12:00 and survives until it has passed. At 12:01, two hours on
  // is 14:01, which becomes 14:05.
  expect(arrivalAfter('01T10:30', comeBack)).toBe('01 12:00')
  expect(arrivalAfter('01T12:01', comeBack)).toBe('01 14:05')
  expect(arrivalAfter('01T13:00', enter)).toBe('01 15:00')
  // A picked 18:00 outlasts the entry at 17:00, but is dropped the next morning.
  entries.pickedTime.value = Date.parse('2026-05-01T18:00:00+08:00')
  expect(arrivalAfter('01T17:00', enter)).toBe('01 18:00')
  expect(arrivalAfter('02T09:00', enter)).toBe('02 11:00')
  scope.stop()
})
