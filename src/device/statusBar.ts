import { StatusBar, Style } from '@capacitor/status-bar'
import { isNative, worked } from './platform'

/** "default" writes dark on the app's light ground, "light" white on a dark page. */
export function setStatusBarStyle(style: 'default' | 'light') {
  // the plugin names a style after its ground, not after its text
  if (isNative) void worked(StatusBar.setStyle({ style: style === 'light' ? Style.Dark : Style.Light }))
}
