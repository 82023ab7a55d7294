import { InAppReview } from '@capacitor-community/in-app-review'
import { succeeded } from './platform'

/** Shows the native in-app review prompt; false if it isn't available. */
export const requestReview = () => succeeded(InAppReview.requestReview())
