/*
 * Checks, with the endpoint mocked, that an unread count which arrives out of turn doesn't replace
 * a newer one.
 */
import { expect, it, vi } from 'vitest'
import { roomUnreadCount } from '../endpoints/chatRooms'
import { responseWith } from '../fakeBackEnd'
import { storeMembership } from '../session/membership'
import { useAppStore } from '../store/appStore'
import { fetchChatUnread } from './chatUnread'

vi.mock('../endpoints/chatRooms')

it('keeps the newest count when an earlier answer comes late', async () => {
  const store = useAppStore()
  storeMembership({ loginType: 3 })
  store.setLoginStatus()
  type Answer = Awaited<ReturnType<typeof roomUnreadCount>>
  // The promise runs its executor at once, which puts the resolver here, so the test decides when
  // the first request is answered.
  let answerFirst: (answer: Answer) => void = () => {}
  vi.mocked(roomUnreadCount)
    .mockReturnValueOnce(new Promise((resolve) => (answerFirst = resolve)))
    .mockResolvedValueOnce(responseWith({ Count: 1 }))
  const first = fetchChatUnread()
  await fetchChatUnread()
  answerFirst(responseWith({ Count: 3 }))
  await first
  expect(store.chatUnreadCount).toBe(1)
})
