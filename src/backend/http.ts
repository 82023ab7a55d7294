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

type QueryValue = string | number | boolean | null | undefined
export type Query = Record<string, QueryValue | QueryValue[]>

export interface HttpRequest {
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  base: string
  path: string
  query?: Query
  /** A text goes out as it is, a record as JSON, a form with its own content type. */
  body?: object | string
  headers?: Record<string, string>
  timeout?: number
}

/** A list becomes one pair for each of its elements. */
function addressOf({ base, path, query = {} }: HttpRequest) {
  const pairs = Object.entries(query).flatMap(([name, value]) =>
    (Array.isArray(value) ? value : [value])
      .filter((element) => element !== null && element !== undefined)
      .map((element) => `${encodeURIComponent(name)}=${encodeURIComponent(element)}`),
  )
  const address = base.replace(/\/$/, '') + '/' + path.replace(/^\//, '')
  return pairs.length ? address + (address.includes('?') ? '&' : '?') + pairs.join('&') : address
}

/** Whatever a host sends, callers get an envelope: a page of HTML or an empty body reads as a failure. */
function envelopeOf<T>(text: string): ApiEnvelope<T> {
  const failure = { Status: 0, Data: null, ErrorMessage: null }
  try {
    const body = JSON.parse(text) as Partial<ApiEnvelope<T>> | null
    return body && typeof body === 'object' ? { ...failure, ...body } : failure
  } catch {
    return failure
  }
}

export async function sendRequest<T>(request: HttpRequest): Promise<ApiResponse<T>> {
  const { method, body, headers, timeout = 10_000 } = request
  const isForm = body instanceof FormData
  const response = await fetch(addressOf(request), {
    method,
    headers: {
      ...(body && !isForm && { 'Content-Type': 'application/json' }),
      ...Object.fromEntries(Object.entries(headers ?? {}).filter(([name]) => !isForm || name !== 'Content-Type')),
    },
    body: isForm || typeof body === 'string' ? body : body && JSON.stringify(body),
    cache: 'no-store',
    signal: AbortSignal.timeout(timeout),
  })
  const data = envelopeOf<T>(await response.text())
  if (!response.ok) throw new ApiFailure(response.status, response.headers, data)
  return { status: response.status, headers: response.headers, data }
}
