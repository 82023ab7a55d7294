/*
 * Drives showSaveLink with a fake toast and a fake f7 event bus, and checks the label, the
 * lifetime and the tap of the link back. A toast that is shown joins `shown` and leaves it on
 * close, while `changes` holds the route listeners that changePage calls. Neither is reset between
 * tests, so each test relies on the next showSaveLink to end the link before it.
 */
import { expect, it, vi } from 'vitest'
import { EnvConfig } from '@/base/env'
import { useAppStore } from '@/backend/store/appStore'
import { showToptip, type Tip } from '@/ui/topTip'
import { Browser } from './browser'
import { showSaveLink } from './referrerToast'

vi.mock('./browser')
vi.mock('@/ui/topTip')

const shown: Tip[] = []
vi.mocked(showToptip).mockImplementation((tip) => {
  shown.push(tip as Tip)
  return { close: () => shown.splice(shown.indexOf(tip as Tip), 1) }
})

const changes = new Set<(route: { name: string }) => void>()
vi.mock('framework7-vue', () => ({
  f7: {
    on: (_: string, handler: () => void) => changes.add(handler),
    off: (_: string, handler: () => void) => changes.delete(handler),
  },
}))
/**
 * Goes through a copy, because a handler that ends the link takes itself out of the set.
 */
const changePage = (name = 'announcementDetail') => [...changes].forEach((handler) => handler({ name }))

const store = useAppStore()
const offered = () => store.inAppLinkRedirect.referrer

it.each([
  [`${EnvConfig.CMSUrl}v3news`, '', '社區情報站'],
  [EnvConfig.MarketUrl, 'null', '市集'],
  [EnvConfig.TaxiUrl, '', '回到上一頁'],
  [EnvConfig.TaxiUrl, '計程車', '計程車'],
  ['https://a.example/', '請重新登入 Dovrin', 'a.example'],
])('names the way back to %s with the title "%s"', (referrer, title, label) => {
  showSaveLink(referrer, title)
  expect(shown.map(({ text }) => text)).toEqual([label])
  expect(changes.size).toBe(1)
})

// The new link starts its own count: the second changePage makes it 1, 'emptyPage' is skipped, and
// the third makes it 2, which ends the link.
it('stays on the page that opens next, goes with it, and starts afresh for another web page', () => {
  showSaveLink('https://a.example/')
  changePage()
  showSaveLink('https://b.example/')
  changePage()
  changePage('emptyPage') // of a screen that has closed
  expect(offered()).toBe('https://b.example/')
  changePage()
  expect([offered(), shown.length, changes.size]).toEqual(['', 0, 0])
})

it('leads back with a tap, and goes when it is closed', () => {
  showSaveLink('https://a.example/')
  shown[0]?.onTap?.()
  expect(Browser).toHaveBeenCalledWith('https://a.example/')
  shown[0]?.onDismiss?.()
  expect([offered(), shown.length]).toEqual(['', 0])
})

it('offers nothing but web pages', () => {
  showSaveLink('javascript:alert(1)')
  expect(offered()).toBe('')
})
