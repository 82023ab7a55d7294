import {
  verificationSendSMSAuthenticateForGuest,
  verificationSMSAuthenticateForGuest,
} from '@/backend/endpoints/buyers'
import {
  authenticationSendRegisterVerifictionCode,
  authenticationSendReSetPasswordVerifictionCode,
  authenticationVerifictionCode,
  authenticationVerifictionReSetPasswordCode,
} from '@/backend/endpoints/signIn'
import { dataOf, isRefusal, requireReadable } from '@/backend/http'
import { readCodeCheck, type CodeCheck } from './useSmsCode'

const mostFailures = 3

async function checkGuestCode(Code: string, Jwt: string, Phone: string): Promise<CodeCheck> {
  const answer = await verificationSMSAuthenticateForGuest({ Code, Jwt, Phone, Source: 'DovrinApp' }).then(
    requireReadable,
    (failure: unknown) => {
      if (isRefusal(failure)) return null
      throw failure
    },
  )
  const result = answer?.data.Data
  if (!result) return { outcome: 'expired' }
  if (result.Success) return { outcome: 'right' }
  return { outcome: result.FailCount < mostFailures ? 'wrong' : 'limit', token: result.Jwt }
}

const stepHeader = (step: string, token: string) => ({ RegisterVerificationToken: `${step} ${token}` })

/** The send and check requests for each purpose of an SMS code. */
export const smsCodes = {
  signUp: {
    send: async (phone: string) => dataOf(await authenticationSendRegisterVerifictionCode({ phone })).Token,
    check: (code: string, token: string) =>
      readCodeCheck(authenticationVerifictionCode({ code }, stepHeader('RegisterVerificationToken', token))),
  },
  newPassword: {
    send: async (phone: string) => dataOf(await authenticationSendReSetPasswordVerifictionCode({ phone })).Token,
    check: (code: string, token: string) =>
      readCodeCheck(
        authenticationVerifictionReSetPasswordCode({ code }, stepHeader('ReSetPasswordVerificationToken', token)),
      ),
  },
  guest: {
    send: async (phone: string) => dataOf(await verificationSendSMSAuthenticateForGuest({ Phone: phone })).Jwt,
    check: checkGuestCode,
  },
}
