import { serviceAccountSetLogin, thisPhone } from '@/backend/endpoints/memberAccounts'
import { dataOf } from '@/backend/http'

/** Guests send the SMS code that they have just verified as their password. It works once, so it isn't `retryable`. */
export async function signInByPhone(phoneAccount: string, password: string, options?: { retryable: boolean }) {
  const phoneParam = { phoneAccount, password }
  return dataOf(await serviceAccountSetLogin({ ...(await thisPhone()), loginType: 'Harvo', phoneParam }, options))
}
