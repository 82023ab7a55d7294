import { ownPlugin, succeeded } from './platform'

const AppReview = ownPlugin<{ request(): Promise<void> }>('AppReview')

/** Asks for a rating inside the app; false where that can't be done. */
export const requestReview = () => succeeded(AppReview.request())
