/*
 * Guards a member's transaction PIN. Its state is pinStatus: setFirst requires 1, a PIN that is
 * set has 2, and too many wrong tries make it 3. Changing a PIN needs a token from verify;
 * resetting it needs one from checkCode, which follows sendCode. All ways of setting end in set,
 * which makes the PIN usable again.
 */
import { Refusal, type Request, type Route } from '../../endpoint.ts'

const mostFailures = 5

function verify({ codes, member, text }: Request) {
  const { account } = member
  if (member.pinStatus !== 2) throw new Refusal(401017, '交易 PIN 碼已失效')
  // A right PIN clears the count, so only wrong tries in a row add up to the limit.
  if (account.pin === text('TransactionPin')) {
    account.wrongPins = 0
    return { Token: codes.pass('TransactionPinVerifiedToken', member.id) }
  }
  account.wrongPins += 1
  // Wrong tries one to four answer with their count. The fifth blocks the PIN, after which even
  // the right one is refused until a new one is set.
  if (account.wrongPins < mostFailures) throw new Refusal(401016, '交易 PIN 碼錯誤', { FailCount: account.wrongPins })
  member.pinStatus = 3
  throw new Refusal(401017, '交易 PIN 碼已失效')
}

function set({ member, text }: Request) {
  if (!/^\d{6}$/.test(text('TransactionPin'))) throw new Refusal(400000, '交易 PIN 碼須為 6 碼數字')
  // The count must return to 0 with the new PIN, or after a block the next single mistake would
  // block it again.
  Object.assign(member.account, { pin: text('TransactionPin'), wrongPins: 0 })
  member.pinStatus = 2
}

function setFirst(request: Request) {
  if (request.member.pinStatus !== 1) throw new Refusal(400000, '交易 PIN 碼已設定')
  set(request)
}

/** Replaces the PIN. Needs the token of the previous step in this header. */
const setWith = (tokenHeader: string) => (request: Request) => {
  const { codes, member, header } = request
  // The header's name is also the purpose of the token, so a token from verify doesn't fit the
  // reset route. Comparing the member's id keeps a token from working for another account.
  if (codes.redeem(tokenHeader, header(tokenHeader)) !== member.id) throw new Refusal(401000, '請重新驗證')
  set(request)
}

function sendCode({ codes, member, text }: Request) {
  if (text('Phone') !== member.phone) throw new Refusal(401013, '與帳號手機號碼不符')
  member.account.pinCode = codes.send(member.phone, '交易 PIN 碼')
}

function checkCode({ codes, member, text }: Request) {
  const result = codes.check(member.account.pinCode, '交易 PIN 碼', text('Code'))
  // Stored before the refusals below, because a failed check may bring a new token that the next
  // try has to use. Without one, the old token is dropped.
  member.account.pinCode = ('token' in result && result.token) || ''
  if (result.outcome === 'expired') throw new Refusal(401015, '驗證碼已過期')
  if (result.outcome === 'wrong') throw new Refusal(401014, '驗證碼錯誤', { FailCount: result.failures })
  if (result.outcome === 'limit') throw new Refusal(401018, '驗證失敗次數已達上限')
  return { Token: codes.pass('SetTransactionPinToken', member.id) }
}

const scheme = 'CommunityUserToken'
const path = '/v3/Account/TransactionPin'
const body = { TransactionPin: 'text' } as const

export const transactionPin: Route[] = [
  { method: 'POST', path: `${path}/Verification`, scheme, body, answer: verify },
  { method: 'POST', path, scheme, body, answer: setFirst },
  { method: 'PUT', path, scheme, body, answer: setWith('TransactionPinVerifiedToken') },
  { method: 'POST', path: `${path}/Reset`, scheme, body, answer: setWith('SetTransactionPinToken') },
  { method: 'POST', path: `${path}/VerificationCode/Send`, scheme, body: { Phone: 'text' }, answer: sendCode },
  { method: 'POST', path: `${path}/VerificationCode/Verification`, scheme, body: { Code: 'text' }, answer: checkCode },
]
