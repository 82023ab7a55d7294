import Framework7 from 'framework7/lite'
import loginScreen from 'framework7/components/login-screen'
import Framework7Vue from 'framework7-vue'
import { modalStack } from './modals/modalStack'

import 'framework7/css'
import 'framework7/components/login-screen/css'
import 'framework7/components/popup/css'
import 'framework7/components/sheet/css'
import './styles.css'

Object.assign(Framework7.prototype, { setColors: () => {} }) // the colours are in the style sheet already
Framework7.use([loginScreen, modalStack, Framework7Vue])
