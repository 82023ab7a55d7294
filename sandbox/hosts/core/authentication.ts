/*
 * Handles tokens, signing out and the steps that prove a phone number by SMS. Registration and
 * password reset share one chain: a code is sent, checkCode trades it for a pass to the next step,
 * and provedPhone redeems that pass for the phone number. Each step's token travels in a header
 * behind the step's name, so a token can't be used at the wrong step.
 */
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { memberTokens } from '../../session.ts'
import { signOut } from '../../world/devices.ts'
import { dateText, findByPhone } from '../../world/world.ts'

function refresh(request: Request) {
  const { device, member, tokens, text } = request
  // The access token may have run out, as that is the usual reason to refresh. The route itself is
  // marked lapsed for the same reason.
  const access = tokens.check('member', text('accessToken'), { lapsed: true })
  // Runs before the comparison, so it takes effect even if the request is then refused.
  const pass = tokens.spend('refresh', text('refreshToken'))
  // Both tokens must belong to the signed-in member. A token that isn't found gives undefined and
  // fails too.
  if (access?.member !== member.id || pass?.member !== member.id) throw new Refusal(401000, '請重新登入')
  return memberTokens(request, device, member)
}

function chatToken({ device, member, tokens }: Request) {
  // Issued under the device's code, the same key by which unbind revokes tokens.
  const token = tokens.issue('chat', device.code, member.id)
  return { Token: token.text, ChatUserId: member.id, ExpiredAt: dateText(token.expires) }
}

/**
 * Takes the option first and returns the handler, so the two routes differ only in what signOut is
 * told about households.
 */
const unbind =
  ({ households }: { households: boolean }) =>
  ({ world, tokens, device }: Request) => {
    signOut(world, device, { households })
    tokens.revoke(device.code)
  }

function sendResetCode({ world, codes, text }: Request) {
  // A reset needs an existing account, whereas the route for registration sends its code without
  // this check.
  if (!findByPhone(world, text('phone'))) throw new Refusal(401008, '帳號不存在')
  return { Token: codes.send(text('phone'), '重設密碼') }
}

/** The token in the header RegisterVerificationToken, behind the word that names the step. */
function stepToken({ header }: Request, step: string) {
  // 'ReNewPasswordToken abc' splits into the step and abc. With no second word the token becomes
  // empty text.
  const [word, token = ''] = header('RegisterVerificationToken').split(' ')
  if (word !== step) throw new Refusal(400000, `The header RegisterVerificationToken must begin with ${step}`)
  return token
}

/** The phone number that was proved by an SMS code in the step before. */
export function provedPhone(request: Request, step: string) {
  const phone = request.codes.redeem(step, stepToken(request, step))
  if (!phone) throw new Refusal(401000, '驗證已失效，請重新操作')
  return phone
}

/** Checks the code of one step and gives the token for the next one. */
const checkCode = (purpose: '註冊' | '重設密碼', step: string, next: string) => (request: Request) => {
  // The purpose keeps the two chains apart: a code sent for registration is not checked as one for
  // a password reset.
  const result = request.codes.check(stepToken(request, step), purpose, request.text('code'))
  if (result.outcome === 'expired') throw new Refusal(401009, '驗證碼已過期', { Token: result.token })
  // Carries a token so that the phone can try again. At the limit none is given, and the member
  // has to ask for a new code.
  if (result.outcome === 'wrong') throw new Refusal(400014, '驗證碼錯誤', { Token: result.token })
  if (result.outcome === 'limit') throw new Refusal(400013, '驗證失敗次數已達上限')
  // Stores the proved number under the name of the next step, so later calls needn't send the
  // phone number again.
  return { Token: request.codes.pass(next, result.phone) }
}

function renewPassword(request: Request) {
  const person = findByPhone(request.world, provedPhone(request, 'ReNewPasswordToken'))
  // The account may have been deleted since the code was sent, so the number is looked up afresh.
  if (!person) throw new Refusal(401000, '驗證已失效，請重新操作')
  person.password = request.text('password')
}

/**
 * These two hold names of schemes. Inside the handlers the same words mean the request's device
 * and member.
 */
const device = 'CommunityUser'
const member = 'CommunityUserToken'

export const authentication: Route[] = [
  {
    method: 'GET',
    path: '/Authentication/PhoneAccount/Exist',
    scheme: device,
    query: { phone: 'text' },
    answer: ({ world, text }) => ({ AccountExist: findByPhone(world, text('phone')) !== undefined }),
  },
  {
    method: 'POST',
    path: '/Authentication/RefreshToken',
    scheme: member,
    lapsed: true,
    body: { accessToken: 'text', refreshToken: 'text' },
    answer: refresh,
  },
  {
    method: 'POST',
    path: '/Chat/Token',
    scheme: member,
    answer: chatToken,
  },
  { method: 'POST', path: '/v3/Authentication/Logout', scheme: member, answer: unbind({ households: true }) },
  {
    method: 'DELETE',
    path: '/v4/Authentication/apiLoginRemoveBind',
    scheme: [member, device],
    answer: unbind({ households: false }),
  },
  {
    method: 'POST',
    path: '/Authentication/SendRegisterVerifictionCode',
    scheme: device,
    body: { phone: 'text' },
    answer: ({ codes, text }) => ({ Token: codes.send(text('phone'), '註冊') }),
  },
  {
    method: 'POST',
    path: '/Authentication/VerifictionCode',
    scheme: device,
    body: { code: 'text' },
    answer: checkCode('註冊', 'RegisterVerificationToken', 'SetPasswordVerificationToken'),
  },
  {
    method: 'POST',
    path: '/Authentication/SendReSetPasswordVerifictionCode',
    scheme: device,
    body: { phone: 'text' },
    answer: sendResetCode,
  },
  {
    method: 'POST',
    path: '/Authentication/VerifictionReSetPasswordCode',
    scheme: device,
    body: { code: 'text' },
    answer: checkCode('重設密碼', 'ReSetPasswordVerificationToken', 'ReNewPasswordToken'),
  },
  {
    method: 'POST',
    path: '/Authentication/ReNewPassword',
    scheme: device,
    body: { password: 'text' },
    answer: renewPassword,
  },
  {
    method: 'GET',
    path: '/v3.1/Authentication/DovrinGetECToken',
    scheme: device,
    // The code is tied to the device, not to a member, so it is given without a sign-in too.
    // ServiceAccountId is then empty.
    answer: ({ codes, device }) => ({
      OneTimeCode: codes.pass('storefront', device.code),
      UserInfo: { ServiceAccountId: device.member ?? '' },
    }),
  },
]
