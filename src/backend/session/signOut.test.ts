import { describe, expect, it } from 'vitest'
import { useAppStore } from '../store/appStore'
import { $logout, endExpiredSession } from './signOut'

const store = useAppStore()

describe.each([
  ['a sign-out', $logout],
  ['an expired session', endExpiredSession],
])('%s', (_, end) => {
  it.each<[keyof typeof store, () => unknown]>([
    ['serviceData', () => store.setServiceDataIntroData({ service_id: 7 })],
    ['guestPurchase', () => store.setCreateGuestAccountData({ Phone: '0912345678', Code: '1', VerificationCode: 'v' })],
    ['guestPurchase', () => store.setGeustPurchaseOrderStatus({ status: true, serviceId: '7', orderId: '9' })],
    ['removeTabletStatus', () => store.setRemoveTabletStatus({ status: 'receive', token: 'secret' })],
    ['inAppLinkRedirect', () => store.setInAppLinkRedirect({ referrer: 'https://shop.test/order/9', title: '' })],
  ])('resets %s', (field, fill) => {
    const initial = JSON.stringify(store[field])
    fill()
    expect(JSON.stringify(store[field])).not.toBe(initial)
    end()
    expect(JSON.stringify(store[field])).toBe(initial)
  })

  it('forgets a charge that nothing has read since the start, so that the next member is not told of it', () => {
    localStorage.setItem('chargeCard', 'true')
    localStorage.setItem('chargeOrder', '{"OrderId":7}')
    end()
    expect([localStorage.getItem('chargeCard'), localStorage.getItem('chargeOrder')]).toEqual([null, null])
  })
})
