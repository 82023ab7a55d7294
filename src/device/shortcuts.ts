import type { PluginListenerHandle } from '@capacitor/core'
import { ownPlugin, succeeded } from './platform'

interface ShortcutPlugin {
  /** Also tells of the shortcut that has started the app. */
  addListener(name: 'touched', handler: (shortcut: { key: string }) => void): Promise<PluginListenerHandle>
}

const Shortcuts = ownPlugin<ShortcutPlugin>('AppShortcuts')

/** The shortcuts that the phone offers on a long press on the app's icon. */
export const onShortcut = (handler: (key: string) => void) =>
  succeeded(Shortcuts.addListener('touched', ({ key }) => handler(key)))
