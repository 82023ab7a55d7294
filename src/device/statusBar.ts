import { StatusBar, Style } from '@capacitor/status-bar'
import { isNative, platform, succeeded } from './platform'

/** "default" writes dark on the app's light ground, "light" white on a dark page. */
export function setStatusBarStyle(style: 'default' | 'light') {
  if (!isNative) return
  const isLight = style === 'light'
  // the plugin names a style after its ground, not after its text
  void succeeded(StatusBar.setStyle({ style: isLight ? Style.Dark : Style.Light }))
  // pages of Android phones don't reach behind the bar
  if (platform === 'android') void succeeded(StatusBar.setBackgroundColor({ color: isLight ? '#000000' : '#faf9f0' }))
}
