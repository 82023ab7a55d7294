import { closeLayers } from '@/shell/layers'
import { openPageCode } from './targets'

/** The shortcuts of the app's icon on the phone, by the page codes of their targets. */
const codes = new Map([
  ['barcode', 'login'],
  ['bill', 'bill'],
  ['memberCards', 'mCard'],
  ['zoduzavo', 'zoduzavo'],
])

export async function applicationShortcutTouch(shortcut: string) {
  await closeLayers()
  const code = codes.get(shortcut)
  if (code) await openPageCode(code, {}, { from: 'link' })
}
