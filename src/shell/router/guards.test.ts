/*
 * Runs route guards on a hand-made navigation and checks whether they let the user in and where
 * they send them otherwise. `join` fills the store with communities, `enter` calls one guard and
 * collects what it did, and the mocked dialogs record what was offered or said. The store keeps
 * its state between the steps of a test, so their order matters.
 */
import type { Router } from 'framework7/types'
import { beforeEach, expect, it, vi } from 'vitest'
import { $setLocalStorage } from '@/base/storage'
import { storeMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import {
  communityMemberGuard,
  communityRequiredGuard,
  communityRouteGuard,
  joinedCommunityGuard,
  onlineGuard,
  trialCommunityGuard,
} from './guards'
import { $noCommunityConfirm, membershipConfirm } from '../dialogs/invitations'
import { $alert, $disconnectionShowToast } from '../dialogs/dialogs'

vi.mock('../dialogs/invitations')
vi.mock('../dialogs/dialogs')

function join(...ids: string[]) {
  $setLocalStorage('comInfo', JSON.stringify(ids.map((id) => ({ id, community: id, default_community: false }))))
  useAppStore().setComInfo()
}

/**
 * Gives the outcomes in a list, so a guard that both resolves and rejects, or does either twice,
 * fails the comparison. Next to it stands the target of the first `navigate`, or undefined.
 */
function enter(
  guard: (context: Router.RouteCallbackCtx) => void,
  to: { params?: object; query?: object } = {},
  direction = 'forward',
) {
  const navigate = vi.fn()
  const router = { navigate, allowPageChange: true }
  const outcome = vi.fn<(way: string) => void>()
  guard({
    to: { name: 'communityGas', params: {}, query: {}, ...to },
    router,
    direction,
    resolve: () => outcome('in'),
    reject() {
      outcome('stay')
      router.allowPageChange = false // as during a back navigation
    },
  } as unknown as Router.RouteCallbackCtx)
  // Holds after a refusal only because `defineGuard` unlocks the router after `reject`, which
  // locks it here.
  expect(router.allowPageChange).toBe(true)
  return [outcome.mock.calls.flat(), navigate.mock.calls[0]?.[0] as unknown]
}

// Three tests count the calls of this mock, so each starts from zero.
beforeEach(() => vi.mocked($noCommunityConfirm).mockClear())

it('takes the only community, lets the person pick one of several, and offers one to who has none', () => {
  join('18091001')
  expect(enter(communityRouteGuard)).toEqual([['stay'], { name: 'communityGas', params: { comId: '18091001' } }])
  expect(enter(communityRouteGuard, { params: { comId: '9', id: '1' } })).toEqual([['in'], undefined])
  // The text "null" counts as a missing id and is replaced by the only community, while `tab` is
  // kept.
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
  expect($noCommunityConfirm).not.toHaveBeenCalled()
  join()
  expect(enter(joinedCommunityGuard)[0]).toEqual(['stay'])
  expect($noCommunityConfirm).toHaveBeenCalledOnce()
})

it('asks for a community first, then for a sign-in', () => {
  join()
  expect(enter(communityMemberGuard)[0]).toEqual(['stay'])
  expect($noCommunityConfirm).toHaveBeenCalledOnce()
  join('18091001')
  expect(enter(communityMemberGuard)[0]).toEqual(['stay'])
  // One call without arguments: the first time, the guard stopped at the missing community and did
  // not get to the sign-in.
  expect(vi.mocked(membershipConfirm).mock.calls).toEqual([[]])
  storeMembership({ loginType: 3, AccessToken: 'access', RefreshToken: 'refresh' })
  useAppStore().setLoginStatus()
  expect(enter(communityMemberGuard)[0]).toEqual(['in'])
})

it('refuses offline and in a trial community, but never on the way back', () => {
  const outcomes = (direction: string) =>
    [onlineGuard, trialCommunityGuard].map((guard) => enter(guard, {}, direction)[0])
  expect(outcomes('forward')).toEqual([['in'], ['in']])
  useAppStore().onLineType = 0
  useAppStore().communityPoc = true
  expect(outcomes('forward')).toEqual([['stay'], ['stay']])
  expect(outcomes('backward')).toEqual([['in'], ['in']])
  expect($disconnectionShowToast).toHaveBeenCalledOnce()
  expect($alert).toHaveBeenCalledExactlyOnceWith('您的社區無此功能權限，若有任何問題請與Dovrin聯繫！')

  // Each of these would refuse going forward, with no community and an unknown id. On the way back
  // `defineGuard` does not run their check at all.
  join()
  for (const guard of [communityRouteGuard, communityRequiredGuard, communityMemberGuard, joinedCommunityGuard])
    expect(enter(guard, { query: { comId: '9' } }, 'backward')[0]).toEqual(['in'])
})
