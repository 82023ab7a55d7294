import type { Router } from 'framework7/types'
import { beforeEach, expect, it, vi } from 'vitest'
import { $setLocalStorage } from '@/base/storage'
import { useAppStore } from '@/backend/store/appStore'
import { communityRequiredGuard, communityRouteGuard, joinedCommunityGuard } from './guards'
import { $noCommunityConfirm } from '../dialogs/invitations'

vi.mock('../dialogs/invitations')
vi.mock('@/device/dialogs/toast', () => ({ showToast: vi.fn(() => Promise.resolve()) }))

function join(...ids: string[]) {
  $setLocalStorage('comInfo', JSON.stringify(ids.map((id) => ({ id, community: id, default_community: false }))))
  useAppStore().setComInfo()
}

function enter(guard: (context: Router.RouteCallbackCtx) => void, to: { params?: object; query?: object } = {}) {
  const navigate = vi.fn()
  const router = { navigate, allowPageChange: true }
  const outcome = vi.fn<(way: string) => void>()
  guard({
    to: { name: 'communityGas', params: {}, query: {}, ...to },
    router,
    resolve: () => outcome('in'),
    reject() {
      outcome('stay')
      router.allowPageChange = false // as on a way back
    },
  } as unknown as Router.RouteCallbackCtx)
  expect(router.allowPageChange).toBe(true)
  return [outcome.mock.calls.flat(), navigate.mock.calls[0]?.[0] as unknown]
}

beforeEach(() => vi.mocked($noCommunityConfirm).mockClear())

it('takes the only community, lets the person pick one of several, and offers one to who has none', () => {
  join('18091001')
  expect(enter(communityRouteGuard)).toEqual([['stay'], { name: 'communityGas', params: { comId: '18091001' } }])
  expect(enter(communityRouteGuard, { params: { comId: '9', id: '1' } })).toEqual([['in'], undefined])
  expect(enter(communityRouteGuard, { params: { comId: 'null', tab: '1' } })[1]).toMatchObject({
    params: { comId: '18091001', tab: '1' },
  })
  join('18091001', '9')
  expect(enter(communityRouteGuard)).toEqual([['stay'], '/communityList/communityGas'])
  expect($noCommunityConfirm).not.toHaveBeenCalled()
  join()
  expect(enter(communityRouteGuard)).toEqual([['stay'], undefined])
  expect(enter(communityRequiredGuard)).toEqual([['stay'], undefined])
  expect($noCommunityConfirm).toHaveBeenCalledTimes(2)
})

it('keeps links to communities out that the member has not joined', () => {
  join('18091001')
  expect(enter(joinedCommunityGuard, { query: { comId: '9' } })[0]).toEqual(['stay'])
  expect(enter(joinedCommunityGuard, { query: { comId: '18091001' } })[0]).toEqual(['in'])
  expect(enter(joinedCommunityGuard)[0]).toEqual(['in'])
})
