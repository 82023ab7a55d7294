/*
 * Locks the screen upright; resolves to false if that fails.
 */
import { ScreenOrientation } from '@capacitor/screen-orientation'
import { succeeded } from './platform'

export const lockPortrait = () => succeeded(ScreenOrientation.lock({ orientation: 'portrait' }))
