import { setTimeout as wait } from 'node:timers/promises'
import type { BrowserContext, TestInfo } from '@playwright/test'
import { addRecord, endpointOf, isRefusal } from './records.ts'

/** `bodies` are those of both responses, null for an error. */
type Report = (method: string, url: string, control: string, bodies: (string | null)[]) => Promise<void>

/** Repeats each tap that sends a write, at the same place. Records what succeeds twice, with the control that was tapped. */
export async function tapTwice(context: BrowserContext, info: TestInfo) {
  context.setDefaultTimeout(5000) // for what the second tap has removed
  await context.exposeBinding('reportRepeated', (_, ...[method, url, control, bodies]: Parameters<Report>) => {
    const endpoint = endpointOf(method, url)
    const succeeded = bodies.every((body) => body !== null && !isRefusal(body))
    if (endpoint && succeeded) addRecord({ titlePath: [...info.titlePath, control] }, endpoint, ['sent twice'])
  })

  await context.addInitScript(() => {
    const timeBetweenTaps = 250
    const longestGap = 1500
    const { reportRepeated } = window as unknown as { reportRepeated: Report }
    // A journey may stop the clock later.
    const later = window.setTimeout.bind(window)
    const now = performance.now.bind(performance)
    const isRecent = ({ at }: { at: number }) => now() - at < longestGap

    let lastWrite = -Infinity
    let tap = { at: -Infinity, control: '' }
    function tapAgain({ clientX, clientY }: MouseEvent) {
      const event = new PointerEvent('click', {
        ...{ bubbles: true, cancelable: true, composed: true, view: window },
        ...{ clientX, clientY, detail: 2, pointerType: 'touch' },
      })
      document.elementFromPoint(clientX, clientY)?.dispatchEvent(event)
    }
    function follow(event: MouseEvent) {
      const { isTrusted, clientX, clientY, target } = event
      if (!isTrusted || !(clientX || clientY) || !(target instanceof Element)) return
      const control = target.closest('button, a, label') ?? target
      const name = control.ariaLabel ?? control.textContent
      tap = { at: now(), control: name.replace(/\s+/g, ' ').trim().slice(0, 30) }
      const { at } = tap
      later(() => lastWrite >= at && tapAgain(event), timeBetweenTaps)
    }
    addEventListener('click', follow, { capture: true })

    const sent = new Map<string, { at: number; tap: typeof tap; body: Promise<string | null> }>()
    const send = window.fetch.bind(window)
    window.fetch = (address, options) => {
      const response = send(address, options)
      const { method = 'GET', body: content } = options ?? {}
      if (method === 'GET') return response
      const { url } = new Request(address)
      const key = `${method} ${url} ${typeof content === 'string' ? content : ''}`
      const body = response.then((answer) => (answer.ok ? answer.clone().text() : null)).catch(() => null)
      const before = sent.get(key)
      lastWrite = now()
      sent.set(key, { at: lastWrite, tap, body })
      const isByJourney = before?.tap !== tap && before?.tap.control === tap.control
      if (before && isRecent(before) && isRecent(before.tap) && !isByJourney)
        void Promise.all([before.body, body]).then((bodies) => reportRepeated(method, url, before.tap.control, bodies))
      return response
    }
  })

  return async () => {
    await wait(500) // for what the last tap sends
    // A second tap may undo the first, so that the journey fails. An unexpected failure would restart the worker.
    if (info.status) info.expectedStatus = info.status
  }
}
