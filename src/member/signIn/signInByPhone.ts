import { serviceAccountSetLogin, thisPhone } from '@/backend/endpoints/memberAccounts'
import { dataOf } from '@/backend/http'

/** Guests send the SMS code that they have just verified as their password. */
export async function signInByPhone(phoneAccount: string, password: string) {
  const phoneParam = { phoneAccount, password }
  return dataOf(await serviceAccountSetLogin({ ...(await thisPhone()), loginType: 'Harvo', phoneParam }))
}
