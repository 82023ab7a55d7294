/*
 * Signs people in by phone and password or by a linked social account, and creates phone accounts.
 * Each way first settles on a person and then ends in finishSignIn, which binds the calling device
 * and answers with member tokens. The steps are exported separately because the upgrade routes
 * combine them in other ways.
 */
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { memberTokens } from '../../session.ts'
import { bind } from '../../world/devices.ts'
import { createPerson, isGuest, type Person } from '../../world/people.ts'
import { findByPhone } from '../../world/world.ts'
import { provedPhone } from '../core/authentication.ts'

export function finishSignIn(request: Request, person: Person) {
  bind(request.device, person)
  return memberTokens(request, request.device, person)
}

/** The owner of a phone account, by its password. */
export function authenticate({ world, codes }: Request, phone: string, password: string) {
  const person = findByPhone(world, phone)
  if (!person) throw new Refusal(401008, '帳號不存在')
  // A guest has no password: the SMS code that was just checked takes its place.
  const welcome = isGuest(person) ? codes.redeem(phone, password) : person.password === password
  // A guest whose SMS code isn't accepted gets the same refusal as a member with a wrong password.
  if (!welcome) throw new Refusal(401000, '密碼錯誤')
  return person
}

export function createAccount({ world }: Request, phone: string, about: Partial<Person>) {
  // Comes before anything is stored, because the id is built from the phone and two accounts with
  // one number would share it.
  if (findByPhone(world, phone)) throw new Refusal(403006, '手機帳號重複註冊')
  // The phone 0912345678 gives the id member-0912345678 and the referral code M345678.
  const [id, referralCode] = [`member-${phone}`, `M${phone.slice(-6)}`]
  // The order decides who wins: the given details replace the blank name and password, but can't
  // replace the id, the referral code or the phone.
  const person = createPerson({ name: '', password: '', ...about, id, referralCode, phone, about: '剛註冊的會員' })
  // The stored person is the same object that is returned, so later changes by a caller reach the
  // world too.
  world.people.push(person)
  return person
}

function login(request: Request) {
  const { world, text } = request
  // Any other login type is treated as a social one and looked up by its user id alone.
  if (text('loginType') === 'Harvo') {
    const person = authenticate(request, text('phoneParam.phoneAccount'), text('phoneParam.password'))
    return finishSignIn(request, person)
  }
  const userId = text('externalParam.userId')
  const person = world.people.find(({ socialLinks }) => socialLinks.some((link) => link.userId === userId))
  if (!person) throw new Refusal(403007, '此社群帳號尚未連結手機會員')
  return finishSignIn(request, person)
}

const genders = ['male', 'female', 'other'] as const
/**
 * An unknown word gives an empty gender rather than a refusal.
 */
export const genderOf = (sent: string): Person['gender'] => genders.find((gender) => gender === sent) ?? ''
export const readGender = ({ text }: Request) => genderOf(text('gender'))

function signUp(request: Request) {
  const { text } = request
  // The body has no phone field: the number comes from the proof made earlier, so a client can't
  // just name one.
  const phone = provedPhone(request, 'SetPasswordVerificationToken')
  // The birthday gets a time of midnight: '1990-05-01' is stored as '1990-05-01 00:00:00'.
  const person = createAccount(request, phone, {
    name: text('userName'),
    postalName: text('recipientName'),
    birthday: `${text('birthday')} 00:00:00`,
    gender: readGender(request),
    password: text('password'),
  })
  return finishSignIn(request, person)
}

const scheme = 'CommunityUser'
/**
 * Bodies that carry these must declare them, or readFields would refuse them as unknown. The const
 * assertion keeps each word a literal, as Fields requires.
 */
export const phoneFields = { device: 'text', model: 'text', uuid: 'text' } as const

export const signInRoutes: Route[] = [
  {
    method: 'POST',
    path: '/ServiceAccountSet/Login',
    scheme,
    body: {
      ...phoneFields,
      loginType: 'text',
      'phoneParam.phoneAccount': 'text?',
      'phoneParam.password': 'text?',
      'externalParam.userId': 'text?',
      originalAccount: 'text?',
    },
    answer: login,
  },
  {
    method: 'POST',
    path: '/ServiceAccountSet/CreateNewPhone',
    scheme,
    body: {
      ...phoneFields,
      deviceCode: 'text',
      password: 'text',
      userName: 'text',
      recipientName: 'text?',
      birthday: 'text',
      gender: 'text',
    },
    answer: signUp,
  },
]
