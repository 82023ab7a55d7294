/*
 * Supplies the device part of the central store, which spreads the returned refs into itself. Most
 * of them are plain values that start with a default and are set from outside; only the status bar
 * has a function that also acts on the device.
 */
import { ref } from 'vue'
import { setStatusBarStyle } from '@/device/statusBar'
import { version } from '../../../package.json'

type StatusBarStyle = 'default' | 'light'

/** State of the device and the running app, and its permissions. */
export function deviceState() {
  const releaseDate = ''
  const fontSizeRatio = ref(100)
  const brightnessVal = ref<number | null>(null)
  /** 1 online, 0 offline */
  const onLineType = ref<0 | 1>(1)
  const PushNotificationOpen = ref<boolean | null>(null)
  const GPSPosition = ref<{ lat: number; lon: number } | null>(null)
  const registerDeviceCheck = ref(false)
  const renewDeviceCheck = ref(true)
  const renewDeviceStatus = ref(false)

  const Statusbar = ref<StatusBarStyle>('default')
  // Sets the given style and doesn't switch between the two. Assigning `Statusbar` directly would
  // change the store but not the device's bar.
  function toggleStatusBar(style: StatusBarStyle) {
    Statusbar.value = style
    setStatusBarStyle(style)
  }

  return {
    version,
    releaseDate,
    fontSizeRatio,
    brightnessVal,
    onLineType,
    PushNotificationOpen,
    GPSPosition,
    registerDeviceCheck,
    renewDeviceCheck,
    renewDeviceStatus,
    Statusbar,
    toggleStatusBar,
  }
}
