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
import { verificationSendSMSAuthenticate, verificationSMSAuthenticate } from '@/backend/endpoints/verification'
import { dataOf, isRefusal, requireReadable, type ApiResponse } from '@/backend/http'
import { expiredIfLost, readCodeCheck, type CodeCheck } from './useSmsCode'

const mostFailures = 3

interface FlaggedResult {
  Success: boolean
  FailCount: number
  Jwt?: string
  VerificationCode?: string
}

export function outcomeOf({ Success, FailCount }: FlaggedResult): CodeCheck['outcome'] {
  if (Success) return 'right'
  return FailCount >= mostFailures ? 'limit' : 'wrong'
}

/** Interprets a response that reports a wrong code with a flag. A refusal means an expired code; other failures throw. */
export async function readFlaggedCheck(request: Promise<ApiResponse<FlaggedResult>>): Promise<CodeCheck> {
  const answer = await request.then(requireReadable, (failure: unknown) => {
    if (isRefusal(failure)) return null
    throw failure
  })
  const result = answer?.data.Data
  if (!result || (result.Success && answer.data.Status !== 1)) return { outcome: 'expired' }
  return { outcome: outcomeOf(result), token: result.Success ? result.VerificationCode : result.Jwt }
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
    check: (Code: string, Jwt: string, Phone: string) =>
      readFlaggedCheck(verificationSMSAuthenticateForGuest({ Code, Jwt, Phone, Source: 'DovrinApp' })).catch(
        expiredIfLost,
      ),
  },
  member: {
    send: async (phone: string) => dataOf(await verificationSendSMSAuthenticate({ Phone: phone })).Jwt,
    check: (Code: string, Jwt: string, Phone: string) =>
      readFlaggedCheck(verificationSMSAuthenticate({ Jwt, Code, Phone })),
  },
}
