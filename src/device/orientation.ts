import { ScreenOrientation } from '@capacitor/screen-orientation'
import { worked } from './platform'

export const lockPortrait = () => worked(ScreenOrientation.lock({ orientation: 'portrait' }))
