import { AppShortcuts } from '@capawesome/capacitor-app-shortcuts'
import { isNative } from './platform'

/**
 * Listens for home screen quick actions (a long press on the app icon), including the one that launched the app. They
 * are defined in `capacitor.config.ts`.
 */
export function onShortcut(handler: (key: string) => void) {
  if (isNative) void AppShortcuts.addListener('click', ({ shortcutId }) => handler(shortcutId))
}
