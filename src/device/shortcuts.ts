import type { PluginListenerHandle } from '@capacitor/core'
import { ownPlugin, succeeded } from './platform'

interface ShortcutPlugin {
  /** Also fires for the shortcut that launched the app. */
  addListener(name: 'touched', handler: (shortcut: { key: string }) => void): Promise<PluginListenerHandle>
}

const Shortcuts = ownPlugin<ShortcutPlugin>('AppShortcuts')

/** Listens for home screen quick actions (a long press on the app icon). */
export const onShortcut = (handler: (key: string) => void) =>
  succeeded(Shortcuts.addListener('touched', ({ key }) => handler(key)))
