import { randomBytes, randomInt } from 'node:crypto'
import { Refusal } from './endpoint.ts'

/** Steps that end with an SMS code, in the words that the page shows. */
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
const tooOften: Partial<Record<Purpose, number>> = { 驗證手機: 406001, 更換手機: 401004, '交易 PIN 碼': 429002 }

const ticket = () => randomBytes(24).toString('base64url')

/** One-time codes: sends them to the sandbox's own page and checks what a person typed. */
export class Codes {
  sent: Sent[] = []
  #pending = new Map<string, Pending>()
  #passes = new Map<string, string>()

  /** Sends a code and gives the token with which it is checked. */
  send(phone: string, purpose: Purpose) {
    const recent = this.sent.filter((sent) => sent.phone === phone && sent.sentAt > Date.now() - 3 * minutes)
    if (recent.length >= mostInThreeMinutes) {
      throw new Refusal(tooOften[purpose] ?? 429001, '驗證碼發送過於頻繁，請稍後再試')
    }
    const sent = { phone, purpose, code: String(randomInt(1_000_000)).padStart(6, '0'), sentAt: Date.now() }
    this.sent = [...this.sent, sent].slice(-50)
    return this.#keep({ ...sent, failures: 0 })
  }

  /** Checks a code. A token serves one try; after a wrong code the answer brings the token for the next one. */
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

  /** A pass for the step that may follow a checked code, such as setting a password. */
  pass(step: string, phone: string, pass = ticket()) {
    this.#passes.set(`${step} ${pass}`, phone)
    return pass
  }

  /** The phone number that a pass was given for; none when it is unknown. A pass serves once. */
  redeem(step: string, pass: string) {
    const phone = this.#passes.get(`${step} ${pass}`)
    this.#passes.delete(`${step} ${pass}`)
    return phone
  }

  #keep(pending: Pending) {
    const token = ticket()
    this.#pending.set(token, pending)
    return token
  }
}

/** The answer of the calls that tell a wrong code by a flag instead of a refusal. */
export function successAnswer(result: ReturnType<Codes['check']>) {
  if (result.outcome === 'expired') throw new Refusal(401009, '驗證碼已過期')
  if (result.outcome === 'right') return { Success: true, FailCount: 0 }
  return { Success: false, FailCount: result.failures, Jwt: result.token }
}
