import { ref } from 'vue'
import { logCrashMessage } from '@/base/crashLog'
import { $isObject, listOf, type SentList } from '@/base/data'
import { withTimeout } from '@/device/timeout'

/** The body of nearly every response: `Status` is 1 on success and anything else on failure. */
export interface ApiEnvelope<T> {
  Status: number
  Data: T | null
  ErrorMessage: { Code: number; Description: string } | null
  /** Set by the app for a body that isn't the host's, such as a gateway's error page. Never treat it as a refusal. */
  unreadable?: true
}

/** What a host answers when it has done what it was asked. Anything else is thrown, also a refusal with HTTP 200. */
export interface ApiResponse<T> {
  Data: T | null
  /** If `Data` turns out to be missing, what was sent has been carried out all the same. */
  isWrite: boolean
}

/** Thrown for an error response, whose envelope is `data`. Network errors and timeouts throw fetch's own error instead. */
export class ApiFailure extends Error {
  constructor(
    readonly status: number,
    readonly headers: Headers,
    readonly data: ApiEnvelope<unknown>,
  ) {
    super(data.ErrorMessage?.Description ?? `HTTP ${status}`)
  }
}

/** Whether the host itself has sent this error: a refusal, or a failure of its own. */
export const isFromHost = (failure: unknown): failure is ApiFailure =>
  failure instanceof ApiFailure && !failure.data.unreadable

/**
 * Whether the host itself said no. A network failure, a gateway's error page and a host that fails say nothing about
 * what was asked. Hosts report their failures by the HTTP status or, with HTTP 200, by a code such as 500001.
 */
export const isRefusal = (failure: unknown): failure is ApiFailure =>
  isFromHost(failure) && failure.status < 500 && Math.floor((errorCode(failure) ?? 0) / 100_000) !== 5

/**
 * Asks a host "may I?", "is it done?" or "is there one?". That has three answers, and each needs its own line: `no` if
 * the host refuses, and `unknown` if it can't be reached or fails.
 */
export const askHost = <T, Yes, No, Unknown>(
  question: Promise<T>,
  answers: { yes: (data: T) => Yes; no: (refusal: ApiFailure) => No; unknown: (failure: unknown) => Unknown },
): Promise<Yes | No | Unknown> =>
  question.then(answers.yes, (failure: unknown) =>
    isRefusal(failure) ? answers.no(failure) : answers.unknown(failure),
  )

/** For `unknown`, where `useAction` or `useLoad` reports the failure. */
export function rethrow(failure: unknown): never {
  throw failure
}

/**
 * Thrown for a write whose response is lost or unreadable: the host may have carried it out all the same, so
 * "please try again" could do it twice. See `retryable` for requests that never throw this.
 */
export class LostWrite extends Error {
  /** The host, or the gateway in front of it, took too long: it may still carry the write out. */
  get isUnderWay() {
    const cause = this.cause as Error | undefined
    return cause instanceof ApiFailure ? cause.status === 504 : cause?.name === 'TimeoutError'
  }
}

/** A gateway that gives up (504, or a 5xx error page) may have passed the request on; one that says 4xx has not. */
const isLost = (failure: unknown) =>
  !(failure instanceof ApiFailure) || failure.status === 504 || (failure.status >= 500 && !!failure.data.unreadable)

export const errorCode = (failure: unknown) =>
  failure instanceof ApiFailure ? (failure.data.ErrorMessage?.Code ?? null) : null

export const isNotFound = (failure: unknown) => Math.floor((errorCode(failure) ?? 0) / 1000) === 404

/** Whether the host refuses the caller's token. With HTTP 200, a 401000 is about what was asked. */
export const isTokenRefused = (failure: unknown) =>
  failure instanceof ApiFailure && failure.status !== 200 && errorCode(failure) === 401000

/** Codes of a failure that the host can't explain. Others, such as 500200, say why nothing was done. */
const unexplained = [null, 500000, 500001]

/**
 * For a write that would count twice: a host that fails may have carried it out before, so its failure counts as a lost
 * response. Returns any other error as it is. Endpoints say `failsLate` instead, and `sendOnce` and `writeOnce` call this.
 */
export const lostIfFailed = (failure: unknown) =>
  isFromHost(failure) && !isRefusal(failure) && unexplained.includes(errorCode(failure))
    ? new LostWrite('The host failed', { cause: failure })
    : failure

/** What the host says to the person, also when it fails, or "". An error's `message` is for logs only. */
export const descriptionOf = (failure: unknown) =>
  (failure instanceof ApiFailure && failure.data.ErrorMessage?.Description) || ''

/** Returns the `Data` of a response that must have some. If it is null, a write was carried out, but its result is lost. */
export function dataOf<T>({ Data, isWrite }: ApiResponse<T>) {
  if (Data === null) throw new (isWrite ? LostWrite : Error)('The answer is empty')
  return Data
}

/** `dataOf` for a list: null is an empty one. */
export const listFrom = <T>({ Data }: ApiResponse<SentList<T>>) => listOf(Data)

// Prevents path traversal: web views resolve "." and ".." even when percent-encoded, so they are encoded twice.
const encode = (value: string | number) =>
  encodeURIComponent(value).replace(/^\.{1,2}$/, (dots) => '%252E'.repeat(dots.length))

/** Ids are numbers in responses and strings in routes: compare them as strings. */
export type Id = string | number

/** Paging parameters. */
export interface Page {
  Offset: number
  MaxCount: number
}

/** Template tag that URL-encodes the inserted values: url`/Orders/${id}`. */
export const url = (texts: TemplateStringsArray, ...values: Id[]) => String.raw({ raw: texts }, ...values.map(encode))

/** What happens if a write is carried out twice. Without either mark, it may book, buy or post twice. */
export interface SecondTry {
  /** Nothing, so after a lost response "please try again" is right: a look-up by POST, a code, a mark as read. */
  retryable?: boolean
  /**
   * It sets the same again, such as a switch or a favourite: after a lost response, or if the host fails, it is sent once
   * more. Name what it sets if the path differs by the value, or a late repeat undoes a newer choice.
   */
  resends?: boolean | string
  /**
   * It may cost money or disarm a home, and a host that fails may have done it before: that counts as a lost response, too.
   */
  failsLate?: boolean
}

export interface HttpRequest extends SecondTry {
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  base: string
  path: string
  /** Arrays become repeated parameters and objects become JSON; null and undefined are left out. */
  query?: object
  /** Strings are sent as they are, forms with their own content type, everything else as JSON. */
  body?: object | string | number
  headers?: Record<string, string>
  /** The response is plain JSON or text, and is wrapped in an envelope here. */
  bare?: boolean | 'text'
  timeout?: number
}

type QueryValue = string | number | boolean | Record<string, unknown> | null | undefined

function addressOf({ base, path, query = {} }: HttpRequest) {
  const pairs = Object.entries(query as Record<string, QueryValue | QueryValue[]>).flatMap(([name, value]) =>
    [value]
      .flat()
      .filter((element) => element !== null && element !== undefined)
      .map((element) => (typeof element === 'object' ? JSON.stringify(element) : element))
      .map((element) => `${encodeURIComponent(name)}=${encodeURIComponent(element)}`),
  )
  const address = base.replace(/\/$/, '') + '/' + path.replace(/^\//, '')
  return pairs.length ? address + (address.includes('?') ? '&' : '?') + pairs.join('&') : address
}

/** Always returns an envelope: an HTML page or an empty body becomes a failure marked `unreadable`. */
function envelopeOf<T>(text: string, bare: HttpRequest['bare']): ApiEnvelope<T> {
  const empty = { Status: 0, Data: null, ErrorMessage: null }
  const unreadable = { ...empty, unreadable: true } as const
  // Some hosts quote the text.
  if (bare === 'text')
    return /^\s*</.test(text) ? unreadable : { ...empty, Status: 1, Data: text.replaceAll('"', '') as T }
  try {
    const body = JSON.parse(text)
    if (bare) return { ...empty, Status: 1, Data: body as T }
    if (!$isObject(body)) return unreadable
    const { Status } = body as { Status?: unknown }
    return { ...(typeof Status === 'number' ? empty : unreadable), ...body }
  } catch {
    return unreadable
  }
}

const isForm = (body: unknown) => body instanceof FormData || body instanceof URLSearchParams

async function send<T>(request: HttpRequest, signal: AbortSignal) {
  const { method, body } = request
  const headers = new Headers(request.headers)
  if (isForm(body)) headers.delete('Content-Type')
  const response = await fetch(addressOf(request), {
    method,
    headers,
    body: isForm(body) || typeof body === 'string' ? (body as BodyInit) : JSON.stringify(body),
    cache: 'no-store',
    signal,
  })
  const data = envelopeOf<T>(await response.text(), response.ok && request.bare)
  // Like a network failure: the host may have done what it was asked.
  if (response.ok && data.unreadable) throw new Error('The response is unreadable')
  if (!response.ok || data.Status !== 1) throw new ApiFailure(response.status, response.headers, data)
  return { Data: data.Data }
}

let held: Promise<unknown> | undefined

/** Lets every request wait: on a slow phone, sending those of the home page takes as long as drawing it. */
export function holdRequests(until: Promise<unknown>) {
  held = until
}

let unanswered = 0

export const isRequesting = () => unanswered > 0

async function attempt<T>({ timeout = 10_000, ...request }: HttpRequest) {
  if (held) await held
  unanswered++
  try {
    return await withTimeout(timeout, (signal) => send<T>(request, signal))
  } catch (failure) {
    // Ids, the query and the server's description are left out: they can hold personal data or secrets.
    const endpoint = request.path
      .replace(/\?.*/s, '')
      .replace(/[^/]+/g, (part) => (/^([a-z]+|v[\d.]+)$/i.test(part) ? part : '*'))
    const reason = failure instanceof ApiFailure ? (errorCode(failure) ?? failure.status) : 'no response'
    logCrashMessage('[request failed]', request.method, endpoint, reason)
    throw failure
  } finally {
    unanswered--
  }
}

/** After this many milliseconds, nobody is kept waiting for a second try. */
const longestFirstTry = 10_000

async function sendAgainIfLost<T>(request: HttpRequest) {
  const start = Date.now()
  try {
    return await attempt<T>(request)
  } catch (failure) {
    const mayBeDone = isLost(failure) || lostIfFailed(failure) instanceof LostWrite
    if (!mayBeDone || Date.now() - start >= longestFirstTry) throw failure
    return await attempt<T>(request).catch((refusal: unknown) => {
      if (isTokenRefused(refusal)) throw refusal
      throw failure // the host may refuse what it has already done, so the first try stays lost
    })
  }
}

/** The last request for each thing that is set. It never rejects. */
const settings = new Map<string, Promise<unknown>>()

/** Waits for an earlier request that sets the same, and for its repeat, which would otherwise undo this one. */
async function sendInTurn<T>(request: HttpRequest) {
  const thing = typeof request.resends === 'string' ? request.resends : request.path
  const answer = (settings.get(thing) ?? Promise.resolve()).then(() => sendAgainIfLost<T>(request))
  settings.set(
    thing,
    answer.catch(() => undefined),
  )
  return answer
}

/** Counts the writes that hosts have carried out. What is `retryable` changes nothing that other pages show. */
export const writes = ref(0)

export async function sendRequest<T>(request: HttpRequest): Promise<ApiResponse<T>> {
  const { method, resends, failsLate, retryable = method === 'GET' } = request
  const isOffline = !navigator.onLine // then it can't have gone out
  try {
    const { Data } = await (resends ? sendInTurn : attempt)<T>(request)
    if (!retryable) writes.value++
    return { Data, isWrite: !retryable }
  } catch (failure) {
    throw retryable || isOffline || !isLost(failure)
      ? failsLate
        ? lostIfFailed(failure)
        : failure
      : new LostWrite('The response was lost', { cause: failure })
  }
}
