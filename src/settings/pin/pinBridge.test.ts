/*
 * Checks what a web page is told when it asks for the transaction PIN, and what happens to its
 * window. The PIN gate and the page scripts are mocked while the store is real, so each case sets
 * up store and gate, calls `ask`, and reads the answers from `results`. One window and one store
 * serve all the tests, and are set up again before each.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { memberId } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { raiseInPage } from '@/navigation/browser/pageScripts'
import { startTransactionPinBridge } from './pinBridge'
import { requirePin } from './pinGate'

vi.mock('./pinGate', () => ({ requirePin: vi.fn() }))
// The bridge calls the function it gets back once the gate has answered. The callback is never
// run, so here the page never counts as left.
vi.mock('@/shell/router/views', () => ({ onPageLeft: () => vi.fn() }))
vi.mock('@/backend/session/membership')
vi.mock('@/navigation/browser/pageScripts')

const store = useAppStore()
const controls = { hide: vi.fn(), show: vi.fn(), close: vi.fn() }
const browser = { instanceId: 'one', ...controls } as unknown as BrowserInstance
const ask = (id = '7') => startTransactionPinBridge('one', { memberId: id, site: 'taxi' })
/**
 * Leaves out the ready event, and cuts the window and the event name from each call; payload and
 * site remain.
 */
const results = () =>
  vi
    .mocked(raiseInPage)
    .mock.calls.filter(([, name]) => name === 'AppTransactionPinResult')
    .map((call) => call.slice(2))

beforeEach(() => {
  vi.clearAllMocks()
  // The table below changes the member id and the store, so both are restored here.
  vi.mocked(memberId).mockReturnValue(7)
  Object.assign(store, { loginStatus: true, onLineType: 1 })
  store.addBrowserInstance(browser)
  store.setBrowserShown(browser, true)
})

it.each([
  ['offline', '7', () => (store.onLineType = 0), 'cancel'],
  ['signed out', '7', () => (store.loginStatus = false), 'unlogin'],
  ['a window put aside', '7', () => store.setBrowserShown(browser, false), 'cancel'],
  ['no id in the token', '7', () => vi.mocked(memberId).mockReturnValue(null), 'cancel'],
  ['no member id', '', () => null, 'cancel'],
  ['member id 0', '0', () => null, 'cancel'],
  ['another member', '8', () => null, 'identity_mismatch'],
])('refuses without asking for the PIN: %s', async (_, id, arrange, resultType) => {
  arrange()
  await ask(id)
  // The empty lists show that a refusal neither hides the window nor reaches the PIN gate.
  expect([results(), controls.hide.mock.calls, vi.mocked(requirePin).mock.calls]).toEqual([
    [[{ resultType }, 'taxi']],
    [],
    [],
  ])
})

it('answers two quick requests once, to the site that asked', async () => {
  vi.mocked(requirePin).mockResolvedValue('verified')
  // The first call marks the window as being served before it waits, so the second returns without
  // a message.
  await Promise.all([ask(), ask()])
  expect(results()).toEqual([[{ resultType: 'success' }, 'taxi']])
  expect(controls.show).toHaveBeenCalledOnce()
})

it('closes the window without an answer when the member goes to change the phone', async () => {
  vi.mocked(requirePin).mockResolvedValue('changePhone')
  await ask()
  expect([results(), controls.close.mock.calls.length, controls.show.mock.calls]).toEqual([[], 1, []])
})
