/*
 * Checks what each way of ending a session clears and what it keeps for the member's return. An
 * expired session leaves a digest of the member behind, and later sign-ins are compared with it to
 * tell the same member from another or from a visitor. Most tests store a record directly instead
 * of running a whole sign-in, so the digest stays until settleExpiredSession is called or another
 * session expires.
 */
import { describe, expect, it, vi } from 'vitest'
import { plusPaySdk } from '@/device/vendors/plusPaySdk'
import { useAppStore } from '../store/appStore'
import { storeMembership } from './membership'
import {
  $logout,
  endExpiredSession,
  isChargeBack,
  isExpiredMemberBack,
  isExpiredMemberGone,
  settleExpiredSession,
} from './signOut'

// Both endings call clearData, so the mock keeps the real wallet SDK out and lets the calls be
// counted.
vi.mock('@/device/vendors/plusPaySdk', () => ({ plusPaySdk: { clearData: vi.fn() } }))

const store = useAppStore()

const record = (id: number) =>
  ({ loginType: 3, AccessToken: `.${btoa(JSON.stringify({ ServiceAccountAId: id }))}.` }) as const
const signIn = (id: number) => storeMembership(record(id))

// The first expiry notes the charge because chargeCard is set. By the second one that key is gone,
// so the new note says that no car was charging, and the same member's return no longer counts.
it('knows a charge again when the member whose session has expired is back, and nobody else', () => {
  signIn(1)
  localStorage.setItem('chargeCard', 'true')
  endExpiredSession()
  signIn(2)
  expect(isChargeBack()).toBe(false)
  signIn(1)
  expect(isChargeBack()).toBe(true)
  endExpiredSession() // no car is charging by now
  signIn(1)
  expect(isChargeBack()).toBe(false)
})

// A record without a token yields no id and so no digest. A visitor has none either, and without
// the check for a known member the two would be equal and the visitor taken for the member.
it('takes no visitor for a member whose record was unreadable when the session expired', () => {
  storeMembership({ loginType: 3 })
  endExpiredSession()
  storeMembership({ loginType: 0 })
  expect([isExpiredMemberBack(), isExpiredMemberGone()]).toEqual([false, false])
})

// Settling for member 1 deletes the stored digest. Were it still there, settling for member 2
// would find a different member and delete the drafts that a visitor has written since.
it('leaves the drafts of a visitor alone once the member whose session had expired has been back', () => {
  signIn(1)
  endExpiredSession()
  settleExpiredSession(record(1))
  signIn(1)
  $logout()
  localStorage.setItem('chatDrafts', '{}')
  settleExpiredSession(record(2))
  expect(localStorage.getItem('chatDrafts')).not.toBeNull()
})

// Both endings go through clearMember, so each test in this group runs once for either of them.
describe.each([
  ['a sign-out', $logout],
  ['an expired session', endExpiredSession],
])('%s', (_, end) => {
  it.each<[keyof typeof store.$state, () => unknown]>([
    ['CountUnread', () => (store.CountUnread = { Notice: 2 })],
    ['chatUnreadCount', () => (store.chatUnreadCount = 3)],
    ['serviceData', () => store.setServiceDataIntroData({ service_id: 7 })],
    [
      'guestPurchase',
      () => (store.guestPurchase.createGuestAccountData = { Phone: '0912345678', Code: '1', VerificationCode: 'v' }),
    ],
    ['guestPurchase', () => (store.guestPurchase.orderSuccess = { status: true, serviceId: '7', orderId: '9' })],
    ['removeTabletStatus', () => (store.removeTabletStatus = { status: 'receive', token: 'secret' })],
    ['inAppLinkRedirect', () => (store.inAppLinkRedirect = { referrer: 'https://shop.test/order/9', title: '' })],
  ])('resets %s', (field, fill) => {
    const initial = JSON.stringify(store.$state[field])
    fill()
    // Proves that the fill really changed the field; otherwise the comparison after the end would
    // pass without any reset.
    expect(JSON.stringify(store.$state[field])).not.toBe(initial)
    end()
    expect(JSON.stringify(store.$state[field])).toBe(initial)
  })

  it("empties the e-wallet, which is the former member's", () => {
    // The mock also counts the calls of earlier tests, and exactly one is expected here.
    vi.mocked(plusPaySdk.clearData).mockClear()
    end()
    expect(plusPaySdk.clearData).toHaveBeenCalledOnce()
  })

  it('forgets what nothing has read since the start, so that the next member is not told of it', () => {
    const keys = ['chargeCard', 'chargeOrder', 'ChatAuth']
    for (const key of keys) localStorage.setItem(key, '{}')
    end()
    expect(keys.filter((key) => localStorage.getItem(key) !== null)).toEqual([])
  })
})

// Only a sign-out drops these at once. After an expired session they wait until
// settleExpiredSession sees who signs in.
it('forgets chat drafts and card numbers at a sign-out', () => {
  const keys = ['chatOutbox', 'chatDrafts', 'recentUseCards', 'memberCardsTopList']
  for (const key of keys) localStorage.setItem(key, '{}')
  $logout()
  expect(keys.filter((key) => localStorage.getItem(key) !== null)).toEqual([])
})
