/*
 * Checks that the e-wallet store follows the server: binding and unbinding change it only once the
 * request has succeeded, and a refusal leaves it as it was.
 */
import { beforeEach, expect, it } from 'vitest'
import { fakeBackEnd, success } from '../fakeBackEnd'
import { storeMembership } from '../session/membership'
import { usePlusPayStore } from '../store/plusPay'
import { deleteFamilyMartPlusPayBinding, postFamilyMartPlusPayBinding } from './wallet'

const store = usePlusPayStore()
const answer = { Binding: () => success(null) }
/**
 * Goes out with HTTP 200, so only the status in the body makes the call fail.
 */
const refusal = { Binding: () => ({ body: { Status: 0 } }) }
const bind = () => postFamilyMartPlusPayBinding({ PlusPayAccount: 'A1' })

beforeEach(() => {
  localStorage.clear()
  store.removePlusPayAccount()
  // With 60 s left the token is above the 30 s at which it counts as expiring, so no refresh comes
  // first.
  const dates = { accessTokenCheckVersion: '1', clientCreateDate: 1, clientExpireDate: Date.now() + 60_000 }
  storeMembership({ loginType: 3, AccessToken: 'token', ...dates })
})

it('keeps an e-wallet account while the server has it bound', async () => {
  fakeBackEnd(refusal)
  await expect(bind()).rejects.toThrow()
  expect([store.checkBind, store.plusPayAccount]).toEqual([false, null])
  fakeBackEnd(answer)
  await bind()
  expect([store.checkBind, store.plusPayAccount]).toEqual([true, 'A1'])
  fakeBackEnd(refusal)
  await expect(deleteFamilyMartPlusPayBinding()).rejects.toThrow()
  expect([store.checkBind, store.plusPayAccount]).toEqual([true, 'A1'])
  fakeBackEnd(answer)
  await deleteFamilyMartPlusPayBinding()
  expect([store.checkBind, store.plusPayAccount]).toEqual([false, null])
})
