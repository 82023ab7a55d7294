import { expect, it } from 'vitest'
import { clearMemberState } from '@/backend/store/state'
import { useDailyLifeStore } from './dailyLifeStore'

it('keeps the tools and their types side by side, also after a sign-out', () => {
  const store = useDailyLifeStore()
  const list = { Status: 1, ErrorMessage: null, Data: [] }
  const type = { ...list, Data: [{ id: 2, name: '交通' }] }
  store.setResourceListData(list)
  store.setResourceTypeData(type)
  clearMemberState()
  expect(store.resourceData).toEqual({ list, type })
})
