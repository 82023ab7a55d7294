import { Keyboard } from '@capacitor/keyboard'
import { isNative, succeeded } from './platform'

/** Browsers don't tell; what covers more than this of the window is the keyboard, not a bar. */
const smallestKeyboard = 150

export function hideKeyboard() {
  if (isNative) void succeeded(Keyboard.hide())
  else if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

/** Only lists and dates need the bar above the keyboard, whose button ends the choice. */
const needsBar = 'select, [type^="date"], [type="time"]'

function showBarWhereNeeded({ target }: Event) {
  if (!(target instanceof Element) || !target.matches('input, textarea, select')) return
  void succeeded(Keyboard.setAccessoryBarVisible({ isVisible: target.matches(needsBar) }))
}

/** Web views leave a field behind the keyboard when it stands in a part of the page that scrolls. */
const showField = () => document.activeElement?.scrollIntoView({ block: 'center' })

export function onKeyboard(handler: (open: boolean) => void) {
  if (isNative) {
    void Keyboard.addListener('keyboardWillShow', () => handler(true))
    void Keyboard.addListener('keyboardDidShow', showField)
    void Keyboard.addListener('keyboardWillHide', () => handler(false))
    document.addEventListener('touchstart', showBarWhereNeeded, { capture: true, passive: true })
    return
  }
  const view = window.visualViewport
  if (!view) return
  let open = false
  view.addEventListener('resize', () => {
    const covered = window.innerHeight - view.height * view.scale > smallestKeyboard
    if (covered === open) return
    open = covered
    handler(open)
  })
}
