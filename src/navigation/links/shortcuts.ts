import { openInMainView } from '@/shell/router/screens'
import { openPageCode } from './targets'

/** The page code of each home screen quick action. */
const codes = new Map([
  ['barcode', 'login'],
  ['bill', 'bill'],
  ['memberCards', 'mCard'],
  ['zoduzavo', 'zoduzavo'],
])

export async function applicationShortcutTouch(shortcut: string) {
  const code = codes.get(shortcut)
  if (code) await openInMainView(() => openPageCode(code, {}, { from: 'link' }))
}
