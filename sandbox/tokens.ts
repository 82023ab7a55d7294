import { randomBytes } from 'node:crypto'

export type TokenKind = 'device' | 'member' | 'refresh' | 'chat'

export interface Token {
  text: string
  kind: TokenKind
  /** Code of the device that the token was issued to. */
  device: string
  /** Id of the signed-in member; none on a device token. */
  member?: string
  expires: number
}

const hours = 3_600_000
const lifetimes: Record<TokenKind, number> = {
  device: 720 * hours,
  member: 12 * hours,
  refresh: 2160 * hours,
  chat: 12 * hours,
}

const mostTokens = 1000

const base64url = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url')

// Clients read the payload of a member token. Nobody but the sandbox checks a token, and it does so by looking it up.
function write(kind: TokenKind, expires: number, member?: string) {
  if (kind !== 'member') return randomBytes(kind === 'device' ? 128 : 48).toString('base64')
  const payload = { ServiceAccountAId: member, exp: Math.floor(expires / 1000), jti: randomBytes(8).toString('hex') }
  return [base64url({ alg: 'HS256', typ: 'JWT' }), base64url(payload), randomBytes(32).toString('base64url')].join('.')
}

/** Issues and checks every token of the hosts. */
export class Tokens {
  /** The newest last. */
  issued: Token[] = []

  issue(kind: TokenKind, device: string, member?: string) {
    const expires = Date.now() + lifetimes[kind]
    const token = { text: write(kind, expires, member), kind, device, member, expires }
    this.issued = [...this.issued, token].slice(-mostTokens)
    return token
  }

  /** The owner of a token, unless it is unknown, of another kind, or has run out. */
  check(kind: TokenKind, text: string, { lapsed = false } = {}) {
    const token = this.issued.find((token) => token.text === text)
    return token?.kind === kind && (lapsed || token.expires > Date.now()) ? token : undefined
  }

  /** Like `check`, and the token is worth nothing afterwards. */
  spend(kind: TokenKind, text: string) {
    const token = this.check(kind, text)
    if (token) this.issued = this.issued.filter((other) => other !== token)
    return token
  }

  expire(kind: TokenKind) {
    for (const token of this.issued) if (token.kind === kind) token.expires = 0
  }

  /** Ends a member's tokens on a device. */
  revoke(device: string) {
    this.issued = this.issued.filter((token) => token.device !== device || !token.member)
  }
}
