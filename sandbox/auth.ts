import type { IncomingHttpHeaders } from 'node:http'
import type { TokenKind } from './tokens.ts'

/** The auth headers of all hosts, and the kind of token that each one carries. */
const schemes = {
  /** HarvoAuth: CommunityUserToken <member token> */
  CommunityUserToken: 'member',
  /** HarvoAuth: CommunityUserTokenOrAnonymous <member token> */
  CommunityUserTokenOrAnonymous: 'member',
  /** HarvoAuth: CommunityUser <device token> */
  CommunityUser: 'device',
  /** HarvoAuth: Resident <device token> */
  Resident: 'device',
  /** Authorization: Resident <device token> */
  ResidentAuthorization: 'device',
  /** Authorization: <device token> */
  DeviceToken: 'device',
  /** AuthenticationScheme: <this word>, Authorization: Bearer <device token> */
  DovrinDeviceAuthenticationHandler: 'device',
  /** AuthenticationScheme: <this word>, Authorization: Bearer <member token> */
  DovrinMemberAuthenticationHandler: 'member',
  /** AuthenticationScheme: <this word>, Authorization: Bearer <device token> */
  DovrinAppCommunityUserAuthorization: 'device',
  /** Authorization: Bearer <chat token> */
  Bearer: 'chat',
  /** Authorization: ApiKey <key of the service> */
  ApiKey: 'key',
  /** Authorization: App <key of the service> */
  App: 'key',
  /** Authorization: hmac username=…, signature=…; the route checks the signature */
  hmac: 'signature',
} as const satisfies Record<string, TokenKind | 'key' | 'signature'>

export type Scheme = keyof typeof schemes

export const kindOf = (scheme: Scheme) => schemes[scheme]

const isScheme = (word: string): word is Scheme => Object.hasOwn(schemes, word)

/** The scheme and token that a call carries: nothing without an auth header, no scheme when the form is unknown. */
export function readAuth(headers: IncomingHttpHeaders): { scheme?: Scheme; token: string } | undefined {
  const { harvoauth, authenticationscheme, authorization } = headers
  if (harvoauth !== undefined) {
    const [word = '', token = ''] = String(harvoauth).split(' ')
    return { scheme: isScheme(word) && /^CommunityUser|^Resident$/.test(word) ? word : undefined, token }
  }
  if (authorization === undefined) return undefined
  const [word = '', token] = authorization.split(' ')
  if (authenticationscheme !== undefined) {
    const scheme = String(authenticationscheme)
    return { scheme: word === 'Bearer' && isScheme(scheme) ? scheme : undefined, token: token ?? '' }
  }
  if (token === undefined) return { scheme: 'DeviceToken', token: word }
  if (word === 'Resident') return { scheme: 'ResidentAuthorization', token }
  return {
    scheme: word === 'Bearer' || word === 'ApiKey' || word === 'App' || word === 'hmac' ? word : undefined,
    token,
  }
}
