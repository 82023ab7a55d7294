import { setTimeout as wait } from 'node:timers/promises'
import type { BrowserContext, TestInfo } from '@playwright/test'
import { addRecord, endpointOf } from './records.ts'

type Report = (method: string, url: string, control: string) => Promise<void>

/** Repeats each tap at the same place, and records the writes that go out again after the second tap, with its target. */
export async function tapTwice(context: BrowserContext, info: TestInfo) {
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
    const sent = new Map<string, number>()
    let secondTap = { at: -Infinity, control: '' }

    function tapAgain({ clientX, clientY }: MouseEvent) {
      const target = document.elementFromPoint(clientX, clientY)
      if (!target) return
      const control = target.closest('button, a, label') ?? target
      const name = control.ariaLabel ?? control.textContent
      secondTap = { at: now(), control: name.replace(/\s+/g, ' ').trim().slice(0, 30) }
      target.dispatchEvent(
        new PointerEvent('click', {
          ...{ bubbles: true, cancelable: true, composed: true, view: window },
          ...{ clientX, clientY, detail: 2, pointerType: 'touch' },
        }),
      )
    }
    const isByHand = ({ isTrusted, clientX, clientY }: MouseEvent) => isTrusted && (clientX > 0 || clientY > 0)
    addEventListener('click', (tap) => isByHand(tap) && later(() => tapAgain(tap), timeBetweenTaps), true)

    const send = window.fetch.bind(window)
    window.fetch = (address, options) => {
      const { method = 'GET', body } = options ?? {}
      const { url } = new Request(address)
      const key = `${method} ${url} ${typeof body === 'string' ? body : ''}`
      const isRecent = (time = -Infinity) => now() - time < longestGap
      if (method !== 'GET' && isRecent(sent.get(key)) && isRecent(secondTap.at))
        void reportRepeated(method, url, secondTap.control)
      sent.set(key, now())
      return send(address, options)
    }
  })

  return async () => {
    await wait(500) // for what the last tap sends
    // A second tap often undoes the first, so the journey fails. An unexpected failure would restart the worker.
    if (info.status) info.expectedStatus = info.status
  }
}
