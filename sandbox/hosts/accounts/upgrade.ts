/*
 * Moves a member who signed in with a social account onto a phone account. The routes differ in
 * how they prove the phone and whether they find or create the account, but each move ends in
 * moveTo. That function links the social account, hands over its households, removes the old
 * member and signs in as the phone member. checkPhone tells beforehand what is known about a
 * number, and confirmProfile marks the transfer as ended afterwards.
 */
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { upgradeGift } from '../../world/gifts.ts'
import { isGuest, loginTypes, type Person } from '../../world/people.ts'
import { createLink } from '../../world/socialLinks.ts'
import { findByPhone } from '../../world/world.ts'
import { provedPhone } from '../core/authentication.ts'
import { authenticate, createAccount, finishSignIn, phoneFields, readGender } from './signIn.ts'

/** The signed-in member's own social account. */
function socialAccount({ member }: Request) {
  // Members who came by phone or as visitors have no social account to move.
  if (member.loginType === loginTypes.phone || member.loginType === loginTypes.visitor)
    throw new Refusal(403002, '第三方帳號已綁定')
  // The member's id becomes the user id of the link, by which login later finds the phone account.
  return { type: member.loginType, userId: member.id, email: member.email }
}

function checkPhone(request: Request) {
  const { world, member, text } = request
  const person = findByPhone(world, text('inputPhone'))
  // For a number without an account, all but the second answer are false. The second depends only
  // on the signed-in member's own verified phone.
  return {
    IsHarvoAccount: person !== undefined,
    IsExternalBasicPhoneValidationPhone: member.verifiedPhone === text('inputPhone'),
    IsExternalTypeHasBind: person?.socialLinks.some(({ type }) => type === member.loginType) ?? false,
    IsGuestMember: person !== undefined && isGuest(person),
  }
}

/** Moves the signed-in social account with its households onto a phone account, and signs in there. */
function moveTo(request: Request, person: Person) {
  const { world, tokens, device, member } = request
  const social = socialAccount(request)
  // This check and the one in socialAccount come before the first change here, so a refused move
  // leaves links and households as they were.
  if (person.socialLinks.some(({ type }) => type === social.type)) {
    throw new Refusal(403001, '此手機已綁定過相同第三方帳號')
  }
  person.socialLinks.push(createLink(social))
  // Stays false until confirmProfile sets it.
  person.transferEnded = false
  for (const household of world.households) {
    // The phone account takes the old member's place. If both lived there, the Set removes the
    // double: [social, phone] becomes [phone, phone] and then [phone].
    const residents = household.residents.map((id) => (id === member.id ? person.id : id))
    household.residents = [...new Set(residents)]
  }
  world.people = world.people.filter((other) => other !== member)
  // Comes before finishSignIn, as revoking afterwards could take the new tokens along.
  tokens.revoke(device.code)
  return finishSignIn(request, person)
}

function createAndMove(request: Request, phone: string) {
  // Called only for its refusal. Without it, a member with no social account would leave a new
  // phone account behind before moveTo refused.
  socialAccount(request)
  const { name, email, mailNotify, birthday, gender, height } = request.member
  const password = request.text('password')
  // The profile moves along, but the password is the one just chosen, and the gift counts as not
  // yet received.
  const about = { name, email, mailNotify, birthday, gender, height, password, giftReceived: false }
  return moveTo(request, createAccount(request, phone, about))
}

/** The number in the body, if it counts as proved for the social account. */
function ownPhone({ member, text }: Request) {
  if (member.verifiedPhone !== text('phone')) throw new Refusal(401010, '社群帳號內手機未驗證')
  return text('phone')
}

function moveToGuest(request: Request) {
  const person = findByPhone(request.world, ownPhone(request))
  // This way asks for no password, so an account that isn't a guest's is refused just like an
  // unknown number.
  if (!person || !isGuest(person)) throw new Refusal(401008, '帳號不存在')
  return moveTo(request, person)
}

function renewPassword(request: Request) {
  const person = findByPhone(request.world, provedPhone(request, 'ReNewPasswordToken'))
  if (!person) throw new Refusal(401008, '帳號不存在')
  // The move comes first, so that a refusal in it leaves the old password in force.
  const answer = moveTo(request, person)
  person.password = request.text('password')
  return answer
}

function confirmProfile(request: Request) {
  const { member, text } = request
  // Only the date part of the birthday is kept: '1990-05-01T08:00' becomes '1990-05-01 00:00:00'.
  // A height that is absent, zero or not a number leaves the old one, while an absent gender is
  // stored as empty.
  Object.assign(member, {
    name: text('userName'),
    birthday: `${text('birthday').slice(0, 10)} 00:00:00`,
    gender: readGender(request),
    height: Number(text('height')) || member.height,
    transferEnded: true,
  })
}

const scheme = 'CommunityUserToken'
const registeredPhone = { ...phoneFields, deviceCode: 'text' } as const

export const upgradeRoutes: Route[] = [
  {
    method: 'POST',
    path: '/ServiceAccountSet/CheckInputPhoneInfo',
    scheme,
    body: { inputPhone: 'text' },
    answer: checkPhone,
  },
  {
    method: 'POST',
    path: '/ServiceAccountSet/ServiceAccountTransferToHasPhone',
    scheme,
    body: { ...registeredPhone, phone: 'text', password: 'text' },
    // authenticate runs first, as an argument, so a wrong password stops the call before moveTo
    // starts. For a guest, the password field carries the SMS code.
    answer: (request) => moveTo(request, authenticate(request, request.text('phone'), request.text('password'))),
  },
  {
    method: 'POST',
    path: '/ServiceAccountSet/ServiceAccountTransferToGuestNoPassword',
    scheme,
    body: { ...registeredPhone, phone: 'text' },
    answer: moveToGuest,
  },
  {
    method: 'POST',
    path: '/ServiceAccountSet/ServiceAccountCreateNewPhoneTransfer',
    scheme,
    body: { ...registeredPhone, password: 'text' },
    // The phone comes from an earlier proof here, whereas the next route takes it from the body
    // and compares it with the member's verified phone.
    answer: (request) => createAndMove(request, provedPhone(request, 'SetPasswordVerificationToken')),
  },
  {
    method: 'POST',
    path: '/ServiceAccountSet/ServiceAccountCreateByExternalValidationPhoneTransfer',
    scheme,
    body: { ...registeredPhone, phone: 'text', password: 'text' },
    answer: (request) => createAndMove(request, ownPhone(request)),
  },
  {
    method: 'POST',
    path: '/ServiceAccountSet/ReNewPassword',
    scheme,
    body: { ...phoneFields, password: 'text' },
    answer: renewPassword,
  },
  {
    method: 'POST',
    path: '/ServiceAccountSet/UpdateServiceAccountTransferEndByAccountData',
    scheme,
    body: { userName: 'text', birthday: 'text', gender: 'text?', height: 'text?' },
    answer: confirmProfile,
  },
  {
    method: 'GET',
    path: '/ServiceAccountSet/GetServiceAccountTransferGiftGuid',
    scheme,
    // The answer is the same for each member and doesn't look at giftReceived.
    answer: () => upgradeGift,
  },
]
