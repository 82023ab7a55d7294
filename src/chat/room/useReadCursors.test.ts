/*
 * Checks when the newest seen message is reported to the mocked endpoints: again after a failed
 * request, and not while the user is looking elsewhere. Fake timers let the retry run without
 * waiting.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { roomReadCursor, roomReadCursors } from '@/backend/endpoints/chatRooms'
import { responseWith } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { readMarks, useReadCursors } from './useReadCursors'

vi.mock('@/backend/endpoints/chatRooms')

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('marks a room as read after an outage, and has the list of rooms read again then', async () => {
  vi.mocked(roomReadCursors).mockResolvedValue(responseWith({ ReadCursors: null } as never))
  vi.mocked(roomReadCursor)
    .mockRejectedValueOnce(new TypeError('Failed to fetch'))
    .mockResolvedValue(responseWith(null))
  // The counter belongs to the module and outlives a test, so only its difference counts.
  const before = readMarks.value
  await useReadCursors('room', () => 'me').update(7)
  // A failed report throws before the counter is raised.
  expect(readMarks.value).toBe(before)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(readMarks.value).toBe(before + 1)
  expect(roomReadCursor).toHaveBeenLastCalledWith({ RoomId: 'room', ReadCursorMessageId: 7 })
  // Two calls in all, the failed one and its repetition: success has ended the retries.
  await vi.advanceTimersByTimeAsync(100_000)
  expect(roomReadCursor).toHaveBeenCalledTimes(2)
})

it.each([
  [
    'in the background',
    () => {
      const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
      return () => isHidden.mockRestore()
    },
  ],
  [
    'below a web page',
    () => {
      useAppStore().shownBrowsers = [{} as never]
      return () => (useAppStore().shownBrowsers = [])
    },
  ],
])('marks what has come %s as read only after the return', async (_, leave) => {
  vi.mocked(roomReadCursors).mockResolvedValue(responseWith({ ReadCursors: null } as never))
  // Also forgets the calls of the test before, which would break the check that nothing has been
  // sent.
  vi.mocked(roomReadCursor).mockReset().mockResolvedValue(responseWith(null))
  const comeBack = leave()
  const { update } = useReadCursors('room', () => 'me')
  await update(7)
  expect(roomReadCursor).not.toHaveBeenCalled()
  comeBack()
  // Without an argument, `update` reports the 7 it remembered while away.
  await update()
  expect(roomReadCursor).toHaveBeenCalledExactlyOnceWith({ RoomId: 'room', ReadCursorMessageId: 7 })
})
