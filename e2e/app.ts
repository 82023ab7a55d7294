import { expect, type Locator, type Page } from '@playwright/test'

/** Signs a sample person in on the sandbox and hands the app their records, as an earlier start would have left them. */
export async function startAs(page: Page, person: string, address = '/') {
  if (page.url() !== 'about:blank') await page.goto('/sandbox/people') // a running app would only change its page
  const answer = await page.request.post('/sandbox/session', { data: { person } })
  const { localStorage: records } = (await answer.json()) as { localStorage: Record<string, string> }
  const storeRecords = await page.addInitScript((entries) => {
    if (window === top) entries.forEach(([key, text]) => localStorage.setItem(key, text))
  }, Object.entries(records))
  await page.goto(address)
  await storeRecords.dispose()
}

/** Like `startAs`, for a journey that sends pushes. Those that are sent before the app listens are lost. */
export const startWithPushes = (page: Page, person: string, address?: string) =>
  Promise.all([page.waitForResponse('**/sandbox/pushes?*'), startAs(page, person, address)])

/**
 * Runs `work` inside the app, like `page.evaluate`. There it may load the app's own modules, as in
 * `await import('@/shell/logout')`. It sees no variables of the test: pass them as `input`, which travels as JSON.
 */
export function inApp<Result, Input = undefined>(page: Page, work: (input: Input) => Promise<Result>, input?: Input) {
  const source = work.toString().replaceAll(/\bimport\(/g, 'window.appModule(')
  return page.evaluate<Result>(`(${source})(${JSON.stringify(input)})`)
}

/** The host ends the member's session. The app hears of it from its next request. */
export async function expireSession(page: Page) {
  for (const expire of ['member', 'refresh']) await page.request.post('/sandbox/tokens', { data: { expire } })
}

/** The same, once the app has heard of it. */
export async function endSession(page: Page) {
  await expireSession(page)
  await inApp(page, async () => (await import('@/backend/session/tokens')).refreshMemberToken())
}

export const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name })

/** The page in front; framework7 keeps the one before it in the document. */
export const currentPage = (page: Page) => page.locator('.view:not([inert], [inert] *) > .page-current')

/** Without the mouse wheel: while nothing moves, a browser without a screen can put off its events for ever. */
export const scrollToEnd = (box: Locator) => box.evaluate((element) => element.scrollTo(0, element.scrollHeight))

/** Waits until the router accepts the next navigation. */
export const settled = (page: Page) =>
  expect
    .poll(() => inApp(page, async () => (await import('@/shell/router/views')).routerOf('main').allowPageChange))
    .toBe(true)

export async function goBack(page: Page) {
  await settled(page)
  await currentPage(page).getByRole('button', { name: '返回' }).click()
}

export const tab = (page: Page, name: string) => page.getByRole('navigation').getByRole('button', { name })

/** Calls that the sandbox has seen since it was last asked to forget them. */
export async function calls(page: Page, path: string) {
  const answer = await page.request.get('/sandbox/requests')
  const seen = (await answer.json()) as { method: string; path: string; scheme: string; status: number }[]
  return seen.filter((call) => call.path === path)
}

/** Runs an action of a sandbox area, such as the office activating a household. If it sends a push, use `startWithPushes`. */
export async function act(page: Page, action: string, inputs: Record<string, string> = {}) {
  await expect(await page.request.post(`/sandbox/actions/${action}`, { data: inputs })).toBeOK()
}

/** Makes a sandbox host, or with "*" all of them, answer like this: "error", "offline" …; without a fault as usual. */
export const setFault = (page: Page, host: string, fault?: string) =>
  page.request.post('/sandbox/faults', { data: { host, fault } })

/** The host refuses requests to these addresses with HTTP 200. A text that starts with a slash is a path. */
export const refuse = (page: Page, address: string | RegExp, { code = 400000, once = false } = {}) =>
  page.route(
    typeof address === 'string' && address.startsWith('/') ? `**${address}*` : address,
    (route) => route.fulfill({ json: { Status: 0, Data: null, ErrorMessage: { Code: code } } }),
    once ? { times: 1 } : undefined,
  )

/** The host does what it is asked to at this address, but its response is lost. */
export const loseResponse = (page: Page, path: string) =>
  page.route(`**${path}`, (route) => route.fetch().then(() => route.abort()), { times: 1 })

/** The host does what it is asked to at this address, and the network is gone before it can answer. */
export const loseNetwork = (page: Page, path: string) =>
  page.route(
    `**${path}`,
    async (route) => {
      await route.fetch()
      await page.context().setOffline(true)
      await route.abort()
    },
    { times: 1 },
  )

/** The host does what it is asked to at this address, and then fails. Without a status, it says so with HTTP 200. */
export const failAfterwards = (page: Page, path: string, status = 200) =>
  page.route(
    `**${path}`,
    async (route) => {
      await route.fetch()
      const ErrorMessage = { Code: status === 200 ? 500001 : 500000, Description: '系統忙碌中' }
      await route.fulfill({ status, json: { Status: 0, Data: null, ErrorMessage } })
    },
    { times: 1 },
  )

export const refuseOnce = (page: Page, address: string | RegExp, code?: number) =>
  refuse(page, address, { code, once: true })

export const forgetCalls = (page: Page) => page.request.delete('/sandbox/requests')

/** Brings the app back from the background. */
export const returnToApp = (page: Page) => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))

/** Collects uncaught errors of a page outside the test's own browser context; the returned function asserts none. */
export function watchErrors(page: Page) {
  const errors: string[] = []
  page.on('pageerror', (error) => errors.push(error.message))
  return () => expect(errors).toEqual([])
}
