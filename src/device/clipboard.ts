/*
 * Copies text to the clipboard and tells whether that worked.
 */
import { Clipboard } from '@capacitor/clipboard'
import { succeeded } from './platform'

export const copyText = (text: string) => succeeded(Clipboard.write({ string: text }))
