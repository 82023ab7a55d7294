/*
 * Binds and unbinds the member's e-wallet account on the server, then brings the store into line.
 */
import { apiRequest } from '../hosts'
import { usePlusPayStore } from '../store/plusPay'

const { member } = apiRequest

const binding = '/v3.5/FamilyMart/PlusPay/Binding'

/** The token that identifies the member to the e-wallet. */
export const familyMartPlusPayToken = () => member.get<{ Token: string }>('/v3.5/FamilyMart/PlusPay/Token')

/** Links the member's e-wallet. */
export async function postFamilyMartPlusPayBinding(body: { PlusPayAccount: string }) {
  // Throws if the host refuses, so the store is not touched before the server has the account
  // bound.
  await member.post(binding, body)
  const store = usePlusPayStore()
  store.checkBind = true
  store.setPlusPayAccount(body.PlusPayAccount)
}

export async function deleteFamilyMartPlusPayBinding() {
  await member.delete(binding)
  usePlusPayStore().removePlusPayAccount()
}
