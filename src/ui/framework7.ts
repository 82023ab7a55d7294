import Framework7 from 'framework7/lite'
import dialog from 'framework7/components/dialog'
import loginScreen from 'framework7/components/login-screen'
import popup from 'framework7/components/popup'
import sheet from 'framework7/components/sheet'
import toast from 'framework7/components/toast'
import Framework7Vue from 'framework7-vue'

import 'framework7/css'
import 'framework7/components/dialog/css'
import 'framework7/components/login-screen/css'
import 'framework7/components/popup/css'
import 'framework7/components/sheet/css'
import 'framework7/components/toast/css'

Framework7.use([dialog, loginScreen, popup, sheet, toast, Framework7Vue])
