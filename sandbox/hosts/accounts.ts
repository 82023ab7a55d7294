import { Refusal, type Host, type Request } from '../endpoint.ts'
import { memberTokens } from '../session.ts'
import { signIn } from '../world/devices.ts'
import { isGuest } from '../world/people.ts'
import { findByPhone } from '../world/world.ts'

function login(request: Request) {
  const { world, codes, device, text } = request
  const password = text('phoneParam.password')
  const person = findByPhone(world, text('phoneParam.phoneAccount'))
  if (!person) throw new Refusal(401008, '帳號不存在')
  // A guest has no password: the SMS code that was just checked takes its place.
  const welcome = isGuest(person) ? codes.redeem(person.phone, password) : person.password === password
  if (!welcome) throw new Refusal(401000, '密碼錯誤')
  signIn(world, device, person)
  return memberTokens(request, device, person)
}

/** The member-account service. */
export const accounts: Host = {
  base: '/api',
  patch: ['POST'],
  routes: [
    {
      method: 'POST',
      path: '/ServiceAccountSet/Login',
      scheme: 'CommunityUser',
      body: {
        loginType: 'text',
        device: 'text',
        model: 'text',
        uuid: 'text',
        'phoneParam.phoneAccount': 'text',
        'phoneParam.password': 'text',
      },
      answer: login,
    },
  ],
}
