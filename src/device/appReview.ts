import { ownPlugin, succeeded } from './platform'

const AppReview = ownPlugin<{ request(): Promise<void> }>('AppReview')

/** Shows the native in-app review prompt; false if it isn't available. */
export const requestReview = () => succeeded(AppReview.request())
