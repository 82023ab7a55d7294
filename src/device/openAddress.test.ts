/*
 * Checks whether an address goes to a browser tab, to the system or nowhere. Spies replace
 * window.open and location.assign, so nothing really opens and their call counts tell the outcome.
 * The second table switches the platform and checks which store page opens.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { openInSystem, openStorePage } from './openAddress'
import * as device from './platform'

// With isNative false, isLocalFile would let through the three rows that have the page's own host
// or the capacitor: scheme.
vi.mock('./platform', async (load) => ({ ...(await load<object>()), isNative: true }))
vi.stubEnv('VITE_IOS_STORE', 'https://apps.apple.com/tw/app/id1')

afterEach(() => vi.restoreAllMocks())

// The URL parser lowercases schemes and hosts and drops leading spaces and line breaks, so the
// split-up script address still has the protocol javascript:. A relative address such as
// settings.html has no base here and fails to parse.
it.each([
  ['https://example.com/a?b=c', 'tab'],
  ['HTTP://example.com/', 'tab'],
  ['tel:0912345678', 'system'],
  ['mailto:help@example.com', 'system'],
  ['market://details?id=a', 'system'],
  ['itms-apps://apps.example.com/a', 'system'],
  ['esunlaunch://pay?id=1', 'system'],
  ['javascript:alert(1)', 'refused'],
  [' java\nscript:alert(1)', 'refused'],
  ['file:///etc/hosts', 'refused'],
  ['data:text/html,<script>alert(1)</script>', 'refused'],
  ['blob:https://example.com/1', 'refused'],
  ['content://contacts/people', 'refused'],
  ['intent://a#Intent;scheme=https;end', 'refused'],
  [`${location.origin}/_capacitor_file_/a.html`, 'refused'],
  [`https://a@${location.hostname.toUpperCase()}:1/`, 'refused'],
  ['capacitor://other/_capacitor_file_/a.html', 'refused'],
  ['settings.html', 'refused'],
])('%s: %s', (address, outcome) => {
  const openTab = vi.spyOn(window, 'open').mockReturnValue(null)
  const handToSystem = vi.spyOn(location, 'assign').mockReturnValue()
  expect(openInSystem(address)).toBe(outcome !== 'refused')
  expect(openTab).toHaveBeenCalledTimes(outcome === 'tab' ? 1 : 0)
  expect(handToSystem).toHaveBeenCalledTimes(outcome === 'system' ? 1 : 0)
})

it.each([
  ['android', 'https://play.google.com/store/apps/details?id=com.dovrin.life&hl=zh_TW'],
  ['ios', 'https://apps.apple.com/tw/app/id1'],
] as const)('an update comes from the store of %s', (platform, page) => {
  Object.assign(device, { platform })
  const openTab = vi.spyOn(window, 'open').mockReturnValue(null)
  openStorePage()
  expect(openTab).toHaveBeenCalledWith(page, '_blank', 'noopener')
})
