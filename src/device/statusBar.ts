import { StatusBar, Style } from '@capacitor/status-bar'
import { isNative, platform, succeeded } from './platform'

/** "default" is dark text for light pages, "light" is white text for dark pages. */
export function setStatusBarStyle(style: 'default' | 'light') {
  if (!isNative) return
  const isLight = style === 'light'
  // the plugin names its styles after the background, not the text
  void succeeded(StatusBar.setStyle({ style: isLight ? Style.Dark : Style.Light }))
  // on Android the page doesn't extend behind the status bar
  if (platform === 'android') void succeeded(StatusBar.setBackgroundColor({ color: isLight ? '#000000' : '#faf9f0' }))
}
