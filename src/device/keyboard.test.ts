/*
 * Drives the phone branch of onKeyboard by hand: the mocked plugin files each listener in a map
 * under its event name, and the test calls them from there between real DOM touches and focus.
 */
import { expect, it, vi } from 'vitest'
import { onKeyboard } from './keyboard'

const events = vi.hoisted(() => new Map<string, () => void>())
/**
 * Returns a promise because succeeded calls then on the result.
 */
const showBar = vi.hoisted(() => vi.fn(() => Promise.resolve()))
vi.mock('@capacitor/keyboard', () => ({
  Keyboard: {
    addListener: (name: string, handler: () => void) => events.set(name, handler),
    setAccessoryBarVisible: showBar,
  },
}))
vi.mock('./platform', async (load) => ({ ...(await load<object>()), isNative: true }))

it('shows the field that is typed in, and the bar for choices only', () => {
  document.body.innerHTML = '<input type="date" /><input type="tel" />'
  const [date, phone] = document.querySelectorAll('input')
  const states = vi.fn()
  onKeyboard(states)

  date?.dispatchEvent(new Event('touchstart'))
  expect(showBar).toHaveBeenLastCalledWith({ isVisible: true })
  phone?.dispatchEvent(new Event('touchstart'))
  expect(showBar).toHaveBeenLastCalledWith({ isVisible: false })

  phone?.focus()
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView')
  events.get('keyboardWillShow')?.()
  events.get('keyboardDidShow')?.()
  // contexts holds the this value of each call, so it shows which element was scrolled, and that
  // it happened once.
  expect(scroll.mock.contexts).toEqual([phone])
  events.get('keyboardWillHide')?.()
  expect(states.mock.calls).toEqual([[true], [false]])
})
