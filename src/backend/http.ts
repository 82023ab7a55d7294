/** The body of nearly every answer: `Status` is 1 on success and anything else on failure. */
export interface ApiEnvelope<T> {
  Status: number
  Data: T | null
  ErrorMessage: { Code: number; Description: string } | null
}

export interface ApiResponse<T> {
  status: number
  headers: Headers
  data: ApiEnvelope<T>
}

/** An answer that is not a success by its HTTP status. Without an answer, the transport's own error is thrown. */
export class ApiFailure extends Error implements ApiResponse<unknown> {
  constructor(
    readonly status: number,
    readonly headers: Headers,
    readonly data: ApiEnvelope<unknown>,
  ) {
    super(data.ErrorMessage?.Description ?? `HTTP ${status}`)
  }
}

export const errorCode = (failure: unknown) =>
  failure instanceof ApiFailure ? (failure.data.ErrorMessage?.Code ?? null) : null

/** Throws an answer that is none of success like a refusal; some hosts say so in the envelope only. */
export function requireSuccess<T>({ status, headers, data }: ApiResponse<T>) {
  if (data.Status !== 1) throw new ApiFailure(status, headers, data)
  return data.Data
}

/** What a successful answer brings. */
export function dataOf<T>(answer: ApiResponse<T>) {
  const data = requireSuccess(answer)
  if (data === null) throw new Error('The answer is empty')
  return data
}

// Web views read an encoded dot as a dot, and two of them as a way up; encoded twice they stay a name that nobody has.
const encode = (value: string | number) =>
  encodeURIComponent(value).replace(/^\.{1,2}$/, (dots) => '%252E'.repeat(dots.length))

/** Pages get ids from answers as numbers, and from their own address as texts. */
export type Id = string | number

/** Which rows of a long list to answer. */
export interface Page {
  Offset: number
  MaxCount: number
}

/** A path or query whose inserted values can't change anything but themselves: url`/Orders/${id}`. */
export const url = (texts: TemplateStringsArray, ...values: Id[]) => String.raw({ raw: texts }, ...values.map(encode))

export interface HttpRequest {
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  base: string
  path: string
  /** Lists become one pair for each of their elements; what is null or undefined is left out. */
  query?: object
  /** A text goes out as it is, forms with their own content type, everything else as JSON. */
  body?: object | string | number
  headers?: Record<string, string>
  /** The host answers without an envelope, in JSON or as a plain text; the answer gets one here. */
  bare?: boolean | 'text'
  timeout?: number
}

function addressOf({ base, path, query = {} }: HttpRequest) {
  const pairs = Object.entries(query as Record<string, string>).flatMap(([name, value]) =>
    [value]
      .flat()
      .filter((element?: string | null) => element !== null && element !== undefined)
      .map((element) => `${encodeURIComponent(name)}=${encodeURIComponent(element)}`),
  )
  const address = base.replace(/\/$/, '') + '/' + path.replace(/^\//, '')
  return pairs.length ? address + (address.includes('?') ? '&' : '?') + pairs.join('&') : address
}

/** Whatever a host sends, callers get an envelope: a page of HTML or an empty body reads as a failure. */
function envelopeOf<T>(text: string, bare: HttpRequest['bare']): ApiEnvelope<T> {
  const failure = { Status: 0, Data: null, ErrorMessage: null }
  // Some hosts put quotes around it.
  if (bare === 'text') return { ...failure, Status: 1, Data: text.replaceAll('"', '') as T }
  try {
    const body = JSON.parse(text) as Partial<ApiEnvelope<T>> | null
    if (!body || typeof body !== 'object') return failure
    return bare ? { ...failure, Status: 1, Data: body as T } : { ...failure, ...body }
  } catch {
    return failure
  }
}

const isForm = (body: unknown) => body instanceof FormData || body instanceof URLSearchParams

export async function sendRequest<T>(request: HttpRequest): Promise<ApiResponse<T>> {
  const { method, body, timeout = 10_000 } = request
  const headers = new Headers(request.headers)
  if (isForm(body)) headers.delete('Content-Type')
  const response = await fetch(addressOf(request), {
    method,
    headers,
    body: isForm(body) || typeof body === 'string' ? (body as BodyInit) : JSON.stringify(body),
    cache: 'no-store',
    signal: AbortSignal.timeout(timeout),
  })
  const data = envelopeOf<T>(await response.text(), response.ok && request.bare)
  if (!response.ok) throw new ApiFailure(response.status, response.headers, data)
  return { status: response.status, headers: response.headers, data }
}
