import { $sleep } from '@/base/data'
import { ApiFailure, sendRequest, type ApiResponse, type HttpRequest } from './http'
import { useAppStore } from './store/appStore'

type Method = HttpRequest['method']

/** A token as the calls of a host use it. */
export interface TokenSource {
  /** As it is stored now; throws when a call without it makes no sense. */
  read: () => string
  isDue: () => boolean
  renew: () => Promise<unknown>
  /** What this owner asked for is no answer for the next one: it fails when somebody else has signed in meanwhile. */
  owner?: () => unknown
}

interface Caller {
  token: TokenSource
  /** The headers that carry the token to this host. */
  headers: (token: string) => Record<string, string>
  /** A refusal after which the token is renewed and the call sent once more. */
  renewsAfter?: (refusal: ApiFailure) => boolean
}

interface Host<Name extends string> {
  base: string
  /** Who may call, by the token that the host wants of them; null for calls without one. */
  callers: Record<Name, Caller | null>
  timeout?: number | ((method: Method, path: string) => number)
  /** Methods whose JSON bodies travel as "application/json-patch+json". */
  patches?: Method[]
  /** The host isn't told the app's version. */
  versionless?: boolean
}

interface Options {
  headers?: Record<string, string>
  query?: object
  /** For endpoints that answer without an envelope: what they answer, JSON or a plain text, becomes its `Data`. */
  bare?: boolean | 'text'
  /** A success comes no earlier than this many milliseconds after the call. */
  handleMs?: number
}

export interface Call extends Options {
  method: Method
  path: string
  body?: object | string | number
}

type Send = <T>(call: Call) => Promise<ApiResponse<T>>

const methods = (send: Send) => {
  const withBody =
    (method: Method) =>
    <T>(path: string, body?: Call['body'], options?: Options) =>
      send<T>({ method, path, body, ...options })
  return {
    send,
    get: <T>(path: string, query?: object, options?: Options) => send<T>({ method: 'GET', path, query, ...options }),
    post: withBody('POST'),
    put: withBody('PUT'),
    patch: withBody('PATCH'),
    delete: withBody('DELETE'),
  }
}

const settled = (promise: Promise<unknown>) => promise.catch(() => undefined)

function sender({ base, timeout, patches, versionless }: Host<string>, caller: Caller | null): Send {
  const sendOnce = <T>({ method, path, query, body, bare, headers, handleMs }: Call, startTime: number) =>
    sendRequest<T>({
      method,
      base,
      path,
      query,
      body,
      bare,
      headers: {
        ...(!versionless && { 'x-app-version': useAppStore().version }),
        ...(method !== 'GET' && {
          'Content-Type': patches?.includes(method) ? 'application/json-patch+json' : 'application/json',
        }),
        ...(handleMs && { handleMs: String(handleMs), startTime: String(startTime) }),
        ...headers,
        ...caller?.headers(caller.token.read()),
      },
      timeout: typeof timeout === 'function' ? timeout(method, path) : timeout,
    })

  async function sendWithToken<T>(call: Call, { token, renewsAfter }: Caller, startTime: number) {
    const owner = token.owner?.()
    if (token.isDue()) await settled(token.renew())
    const answer = await sendOnce<T>(call, startTime).catch(async (failure: unknown) => {
      if (!(failure instanceof ApiFailure) || !renewsAfter?.(failure)) throw failure
      await settled(token.renew())
      return sendOnce<T>(call, startTime)
    })
    if (token.owner?.() !== owner) throw new Error('The member has signed out')
    return answer
  }

  return async <T>(call: Call) => {
    const startTime = Date.now()
    const answer = await (caller ? sendWithToken<T>(call, caller, startTime) : sendOnce<T>(call, startTime))
    if (call.handleMs) await $sleep(call.handleMs - (Date.now() - startTime))
    return answer
  }
}

/** The calls of one host, by who makes them: `ecRequest.device.get('/Order/GetOrderStatus', { orderId })`. */
export function createClient<Name extends string>(host: Host<Name>) {
  const entries = Object.entries<Caller | null>(host.callers)
  return Object.fromEntries(entries.map(([name, caller]) => [name, methods(sender(host, caller))])) as Record<
    Name,
    ReturnType<typeof methods>
  >
}
