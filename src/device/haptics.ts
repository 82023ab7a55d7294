import { Haptics, ImpactStyle } from '@capacitor/haptics'
import { worked } from './platform'

export const tapFeedback = () => worked(Haptics.impact({ style: ImpactStyle.Light }))
