import { Keyboard } from '@capacitor/keyboard'
import { isNative, worked } from './platform'

/** Browsers don't tell; what covers more than this of the window is the keyboard, not a bar. */
const smallestKeyboard = 150

export function hideKeyboard() {
  if (isNative) void worked(Keyboard.hide())
  else if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

export function onKeyboard(handler: (open: boolean) => void) {
  if (isNative) {
    void Keyboard.addListener('keyboardWillShow', () => handler(true))
    void Keyboard.addListener('keyboardWillHide', () => handler(false))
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
