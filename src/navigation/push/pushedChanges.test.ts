/*
 * Checks with fake timers that a burst of ten pushes moves the shared `changes` counter just
 * twice, at once and again within five seconds, and that a chat message leaves it alone.
 */
import { expect, it, vi } from 'vitest'
import { changes } from '@/shell/page/useLoad'
import { announcePush } from './pushedChanges'

it('has the pages read after the first and the last of many pushes, and not after a chat message', async () => {
  vi.useFakeTimers()
  const push = (FeatureName: string) => announcePush({ additionalData: { FeatureName, foreground: true } })
  push('ChatRoom')
  expect(changes.value).toBe(0)
  for (let count = 0; count < 10; count++) push('Postal')
  expect(changes.value).toBe(1)
  await vi.advanceTimersByTimeAsync(5000)
  expect(changes.value).toBe(2)
  push('Postal')
  expect(changes.value).toBe(3)
  vi.useRealTimers()
})
