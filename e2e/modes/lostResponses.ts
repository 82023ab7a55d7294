import { mkdirSync } from 'node:fs'
import { setTimeout as wait } from 'node:timers/promises'
import type { BrowserContext, Page, TestInfo } from '@playwright/test'
import { addRecord, endpointOf, folder, hasEarlierRecord, normalise } from './records.ts'

const listeningTime = 3000
const longestSpinner = 15_000

/** Some hosts answer without an envelope. */
const isRefusal = (body: string) => /^\{"Status":(?!1\b|"success")/.test(body)

interface Listener {
  /** What has appeared since the response was lost. */
  readMessages: () => string[]
  isWaiting: () => boolean
}

/** Runs in the app. From now on, the journey's taps do nothing. */
function startListening() {
  const visible = (selector: string) =>
    [...document.querySelectorAll<HTMLElement>(selector)].filter(
      (element) => !element.closest('.page-previous') && element.checkVisibility({ opacityProperty: true }),
    )
  const textOf = (element: HTMLElement) => element.innerText.replace(/\s+/g, ' ').trim()
  const openDialogs = () => visible('dialog[open]:not(.device-spinner), [role=dialog]')
  const notes = () => visible('[role=alert], [role=status]:not(.only-spoken)')

  const dialogsBefore = openDialogs()
  const notesBefore = notes().map(textOf)
  const listener: Listener = {
    readMessages() {
      const dialogs = openDialogs().filter((dialog) => !dialogsBefore.includes(dialog))
      const otherNotes = notes().filter((note) => !dialogs.some((dialog) => dialog.contains(note)))
      return [
        ...dialogs.map((dialog) => textOf(dialog).slice(0, 120)),
        ...otherNotes.map(textOf).filter((text) => text && !notesBefore.includes(text)),
      ]
    },
    isWaiting: () => document.querySelector('.device-spinner[open]') !== null,
  }
  Object.assign(window, listener)

  function ignore(event: Event) {
    if (!event.isTrusted) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  for (const type of ['pointerdown', 'touchstart', 'touchend', 'mousedown', 'click', 'keydown'])
    addEventListener(type, ignore, { capture: true, passive: false })
}

const readState = () => {
  const { readMessages, isWaiting } = window as unknown as Listener
  return { messages: readMessages(), isWaiting: isWaiting() }
}

async function listen(page: Page) {
  const heard = new Set<string>()
  const start = Date.now()
  for (let patience = listeningTime; Date.now() - start < patience; await wait(100)) {
    const state = await page.evaluate(readState).catch(() => undefined)
    if (!state) break // the app has restarted, or the journey has opened another address
    for (const text of state.messages) heard.add(normalise(text))
    patience = state.isWaiting ? longestSpinner : listeningTime
  }
  return [...heard]
}

/** Whether no journey of this run has lost a response of this endpoint yet. */
function claim(endpoint: string) {
  try {
    mkdirSync(`${folder}/${encodeURIComponent(endpoint)}`)
    return true
  } catch {
    return false
  }
}

/**
 * Loses the response of the first successful write that no other journey has lost, and records what the app says. The
 * journey ends there. When it is repeated, it gets further, until it has nothing to lose.
 */
export async function loseOneResponse(context: BrowserContext, info: TestInfo) {
  info.skip(info.repeatEachIndex > 0 && !hasEarlierRecord(info))
  let listening: Promise<void> | undefined

  async function record(page: Page, endpoint: string) {
    addRecord(info, { endpoint, messages: await listen(page) })
    await page.close()
  }

  await context.exposeBinding('isLost', async ({ page }, method: string, url: string, body: string) => {
    const endpoint = endpointOf(method, url)
    if (listening || !endpoint || isRefusal(body) || !claim(endpoint)) return false
    const started = page.evaluate(startListening)
    listening = started.then(() => record(page, endpoint))
    await started
    return true
  })
  await context.addInitScript(() => {
    const { isLost } = window as unknown as { isLost: (...values: string[]) => Promise<boolean> }
    const send = window.fetch.bind(window)
    window.fetch = async (address, options) => {
      const response = await send(address, options)
      const { method = 'GET' } = options ?? {}
      if (method !== 'GET' && response.ok && (await isLost(method, response.url, await response.clone().text())))
        throw new TypeError('Failed to fetch')
      return response
    }
  })

  return async () => {
    await listening
    // An unexpected failure would restart the worker.
    if (listening && info.status) info.expectedStatus = info.status
  }
}
