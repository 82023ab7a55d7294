/*
 * Runs the outside-link helpers against the real store and URL parsing, with the dialogs and the
 * hand-over to the system mocked. The first test fills the store's referral only after its first
 * check, so the order of its lines matters.
 */
import { expect, it, vi } from 'vitest'
import { useAppStore } from '@/backend/store/appStore'
import { deviceConfirm } from '@/device/dialogs/dialogs'
import { openInSystem } from '@/device/openAddress'
import { appendServiceReferralParams, openExternalLink } from './outsideLinks'

vi.mock('@/device/dialogs/dialogs')
vi.mock('@/device/openAddress', async (original) => ({
  ...(await original<object>()),
  openInSystem: vi.fn(() => true),
}))

const store = useAppStore()

it('tells the storefront who has sent the buyer, unless the address does', () => {
  const address = 'https://shop.example/a?referrer=B'
  expect(appendServiceReferralParams(address)).toBe(address)
  store.serviceReferral.referrer = 'A'
  store.serviceReferral.discount = '七 折'
  // `referrer=B` in the address wins over the stored `A`; only the missing `discount` is added,
  // with its space encoded as `+`.
  expect(appendServiceReferralParams(address)).toBe(`${address}&discount=%E4%B8%83+%E6%8A%98`)
  expect(appendServiceReferralParams('app://bill')).toBe('app://bill')
})

it('leaves the app only with the person’s consent', async () => {
  // Answer 2 declines and 1 accepts; the third link shows no dialog, so it needs no answer.
  vi.mocked(deviceConfirm).mockResolvedValueOnce(2).mockResolvedValueOnce(1)
  await openExternalLink('https://a.example/')
  expect(openInSystem).not.toHaveBeenCalled()
  await openExternalLink('https://b.example/', { confirmText: '要離開嗎？' })
  expect(vi.mocked(deviceConfirm).mock.lastCall?.[0]).toMatchObject({ message: '要離開嗎？' })
  await openExternalLink('https://c.example/', { isShowConfirm: false })
  expect(vi.mocked(openInSystem).mock.calls).toEqual([['https://b.example/'], ['https://c.example/']])
})
