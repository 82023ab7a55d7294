import { Keyboard } from '@capacitor/keyboard'
import { isNative, succeeded } from './platform'

/** Browsers have no keyboard event: if the viewport shrinks by more than this, assume that the keyboard is open. */
const smallestKeyboard = 150

export function hideKeyboard() {
  if (isNative) void succeeded(Keyboard.hide())
  else if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

/** Only selects and date inputs need the keyboard's accessory bar, for its Done button. */
const needsBar = 'select, [type^="date"], [type="time"]'

function showBarWhereNeeded({ target }: Event) {
  if (!(target instanceof Element) || !target.matches('input, textarea, select')) return
  void succeeded(Keyboard.setAccessoryBarVisible({ isVisible: target.matches(needsBar) }))
}

/** Web views don't scroll a field out from behind the keyboard if it is inside a scroll container. */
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
