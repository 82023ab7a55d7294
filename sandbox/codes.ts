import { randomBytes, randomInt } from 'node:crypto'
import { Refusal } from './endpoint.ts'

/** What a code is for, as listed on the sandbox page. */
type Purpose = '註冊' | '重設密碼' | '快速登入' | '驗證手機' | '更換手機' | '驗證信箱' | '交易 PIN 碼'

interface Sent {
  /** Or an e-mail address. */
  phone: string
  purpose: Purpose
  code: string
  sentAt: number
}

interface Pending extends Sent {
  failures: number
}

const minutes = 60_000
const validFor = 10 * minutes
const mostFailures = 3
const mostInThreeMinutes = 5
const tooOften: Partial<Record<Purpose, number>> = {
  驗證手機: 406001,
  快速登入: 406001,
  更換手機: 401004,
  '交易 PIN 碼': 429002,
}

const ticket = () => randomBytes(24).toString('base64url')

/** One-time codes: sends them to the sandbox's own page and checks what a person typed. */
export class Codes {
  sent: Sent[] = []
  /** Refuses to send, as if too many codes had been requested. */
  isLimitReached = false
  #pending = new Map<string, Pending>()
  #passes = new Map<string, string>()

  /** Sends a code and returns the token for checking it. */
  send(phone: string, purpose: Purpose) {
    const recent = this.sent.filter((sent) => sent.phone === phone && sent.sentAt > Date.now() - 3 * minutes)
    if (this.isLimitReached || recent.length >= mostInThreeMinutes) {
      throw new Refusal(tooOften[purpose] ?? 429001, '驗證碼發送過於頻繁，請稍後再試')
    }
    const sent = { phone, purpose, code: String(randomInt(1_000_000)).padStart(6, '0'), sentAt: Date.now() }
    this.sent = [...this.sent, sent].slice(-50)
    return this.#keep({ ...sent, failures: 0 })
  }

  /** A token is valid for one attempt. After a wrong code, the result has the token for the next attempt. */
  check(token: string, purpose: Purpose, code: string) {
    const pending = this.#pending.get(token)
    if (pending?.purpose !== purpose) throw new Refusal(401000, '驗證已失效，請重新操作')
    this.#pending.delete(token)
    const { phone } = pending
    if (Date.now() - pending.sentAt > validFor)
      return { outcome: 'expired', phone, token: this.#keep(pending) } as const
    if (pending.code === code) return { outcome: 'right', phone } as const
    const failures = pending.failures + 1
    if (failures >= mostFailures) return { outcome: 'limit', phone, failures, token: undefined } as const
    return { outcome: 'wrong', phone, failures, token: this.#keep({ ...pending, failures }) } as const
  }

  /** Issues a one-time token for the next step, such as setting a password. */
  pass(step: string, phone: string, pass = ticket()) {
    this.#passes.set(`${step} ${pass}`, phone)
    return pass
  }

  /** Uses up a one-time token, and returns whom it was issued for. */
  redeem(step: string, pass: string) {
    const phone = this.#passes.get(`${step} ${pass}`)
    this.#passes.delete(`${step} ${pass}`)
    return phone
  }

  /** Expires the codes that were sent, and the one-time tokens. */
  expire() {
    for (const pending of this.#pending.values()) pending.sentAt = 0
    this.#passes.clear()
  }

  #keep(pending: Pending) {
    const token = ticket()
    this.#pending.set(token, pending)
    return token
  }
}

/** The response of the endpoints that report a wrong code with a flag instead of an error. */
export function successAnswer(result: ReturnType<Codes['check']>) {
  if (result.outcome === 'expired') throw new Refusal(401009, '驗證碼已過期')
  if (result.outcome === 'right') return { Success: true, FailCount: 0 }
  return { Success: false, FailCount: result.failures, Jwt: result.token }
}
