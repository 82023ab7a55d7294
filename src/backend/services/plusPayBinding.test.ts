/*
 * Sets the wallet up against a mocked SDK, then plays wallet events into the callback that was
 * registered and checks the store. The steps depend on their order, since the module remembers a
 * successful set-up and the store carries over from event to event.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { plusPaySdk } from '@/device/vendors/plusPaySdk'
import { fakeBackEnd, success } from '../fakeBackEnd'
import { storeMembership } from '../session/membership'
import { initPlusPay } from './plusPayBinding'
import { usePlusPayStore } from '../store/plusPay'

vi.mock('@/device/vendors/plusPaySdk', () => ({ plusPaySdk: { configure: vi.fn(), onEvent: vi.fn() } }))

it('is set up once, after a failure again, and then follows who is signed in to the wallet', async () => {
  vi.mocked(plusPaySdk.configure).mockRejectedValueOnce(new Error('not yet'))
  // Resolves despite the rejection, because `initPlusPay` catches it and clears its stored
  // promise.
  await initPlusPay()
  expect(plusPaySdk.onEvent).not.toHaveBeenCalled()
  // The second call gets the pending promise of the first, so only one listener is registered.
  await Promise.all([initPlusPay(), initPlusPay()])
  await initPlusPay()
  expect(plusPaySdk.onEvent).toHaveBeenCalledOnce()

  const store = usePlusPayStore()
  const dates = { accessTokenCheckVersion: '1', clientCreateDate: 1, clientExpireDate: Date.now() + 60_000 }
  storeMembership({ loginType: 3, AccessToken: 'token', ...dates })
  fakeBackEnd({ '/PlusPay/Binding': () => success(null) })
  const tell = vi.mocked(plusPaySdk.onEvent).mock.lastCall?.[0]
  store.PlusPayOpen = true
  tell?.({ action: 'onLogin', message: 'A1' })
  // The callback doesn't return its request, so the test has to let pending promises settle.
  await flushPromises()
  expect([store.checkBind, store.plusPayAccount, store.PlusPayOpen]).toEqual([true, 'A1', true])
  // An empty message closes the wallet but leaves the account at "A1".
  tell?.({ action: 'onExitSDK', message: '' })
  expect([store.plusPayAccount, store.PlusPayOpen]).toEqual(['A1', false])
  tell?.({ action: 'onLogout' })
  await flushPromises()
  expect([store.checkBind, store.plusPayAccount]).toEqual([false, null])
})
