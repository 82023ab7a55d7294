import { $sleep } from '@/base/data'
import { ApiFailure, LostWrite, sendRequest, type ApiResponse, type HttpRequest, type SecondTry } from './http'
import { useAppStore } from './store/appStore'

type Method = HttpRequest['method']

/** Provides and renews the token for a host's requests. */
export interface TokenSource {
  /** Returns the stored token; throws if the request can't be made without one. */
  read: () => string
  isDue: () => boolean
  renew: () => Promise<unknown>
  /** Identifies who is signed in. A pending request fails if that member signs out. */
  owner?: () => unknown
}

interface Caller {
  token: TokenSource
  /** Builds the auth headers. */
  headers: (token: string) => Record<string, string>
  /** Whether to renew the token and retry once after this error. */
  renewsAfter?: (refusal: ApiFailure) => boolean
}

interface Host<Name extends string> {
  base: string
  /** The auth schemes of this host by name; null for unauthenticated requests. */
  callers: Record<Name, Caller | null>
  /** In milliseconds; 10 seconds if left out. */
  timeout?: number
  /** Methods whose JSON bodies are sent as "application/json-patch+json". */
  patches?: Method[]
  /** Don't send the app version header. */
  versionless?: boolean
}

interface Options extends SecondTry {
  headers?: Record<string, string>
  query?: object
  /** For endpoints without an envelope: the response body, JSON or plain text, is wrapped as `Data`. */
  bare?: boolean | 'text'
  /** In place of the host's timeout. A slow payment needs a long one, or it is reported as failed. */
  timeout?: number
  /** Minimum duration of a successful request, in milliseconds. */
  handleMs?: number
  /** False if a 401000 says more than that the caller's token has run out: it isn't renewed then. */
  renews?: boolean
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
  const sendWithHeaders = <T>({ method, headers, handleMs, ...call }: Call, startTime: number) =>
    sendRequest<T>({
      ...call,
      method,
      base,
      headers: {
        ...(!versionless && { 'x-app-version': useAppStore().version }),
        ...(method !== 'GET' && {
          'Content-Type': patches?.includes(method) ? 'application/json-patch+json' : 'application/json',
        }),
        ...(handleMs && { handleMs: String(handleMs), startTime: String(startTime) }),
        ...headers,
        ...caller?.headers(caller.token.read()),
      },
      timeout: call.timeout ?? timeout,
    })

  async function sendWithToken<T>(
    call: Call,
    { token, renewsAfter }: Caller,
    startTime: number,
    checkOwner: () => void,
  ) {
    async function renew() {
      await settled(token.renew())
      checkOwner()
    }
    if (token.isDue()) await renew()
    const sent = token.read()
    return sendWithHeaders<T>(call, startTime).catch(async (failure: unknown) => {
      if (!(failure instanceof ApiFailure)) throw failure
      checkOwner()
      if (call.renews === false || !renewsAfter?.(failure)) throw failure
      if ([sent, ''].includes(token.read())) await renew() // or another request has renewed it meanwhile
      return sendWithHeaders<T>(call, startTime)
    })
  }

  return async <T>(call: Call) => {
    const startTime = Date.now()
    const owner = caller?.token.owner?.()
    function checkOwner(isWritten = false) {
      if (owner && caller?.token.owner?.() !== owner)
        throw new (isWritten ? LostWrite : Error)('The member has signed out')
    }
    const answer = await (caller
      ? sendWithToken<T>(call, caller, startTime, checkOwner)
      : sendWithHeaders<T>(call, startTime))
    if (call.handleMs) await $sleep(call.handleMs - (Date.now() - startTime))
    checkOwner(answer.isWrite)
    return answer
  }
}

/** Creates a host's client, grouped by auth scheme: `ecRequest.device.get('/Order/GetOrderStatus', { orderId })`. */
export function createClient<Name extends string>(host: Host<Name>) {
  const entries = Object.entries<Caller | null>(host.callers)
  return Object.fromEntries(entries.map(([name, caller]) => [name, methods(sender(host, caller))])) as Record<
    Name,
    ReturnType<typeof methods>
  >
}
