import type { BrowserContext, Page } from '@playwright/test'

interface Call {
  method: string
  url: string
  /** Whether the user has touched the app before. What it sends until then, it sends by itself. */
  isTouched: boolean
  /** Of the response; empty before the request is sent. */
  body: string
}

/** What becomes of a request: undefined if nothing happens to it. */
export type Fate = 'response lost' | 'never answered' | { serverError: string } | undefined

/**
 * Lets `decide` interrupt the app's requests. With the moment "answered", it hears of the writes that have succeeded,
 * and with "sent" of all requests, before they reach the host.
 */
export async function interruptRequests(
  context: BrowserContext,
  moment: 'sent' | 'answered',
  decide: (page: Page, call: Call) => Fate | Promise<Fate>,
) {
  await context.exposeBinding('fateOf', ({ page }, call: Call) => decide(page, call))
  await context.addInitScript((isEarly) => {
    const app = window as unknown as { fateOf: (call: Call) => Promise<Fate> }
    let isTouched = false
    for (const type of ['pointerdown', 'keydown'])
      addEventListener(type, ({ isTrusted }) => (isTouched ||= isTrusted), { capture: true })
    const send = window.fetch.bind(window)
    window.fetch = async (address, options) => {
      const { method = 'GET' } = options ?? {}
      const response = isEarly ? undefined : await send(address, options)
      if (response && (method === 'GET' || !response.ok)) return response
      const { url } = response ?? new Request(address)
      const body = (await response?.clone().text()) ?? ''
      const fate = await app.fateOf({ method, url, isTouched, body })
      if (fate === 'response lost') throw new TypeError('Failed to fetch')
      if (fate === 'never answered') return new Promise<never>(() => {})
      if (fate) return new Response(fate.serverError, { status: 500 })
      return response ?? send(address, options)
    }
  }, moment === 'sent')
}
