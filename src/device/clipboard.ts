import { Clipboard } from '@capacitor/clipboard'
import { worked } from './platform'

export const copyText = (text: string) => worked(Clipboard.write({ string: text }))
