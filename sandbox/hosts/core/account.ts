import { successAnswer } from '../../codes.ts'
import type { Request, Route } from '../../endpoint.ts'
import { isGuest, personalInfo } from '../../world/people.ts'
import { findByPhone } from '../../world/world.ts'

function isGuestPhone({ world, text }: Request) {
  const person = findByPhone(world, text('Phone'))
  return { IsGuestMember: person !== undefined && isGuest(person) }
}

function verifyPhone({ codes, member, text }: Request) {
  const result = codes.check(text('Jwt'), '驗證手機', text('Code'))
  if (result.outcome === 'right') member.verifiedPhone = result.phone
  return successAnswer(result)
}

const scheme = 'CommunityUserToken'

export const account: Route[] = [
  { method: 'GET', path: '/Account/PersonalInfo', scheme, answer: ({ member }) => personalInfo(member) },
  { method: 'GET', path: '/Account/CheckIsGuestMemberByPhone', query: { Phone: 'text' }, answer: isGuestPhone },
  {
    method: 'GET',
    path: '/v3.25/Account/CheckServiceAccountOrdersHasNotReadAndQuotedPrice',
    scheme,
    answer: ({ member }) => member.unreadQuotation,
  },
  {
    method: 'GET',
    path: '/v4/Game/GiftRecord/Unfilled/Exists',
    scheme,
    answer: ({ member }) => ({ AnyUnfilled: member.unfilledGift }),
  },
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
]
