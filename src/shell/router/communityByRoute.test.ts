/*
 * Checks which community ends up selected for a route's query and path parameters.
 */
import { expect, it } from 'vitest'
import { $setLocalStorage } from '@/base/storage'
import { useAppStore } from '@/backend/store/appStore'
import { setSelectedCommunityByQuery } from './communityByRoute'

it('works on the community that a page is opened for, if the member has joined it', () => {
  const store = useAppStore()
  const communities = ['11', '22'].map((id) => ({ id, community: id, default_community: id === '11' }))
  $setLocalStorage('comInfo', JSON.stringify(communities))
  store.setComInfo()
  const open = (query: Record<string, string>, params: Record<string, string> = {}) => {
    setSelectedCommunityByQuery({ query, params })
    return store.selectedCommunity?.id
  }
  // The calls share one store and run in this order: the query's '11' wins over the path's '22',
  // and '33', which is not in the list, still leaves '11'.
  expect([open({}), open({}, { comId: '22' }), open({ comId: '11' }, { comId: '22' }), open({ comId: '33' })]).toEqual([
    '11',
    '22',
    '11',
    '11',
  ])
})
