/*
 * Runs the marquee on fake timers through two titles, then stops it mid-cycle and checks that the
 * first title is back and no timer is left.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { useMarquee } from './useMarquee'

afterEach(() => vi.useRealTimers())

it('types out each title in turn, and stops while the page is away', async () => {
  vi.useFakeTimers()
  const isRunning = ref(true)
  const { text, phase } = useMarquee(
    () => ['清潔', '冷氣'],
    () => isRunning.value,
  )
  const after = async (time: number) => {
    await vi.advanceTimersByTimeAsync(time)
    return `${phase.value} ${text.value}`
  }
  expect(await after(60)).toBe('entering 清')
  expect(await after(60)).toBe('idle 清潔')
  // 3000 ms of idle and 300 ms of leaving end exactly where blank starts, with the title still in
  // full.
  expect(await after(3300)).toBe('blank 清潔')
  expect(await after(350 + 120)).toBe('idle 冷氣')

  isRunning.value = false
  await nextTick()
  expect([text.value, vi.getTimerCount()]).toEqual(['清潔', 0])
})
