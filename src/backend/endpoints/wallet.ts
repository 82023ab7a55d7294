import { apiRequest } from '../hosts'
import { usePlusPayStore } from '../store/plusPay'

const { member } = apiRequest

const binding = '/v3.5/FamilyMart/PlusPay/Binding'

/** The token that identifies the member to the e-wallet. */
export const familyMartPlusPayToken = () => member.get<{ Token: string }>('/v3.5/FamilyMart/PlusPay/Token')

/** Links the member's e-wallet. */
export async function postFamilyMartPlusPayBinding(body: { PlusPayAccount: string }) {
  const answer = await member.post(binding, body)
  if (answer.data.Status === 1) {
    const store = usePlusPayStore()
    store.checkBind = true
    store.setPlusPayAccount(body.PlusPayAccount)
  }
  return answer
}

export async function deleteFamilyMartPlusPayBinding() {
  const answer = await member.delete(binding)
  if (answer.data.Status === 1) usePlusPayStore().removePlusPayAccount()
  return answer
}
