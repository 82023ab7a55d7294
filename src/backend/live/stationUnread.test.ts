/*
 * Checks when the unread flag of the committee is asked for again and when the stored one is
 * enough.
 */
import { expect, it } from 'vitest'
import { fakeBackEnd, success } from '../fakeBackEnd'
import { useAppStore } from '../store/appStore'
import { committeeUnread } from './stationUnread'

it('asks for news of the committee until there are some', async () => {
  const store = useAppStore()
  let HasUnread = false
  const { to } = fakeBackEnd({ 'Committee/Unread': () => success({ HasUnread }) })
  await committeeUnread()
  expect(store.informationStationUnread).toBe(false)
  HasUnread = true
  await committeeUnread()
  await committeeUnread()
  expect(store.informationStationUnread).toBe(true)
  // The stored false doesn't spare the second call its request; the stored true spares the third.
  expect(to('Committee/Unread')).toHaveLength(2)
})
