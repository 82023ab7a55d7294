import { beforeEach, expect, it, vi } from 'vitest'
import { $setLocalStorageControl } from '@/base/deviceRecord'
import { storeMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { storeCommunityList } from '@/backend/store/communities'
import { showConfirm } from '@/device/dialogs/dialogs'
import { openInSystem } from '@/device/openAddress'
import { appendServiceReferralParams, fetchURL, openExternalLink } from './outsideLinks'

vi.mock('@/device/dialogs/dialogs')
vi.mock('@/device/openAddress', async (original) => ({
  ...(await original<object>()),
  openInSystem: vi.fn(() => true),
}))

const store = useAppStore()

function become(record: Parameters<typeof storeMembership>[0], communities: string[] = []) {
  storeMembership(record)
  storeCommunityList(communities.map((community) => ({ id: community, community, default_community: true })))
  store.setLoginStatus()
  store.setPersonalInfo()
  store.setComInfo()
}

beforeEach(() => {
  localStorage.clear()
  $setLocalStorageControl('code', 'DEVICECODE000001')
})

const form = 'https://docs.google.com/forms/d/e/1/viewform'

it('fills in the forms of the form service, and nobody else’s', () => {
  const asked = '?name=entry.1&kept=%E5%A5%BD&communityName=entry.2&deviceCode=entry.3'
  become({ loginType: 3, personalInfo: { Name: '林 怡君' } }, ['晴川苑'])
  expect([...new URL(fetchURL(form + asked)).searchParams]).toEqual([
    ['kept', '好'],
    ['entry.2', '晴川苑'],
    ['entry.1', '林 怡君'],
    ['entry.3', 'DEVICECODE000001'],
  ])
  for (const address of [
    `https://evil.example/${asked}&next=${form}`,
    `https://docs.google.com.evil.example/forms/${asked}`,
    `https://docs.google.com%2Fforms%2F@evil.example/${asked}`,
    `https://docs.google.com/document/${asked}`,
    `https://docs.google.com/forms/d/e/1/formResponse${asked}&submit=Submit`,
  ])
    expect(fetchURL(address)).toBe(address)

  become({ loginType: 0 })
  expect([...new URL(fetchURL(`${form}?name=entry.1&communityName=entry.2`)).searchParams]).toEqual([['entry.1', '']])
})

it('tells the storefront who has sent the buyer, unless the address does', () => {
  const address = 'https://shop.example/a?referrer=B'
  expect(appendServiceReferralParams(address)).toBe(address)
  store.setServiceReferralReferrer('A')
  store.setServiceReferralDiscount('七 折')
  expect(appendServiceReferralParams(address)).toBe(`${address}&discount=%E4%B8%83+%E6%8A%98`)
  expect(appendServiceReferralParams('app://bill')).toBe('app://bill')
})

it('leaves the app only with the person’s consent', async () => {
  vi.mocked(showConfirm).mockResolvedValueOnce(2).mockResolvedValueOnce(1)
  await openExternalLink('https://a.example/')
  expect(openInSystem).not.toHaveBeenCalled()
  await openExternalLink('https://b.example/', { confirmText: '要離開嗎？' })
  expect(vi.mocked(showConfirm).mock.lastCall?.[0]).toMatchObject({ message: '要離開嗎？' })
  await openExternalLink('https://c.example/', { isShowConfirm: false })
  expect(vi.mocked(openInSystem).mock.calls).toEqual([['https://b.example/'], ['https://c.example/']])
})
