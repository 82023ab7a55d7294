import { vi } from 'vitest'
import { ApiFailure, type ApiResponse } from './http'

interface Sent {
  method: string
  /** Relative to /hosts: /core/api/Options?a=1 */
  url: string
  /** Header names are lower case. */
  headers: Record<string, string>
  body: string
  cache?: RequestCache
}
interface Reply {
  status?: number
  body: unknown
}
type Answer = (request: Sent) => Reply | Promise<Reply>

export const success = (Data: unknown) => ({ body: { Status: 1, Data, ErrorMessage: null } })
export const refused = (Code: number, status = 401) => ({
  status,
  body: { Status: 0, ErrorMessage: { Code, Description: '' } },
})

/** What an endpoint that is mocked resolves to. */
export const responseWith = <T>(Data: T): ApiResponse<T> => ({ Data, isWrite: false })

/** What it rejects with if the host refuses with HTTP 200. */
export const refusalWith = (Code = 400000) =>
  new ApiFailure(200, new Headers(), { Status: 0, Data: null, ErrorMessage: { Code, Description: '' } })

/** Mocks `fetch` for unit tests. The first key that the URL's path ends with answers; anything else is a 404. */
export function fakeBackEnd(answers: Record<string, Answer>) {
  const sent: Sent[] = []
  vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
    const request = new Request(address, options)
    const { pathname, search } = new URL(address)
    const call = {
      method: request.method,
      url: pathname.replace('/hosts', '') + search,
      headers: Object.fromEntries(Array.from(request.headers, ([name, value]) => [name.toLowerCase(), value])),
      body: await request.text(),
      cache: options.cache,
    }
    sent.push(call)
    const answer = Object.entries(answers).find(([path]) => pathname.endsWith(path))?.[1]
    const { status = 200, body } = (await answer?.(call)) ?? refused(404000, 404)
    return new Response(typeof body === 'string' ? body : JSON.stringify(body), { status })
  })
  return { sent, to: (path: string) => sent.filter(({ url }) => url.includes(path)) }
}
