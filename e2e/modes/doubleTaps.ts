import { setTimeout as wait } from 'node:timers/promises'
import type { BrowserContext, TestInfo } from '@playwright/test'
import { addRecord, endpointOf } from './records.ts'

type Report = (method: string, url: string, control: string) => Promise<void>

/**
 * Repeats each tap that sends a write, at the same place. Records the writes that go out twice, with the control that was
 * tapped.
 */
export async function tapTwice(context: BrowserContext, info: TestInfo) {
  context.setDefaultTimeout(5000) // for what the second tap has removed
  await context.exposeBinding('reportRepeated', (_, ...[method, url, control]: Parameters<Report>) => {
    const endpoint = endpointOf(method, url)
    if (endpoint) addRecord(info, endpoint, [control])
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

    const sent = new Map<string, { at: number; tap: typeof tap }>()
    const send = window.fetch.bind(window)
    window.fetch = (address, options) => {
      const { method = 'GET', body } = options ?? {}
      const { url } = new Request(address)
      const key = `${method} ${url} ${typeof body === 'string' ? body : ''}`
      const before = sent.get(key)
      if (method !== 'GET') {
        lastWrite = now()
        sent.set(key, { at: lastWrite, tap })
      }
      if (before && isRecent(before) && isRecent(before.tap)) {
        const isByJourney = before.tap !== tap && before.tap.control === tap.control
        if (!isByJourney) void reportRepeated(method, url, before.tap.control)
      }
      return send(address, options)
    }
  })

  return async () => {
    await wait(500) // for what the last tap sends
    // A second tap may undo the first, so that the journey fails. An unexpected failure would restart the worker.
    if (info.status) info.expectedStatus = info.status
  }
}
