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
import { dataOf, isFromHost, isRefusal, type ApiResponse } from '@/backend/http'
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

function readFlag(result: FlaggedResult): CodeCheck {
  return { outcome: outcomeOf(result), token: result.Success ? result.VerificationCode : result.Jwt }
}

/**
 * Interprets a response that reports a wrong code with a flag, perhaps in a refusal. Any other refusal means an expired
 * code; no response throws.
 */
export async function readFlaggedCheck(request: Promise<ApiResponse<FlaggedResult>>): Promise<CodeCheck> {
  try {
    const { Data } = await request
    return Data ? readFlag(Data) : { outcome: 'expired' }
  } catch (failure) {
    if (!isFromHost(failure)) throw failure
    const result = failure.data.Data as FlaggedResult | null
    if (failure.status === 200 && result?.Success === false) return readFlag(result)
    return { outcome: isRefusal(failure) ? 'expired' : 'unread' }
  }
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
