import Framework7 from 'framework7/lite'
import type { Framework7Plugin } from 'framework7/types'
import loginScreen from 'framework7/components/login-screen'
import Framework7Vue from 'framework7-vue'
import { modalStack } from './modals/modalStack'

import 'framework7/css'
import 'framework7/components/login-screen/css'
import 'framework7/components/popup/css'
import 'framework7/components/sheet/css'
import './styles.css'

interface WithListeners {
  eventsListeners: { click?: ((event: PointerEvent) => unknown)[] } // without a touch screen, there is none
}

/** Safari's clicks have no pointer type. Those of a keyboard have no detail either. */
const isTap = ({ pointerType, detail }: PointerEvent) => (pointerType ? pointerType === 'touch' : detail > 0)

/**
 * Takes the place of framework7's module of this name, which follows links. What is left drops a tap that ends on something
 * else than it began on. After a scroll, it would also drop the next click of a keyboard, a screen reader or `click()`.
 */
const clicks = {
  name: 'clicks',
  on: {
    init(this: WithListeners) {
      const { click = [] } = this.eventsListeners
      this.eventsListeners.click = click.map((drop) => (event) => isTap(event) && drop(event))
    },
  },
} as unknown as Framework7Plugin // the type demands hooks that are optional

Object.assign(Framework7.prototype, { setColors: () => {} }) // the colours are in the style sheet already
Framework7.use([loginScreen, modalStack, clicks, Framework7Vue])
