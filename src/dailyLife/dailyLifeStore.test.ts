/*
 * Checks that `clearMemberState` leaves `resourceData` alone, because the tools and their types
 * don't belong to a member.
 */
import { expect, it } from 'vitest'
import { clearMemberState } from '@/backend/store/state'
import { useDailyLifeStore } from './dailyLifeStore'

it('keeps the tools and their types side by side, also after a sign-out', () => {
  const store = useDailyLifeStore()
  const list: never[] = []
  const type = [{ id: 2, name: '交通' }]
  store.resourceData.list = list
  store.resourceData.type = type
  clearMemberState()
  expect(store.resourceData).toEqual({ list, type })
})
