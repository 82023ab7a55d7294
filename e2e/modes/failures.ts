import { setTimeout as wait } from 'node:timers/promises'
import type { BrowserContext, Page, TestInfo } from '@playwright/test'
import { addRecord, claim, endpointOf, isRefusal, serverErrorOf } from './records.ts'
import { interruptRequests } from './requests.ts'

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
  const notes = () => visible('[role=alert], [role=status]:not(.only-spoken), .empty-state')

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
  let end = start + listeningTime
  for (; Date.now() < end; await wait(100)) {
    const state = await page.evaluate(() => (window as Listening).readState?.()).catch(() => undefined)
    if (!state) break
    for (const text of state.messages) if (text) heard.add(text)
    // What the app says comes after the spinner.
    if (state.isWaiting) end = Math.min(Date.now(), start + longestSpinner) + listeningTime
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

/** A journey that fails unexpectedly would restart the worker. */
function expectAnyEnd(info: TestInfo) {
  if (info.status) info.expectedStatus = info.status
}

/**
 * Loses the response of the first successful write that no other journey has lost, and records what the app says. The
 * journey ends there, unless the app sent the write by itself as it started. When it is repeated, it gets further, until
 * each endpoint has had its turn.
 */
export async function loseOneResponse(context: BrowserContext, info: TestInfo) {
  let listening: Promise<void> | undefined
  let hasLost = false

  async function record(page: Page, endpoint: string, isLast: boolean) {
    addRecord(info, endpoint, await listen(page))
    if (isLast) await page.close()
    else listening = undefined
  }

  await interruptRequests(context, 'answered', async (page, { method, url, body, isTouched: isLast }) => {
    const endpoint = endpointOf(method, url)
    if (listening || !endpoint || isRefusal(body) || !claim(endpoint)) return undefined
    hasLost = true
    const started = page.evaluate(startListening, isLast).catch(() => {}) // unless the page is just closing
    listening = started.then(() => record(page, endpoint, isLast))
    if (isLast) holdNavigation(page, listening)
    await started
    return 'response lost'
  })

  return async () => {
    if (hasLost) expectAnyEnd(info)
    await listening
  }
}

/** What the app says of any failure, rightly. */
const usualWords = /^(請再試一次 )?發生了些錯誤，別緊張！再試一次！( 取消 再試一次| 確定| 再試一次)?$/

/** After a reload, so long may pass until the app has sent all that it reads. */
const startingTime = 4000

/**
 * Answers an endpoint that no other journey has seen fail with a 500, as often as it is asked, and records what the app
 * claims. After a question, the app is loaded again for the next one of the same page; at a write, the journey ends.
 */
export async function failRequests(context: BrowserContext, info: TestInfo) {
  const failing = { endpoint: '' }
  let work = Promise.resolve()
  let hasFailed = false

  async function record(page: Page, endpoint: string, isWrite: boolean) {
    const messages = await listen(page)
    const claims = messages.filter((text) => !usualWords.test(text))
    const isSilent = isWrite && !messages.length
    addRecord(info, endpoint, claims.length || isSilent ? claims : null)
    if (isWrite) return page.close()
    failing.endpoint = ''
    // Fails if the journey has just ended or gone elsewhere.
    await page.reload({ waitUntil: 'commit', timeout: startingTime }).catch(() => {})
    await wait(startingTime)
    if (!failing.endpoint) await page.close()
  }

  await interruptRequests(context, 'sent', async (page, { method, url, isTouched }) => {
    const endpoint = endpointOf(method, url)
    if (!endpoint) return undefined
    if (endpoint !== failing.endpoint) {
      if (failing.endpoint || !claim(endpoint)) return undefined
      failing.endpoint = endpoint
      if (!hasFailed) info.setTimeout(120_000)
      hasFailed = true
      const started = page.evaluate(startListening, true).catch(() => {}) // unless the page is just closing
      work = Promise.all([work, started.then(() => record(page, endpoint, isTouched && method !== 'GET'))]).then(
        () => {},
      )
      await started
    }
    return { serverError: serverErrorOf(url) }
  })

  return async () => {
    if (hasFailed) expectAnyEnd(info)
    for (let known; known !== work;) await (known = work)
  }
}
