/*
 * Confirms a member's phone number or email address by a code. The send routes return a Jwt, which
 * the client brings back together with the code. The purpose text must be the same in codes.send
 * and codes.check, and it keeps the two kinds of confirmation apart.
 */
import { successAnswer } from '../../codes.ts'
import type { Request, Route } from '../../endpoint.ts'

function verifyPhone({ codes, member, text }: Request) {
  const result = codes.check(text('Jwt'), '驗證手機', text('Code'))
  // The number comes from the check's result and not from the Phone field of the request, which is
  // not compared here.
  if (result.outcome === 'right') member.verifiedPhone = result.phone
  return successAnswer(result)
}

function verifyEmail({ codes, member, text }: Request) {
  const result = codes.check(text('Jwt'), '驗證信箱', text('Code'))
  // For this purpose `phone` in the result holds the email address. An earlier choice about mail
  // stays, and a member without one starts with false.
  if (result.outcome === 'right') Object.assign(member, { email: result.phone, mailNotify: member.mailNotify ?? false })
  return successAnswer(result)
}

const scheme = 'CommunityUserToken'

export const verification: Route[] = [
  {
    method: 'POST',
    path: '/Verification/SendSMSAuthenticate',
    scheme,
    body: { Phone: 'text' },
    answer: ({ codes, text }) => ({ Jwt: codes.send(text('Phone'), '驗證手機') }),
  },
  {
    method: 'POST',
    path: '/Verification/SMSAuthenticate',
    scheme,
    body: { Jwt: 'text', Code: 'text', Phone: 'text' },
    answer: verifyPhone,
  },
  {
    method: 'POST',
    path: '/Verification/SendEmailAuthenticate',
    scheme,
    body: { Email: 'text' },
    answer: ({ codes, text }) => ({ Jwt: codes.send(text('Email'), '驗證信箱') }),
  },
  {
    method: 'POST',
    path: '/Verification/EmailAuthenticate',
    scheme,
    body: { Jwt: 'text', Code: 'text', Email: 'text' },
    answer: verifyEmail,
  },
]
