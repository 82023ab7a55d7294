import { setTimeout as wait } from 'node:timers/promises'
import type { BrowserContext, Page, TestInfo } from '@playwright/test'
import { addRecord, claim, endpointOf, isRefusal } from './records.ts'

const listeningTime = 3000
const longestSpinner = 15_000

interface State {
  /** What has appeared since the response was lost. */
  messages: string[]
  isWaiting: boolean
}

type Listening = { readState?: () => State }

/** Runs in the app. `isLast` makes later taps do nothing; otherwise they end the listening. */
function startListening(isLast: boolean) {
  const visible = (selector: string) =>
    [...document.querySelectorAll<HTMLElement>(selector)].filter(
      (element) =>
        !element.closest('.page-previous, .device-notice') && element.checkVisibility({ opacityProperty: true }),
    )
  const textOf = (element: HTMLElement) => element.innerText.replace(/\s+/g, ' ').trim()
  const openDialogs = () => visible('dialog[open]:not(.device-spinner, .device-browser), [role=dialog]')
  const notes = () => visible('[role=alert], [role=status]:not(.only-spoken)')

  const dialogsBefore = openDialogs()
  const notesBefore = notes().map(textOf)
  const listening = window as Listening
  listening.readState = () => {
    const dialogs = openDialogs().filter((dialog) => !dialogsBefore.includes(dialog))
    const otherNotes = notes().filter((note) => !dialogs.some((dialog) => dialog.contains(note)))
    return {
      messages: [
        ...dialogs.map((dialog) => textOf(dialog).slice(0, 120)),
        ...otherNotes.map(textOf).filter((text) => !notesBefore.includes(text)),
      ],
      isWaiting: document.querySelector('.device-spinner[open]') !== null,
    }
  }

  function take(event: Event) {
    if (!event.isTrusted) return
    if (!isLast) return delete listening.readState
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  for (const type of ['pointerdown', 'touchstart', 'touchend', 'mousedown', 'click', 'keydown'])
    addEventListener(type, take, { capture: true, passive: false })
}

async function listen(page: Page) {
  const heard = new Set<string>()
  const start = Date.now()
  for (let patience = listeningTime; Date.now() - start < patience; await wait(100)) {
    const state = await page.evaluate(() => (window as Listening).readState?.()).catch(() => undefined)
    if (!state) break
    for (const text of state.messages) if (text) heard.add(text)
    patience = state.isWaiting ? longestSpinner : listeningTime
  }
  return [...heard]
}

/** Playwright can't read or close a page that is about to show another document. */
function holdNavigation(page: Page, until: Promise<unknown>) {
  const goto = page.goto.bind(page)
  const reload = page.reload.bind(page)
  page.goto = (...values) => until.then(() => goto(...values))
  page.reload = (...values) => until.then(() => reload(...values))
}

/**
 * Loses the response of the first successful write that no other journey has lost, and records what the app says. The
 * journey ends there, unless the app sent the write by itself as it started. When it is repeated, it gets further, until
 * it has nothing to lose.
 */
export async function loseOneResponse(context: BrowserContext, info: TestInfo) {
  let hasLost = false
  let listening: Promise<void> | undefined

  async function record(page: Page, endpoint: string, isLast: boolean) {
    addRecord(info, endpoint, await listen(page))
    if (isLast) await page.close()
    else listening = undefined
  }

  async function isLost({ page }: { page: Page }, method: string, url: string, body: string, isLast: boolean) {
    const endpoint = endpointOf(method, url)
    if (listening || !endpoint || isRefusal(body) || !claim(endpoint)) return false
    hasLost = true
    const started = page.evaluate(startListening, isLast).catch(() => {}) // unless the page is just closing
    listening = started.then(() => record(page, endpoint, isLast))
    if (isLast) holdNavigation(page, listening)
    await started
    return true
  }
  await context.exposeBinding('isLost', isLost)

  await context.addInitScript(() => {
    const app = window as unknown as { isLost: (...values: unknown[]) => Promise<boolean> }
    let isTouched = false
    for (const type of ['pointerdown', 'keydown'])
      addEventListener(type, ({ isTrusted }) => (isTouched ||= isTrusted), { capture: true })
    const send = window.fetch.bind(window)
    window.fetch = async (address, options) => {
      const response = await send(address, options)
      const { method = 'GET' } = options ?? {}
      if (method === 'GET' || !response.ok) return response
      const body = await response.clone().text()
      if (await app.isLost(method, response.url, body, isTouched)) throw new TypeError('Failed to fetch')
      return response
    }
  })

  return async () => {
    if (hasLost && info.status) info.expectedStatus = info.status // an unexpected failure would restart the worker
    await listening
  }
}
