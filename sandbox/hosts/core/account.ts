/*
 * Answers calls about a member's own account: profile, password, phone number, addresses,
 * settings, counts and deletion. Handlers change the member's record in place or throw a Refusal
 * before they change it. A new phone number takes three calls in order: enterPassword gives a
 * pass, sendToNewPhone trades it for an SMS code, and changePhone checks that code. Both address
 * routes store through saveAddress.
 */
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { signOut } from '../../world/devices.ts'
import { coinsOf } from '../../world/enterpriseCoins.ts'
import { pointsOf, usableCoupons } from '../../world/memberLedger.ts'
import { hasOrderNews } from '../../world/orders.ts'
import { isGuest, personalInfo } from '../../world/people.ts'
import { findByPhone } from '../../world/world.ts'
import { stationIn } from '../../world/articles.ts'
import { serviceHistoryIn } from '../../world/serviceHistory.ts'

/**
 * A number that nobody has registered answers false, the same as a full member's number.
 */
function isGuestPhone({ world, text }: Request) {
  const person = findByPhone(world, text('Phone'))
  return { IsGuestMember: person !== undefined && isGuest(person) }
}

/**
 * Throws on a mismatch, so what callers do after it runs only with the right password.
 */
function checkPassword({ member, text }: Request) {
  if (member.password !== text('Password')) throw new Refusal(401002, '密碼錯誤')
}

function changePassword(request: Request) {
  checkPassword(request)
  request.member.password = request.text('NewPassword')
}

/**
 * No old password is asked for, so this is limited to guests. Others have to go through
 * changePassword.
 */
function setFirstPassword({ member, text }: Request) {
  if (!isGuest(member)) throw new Refusal(400000, '此會員已有密碼')
  member.password = text('Password')
}

const passwordStep = 'x-password-validation'

function enterPassword(request: Request) {
  checkPassword(request)
  // The pass is bound to the member's id, which sendToNewPhone compares with the member who is
  // signed in.
  return { Token: request.codes.pass(passwordStep, request.member.id) }
}

function sendToNewPhone({ world, codes, member, header, text }: Request) {
  const pass = header(passwordStep)
  if (codes.redeem(passwordStep, pass) !== member.id) throw new Refusal(403000, '請重新輸入密碼')
  // A resend uses the same token.
  codes.pass(passwordStep, member.id, pass)
  // Checked after the pass is stored again, so a member who typed a taken number can try another
  // without entering the password anew.
  if (findByPhone(world, text('Phone'))) throw new Refusal(401003, '此手機號碼已註冊')
  return { ChangePhoneToken: codes.send(text('Phone'), '更換手機') }
}

function changePhone({ codes, member, text }: Request) {
  const result = codes.check(text('VerificationToken'), '更換手機', text('VerificationCode'))
  if (result.outcome === 'expired') throw new Refusal(400000, '驗證碼已過期')
  // A wrong code is an ordinary answer with the count of failures and a token, whereas an expired
  // one is refused above.
  if (result.outcome !== 'right') return { Success: false, FailCount: result.failures, ChangePhoneToken: result.token }
  // verifiedPhone is cleared together with the change, so that nothing recorded under the old
  // number stays behind.
  Object.assign(member, { phone: result.phone, verifiedPhone: undefined })
  return { Success: true, FailCount: 0 }
}

function setMailNotify({ member, value }: Request) {
  // Null stands for an address that isn't verified, unlike false, which means verified but
  // switched off.
  if (member.mailNotify === null) throw new Refusal(400000, '尚未驗證 E-mail')
  member.mailNotify = value('Enable') === true
}

function deleteAccount({ world, tokens, member }: Request) {
  // Comes first, so a refusal leaves the devices and the account untouched.
  if (hasOrderNews(world, member.id)) throw new Refusal(400020, '尚有進行中的訂單')
  // The filter makes its own array, so the loop keeps its course even if world.devices changes
  // during it. Each device's tokens are revoked as well.
  for (const device of world.devices.filter((device) => device.member === member.id)) {
    signOut(world, device, { households: false })
    tokens.revoke(device.code)
  }
  world.people = world.people.filter((person) => person !== member)
}

/**
 * Serves both as the declared body and as the list of keys that saveAddress stores, so a field
 * added here is accepted and saved at once.
 */
const address = {
  Name: 'text',
  Phone: 'text',
  PostNumber: 'text',
  City: 'text',
  Area: 'text',
  Address: 'text',
  IsDefault: 'number',
} as const

/** Stores an address in place of the one with its id. Only one is the default. */
function saveAddress({ member, number, values }: Request, Id: number) {
  const { account } = member
  const others = account.addresses.filter((other) => other.Id !== Id)
  // Clears the flag on the other addresses only when this one becomes the default. Saving with 0
  // leaves them alone, so there may be no default at all.
  if (number('IsDefault') === 1) for (const other of others) other.IsDefault = 0
  // A negative IsDefault deletes: the address is left out of others and nothing takes its place.
  const saved = number('IsDefault') < 0 ? [] : [{ Id, ...values(...Object.keys(address)) }]
  // Sorting by id puts an edited address back where it was, since it was appended at the end.
  account.addresses = [...others, ...saved].sort((a, b) => a.Id - b.Id)
}

const scheme = 'CommunityUserToken'

export const account: Route[] = [
  { method: 'GET', path: '/Account/PersonalInfo', scheme, answer: ({ member }) => personalInfo(member) },
  {
    method: 'PUT',
    path: '/Account/SetPersonalPostalName',
    scheme,
    body: { Name: 'text' },
    answer: ({ member, text }) => void (member.postalName = text('Name')),
  },
  {
    method: 'PUT',
    path: '/Account/SetPersonalPostalPrivacy',
    scheme,
    body: { Enable: 'flag' },
    // Comparing with true stores a plain boolean whatever the field holds.
    answer: ({ member, value }) => void (member.postalPrivate = value('Enable') === true),
  },
  { method: 'PUT', path: '/Account/SetPersonalMailNotify', scheme, body: { Enable: 'flag' }, answer: setMailNotify },
  {
    method: 'POST',
    path: '/Account/ChangePassword',
    scheme,
    body: { Password: 'text', NewPassword: 'text' },
    answer: changePassword,
  },
  { method: 'GET', path: '/Account/CheckIsGuestMemberByPhone', query: { Phone: 'text' }, answer: isGuestPhone },
  {
    method: 'POST',
    path: '/Account/SetNewPasswordByGuest',
    scheme,
    body: { Password: 'text' },
    answer: setFirstPassword,
  },
  { method: 'POST', path: '/Account/EnterPasswordAgain', scheme, body: { Password: 'text' }, answer: enterPassword },
  { method: 'POST', path: '/Account/VerifyAccountPhone', scheme, body: { Phone: 'text' }, answer: sendToNewPhone },
  {
    method: 'POST',
    path: '/Account/ChangeAccountPhone',
    scheme,
    body: { VerificationCode: 'text', VerificationToken: 'text' },
    answer: changePhone,
  },
  {
    method: 'DELETE',
    path: '/v3.21/Account/DeleteAccountByCheckEcHasProcessOrder',
    scheme,
    answer: deleteAccount,
  },
  { method: 'GET', path: '/Account/GetUserAddress', scheme, answer: ({ member }) => member.account.addresses },
  {
    method: 'POST',
    path: '/Account/RegisterAddress',
    scheme,
    body: address,
    // One above the highest id: with 1 and 3 the new one is 4. The 0 covers an empty list, whose
    // first address gets 1.
    answer: (request) => saveAddress(request, Math.max(0, ...request.member.account.addresses.map(({ Id }) => Id)) + 1),
  },
  {
    method: 'POST',
    path: '/Account/EditRegisterAddress',
    scheme,
    body: { Id: 'number', ...address },
    // An id that the member doesn't have replaces nothing, so the address is added under that id.
    answer: (request) => saveAddress(request, request.number('Id')),
  },
  {
    method: 'GET',
    path: '/Account/GetPersonalFrequentlyUsed',
    scheme,
    query: { FequentlyUsedType: 'text' },
    answer: ({ member, text }) => member.account.frequentlyUsed[text('FequentlyUsedType')] ?? [],
  },
  {
    method: 'PUT',
    path: '/Account/SetPersonalFrequentlyUsed',
    scheme,
    body: { FrequentlyUsedType: 'text', Settings: 'list' },
    // Replaces the whole list of this type and doesn't merge it with the earlier one.
    answer: ({ member, text, value }) =>
      void (member.account.frequentlyUsed[text('FrequentlyUsedType')] = value('Settings')),
  },
  {
    method: 'GET',
    path: '/v3.25/Account/GetServiceAccountInfoCount',
    scheme,
    // Points and coins are added into one number. Favourites come from two lists that hold the
    // entries of many members, so they are joined first and then filtered by member.
    answer: ({ world, member }) => ({
      BonusCount: pointsOf(world, member.id) + coinsOf(world, member.id),
      TicketCount: usableCoupons(world, member.id).length,
      FavoritesCount: [...serviceHistoryIn(world).favourites, ...stationIn(world).saved].filter(
        (entry) => entry.member === member.id,
      ).length,
    }),
  },
  {
    method: 'GET',
    path: '/v3.25/Account/CheckServiceAccountOrdersHasNotReadAndQuotedPrice',
    scheme,
    answer: ({ world, member }) => hasOrderNews(world, member.id),
  },
  {
    method: 'GET',
    path: '/v3.34/Discussion/ShareSettings',
    scheme,
    answer: ({ member }) => member.account.sharing,
  },
  {
    method: 'PUT',
    path: '/v3.34/Discussion/ShareSettings',
    scheme,
    body: {
      HideMemberInformation: 'flag',
      FloorTagNotificationEnabled: 'flag',
      ReplyNotificationEnabled: 'flag',
      ReactNotificationEnabled: 'flag',
    },
    // The keys already present in the stored settings decide what is taken from the body, and the
    // new object replaces the old one whole.
    answer: ({ member, values }) => void (member.account.sharing = values(...Object.keys(member.account.sharing))),
  },
]
