import { ref } from 'vue'
import { setStatusBarStyle } from '@/device/statusBar'
import { version } from '../../../package.json'
import { state } from './state'

type StatusBarStyle = 'default' | 'light'

/** State of the device and the running app, and its permissions. */
export function deviceState() {
  const releaseDate = ''
  const [fontSizeRatio, setFontSizeRatio] = state(100)
  const [brightnessVal, setBrightnessVal] = state<number | null>(null)
  /** 1 online, 0 offline */
  const [onLineType, toggleOnLineType] = state<0 | 1>(1)
  const [PushNotificationOpen, togglePushNotificationOpen] = state<boolean | null>(null)
  const [GPSPosition, setGPSPosition] = state<{ lat: number; lon: number } | null>(null)
  const [registerDeviceCheck, setRegisterDeviceCheck] = state(false)
  const [renewDeviceCheck, setRenewDeviceCheck] = state(true)
  const [renewDeviceStatus, setRenewDeviceStatus] = state(false)

  const Statusbar = ref<StatusBarStyle>('default')
  function toggleStatusBar(style: StatusBarStyle) {
    Statusbar.value = style
    setStatusBarStyle(style)
  }

  return {
    version,
    releaseDate,
    fontSizeRatio,
    setFontSizeRatio,
    brightnessVal,
    setBrightnessVal,
    onLineType,
    toggleOnLineType,
    PushNotificationOpen,
    togglePushNotificationOpen,
    GPSPosition,
    setGPSPosition,
    registerDeviceCheck,
    setRegisterDeviceCheck,
    renewDeviceCheck,
    setRenewDeviceCheck,
    renewDeviceStatus,
    setRenewDeviceStatus,
    Statusbar,
    toggleStatusBar,
  }
}
