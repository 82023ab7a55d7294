/*
 * Drives `CountdownText` with a fake clock, one second at a time, collecting the distinct texts of
 * its status element.
 */
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import CountdownText from './CountdownText.vue'

it('follows the clock, ends once, and speaks only at the start, at one minute and at the end', async () => {
  vi.useFakeTimers({ now: 0 })
  const countdown = mount(CountdownText, { props: { until: 90_500 } })
  const spoken = new Set<string>()
  const wait = async (seconds: number) => {
    for (let passed = 0; passed < seconds; passed++) {
      await vi.advanceTimersByTimeAsync(1000)
      spoken.add(countdown.get('[role=status]').text())
    }
    return countdown.get('[aria-hidden]').text()
  }

  // 80.5 seconds remain, and a started second counts as whole: 81 is 01:21.
  expect(await wait(10)).toBe('01:21')
  vi.setSystemTime(40_500) // the phone slept
  expect(await wait(1)).toBe('00:49')
  expect(await wait(60)).toBe('00:00')
  // The jump skipped the one-minute mark, so the first time below it, 00:50, is spoken instead.
  expect([...spoken]).toEqual(['01:31', '00:50', '00:00'])
  expect(countdown.emitted('end')).toHaveLength(1)

  await countdown.setProps({ until: Date.now() + 30_000 })
  expect(await wait(1)).toBe('00:29')
  vi.useRealTimers()
})
