import { useAppStore } from '@/backend/store/appStore'

/** Also true when only the web view has noticed. */
export const isNetworkOffline = () => !useAppStore().onLineType || !navigator.onLine
