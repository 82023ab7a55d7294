import { $firebaseLogEvent } from '@/base/analytics'
import { memberState } from '@/backend/store/state'

/** Null until the balance has loaded. */
export const [bonusPoint, setBonusPoint] = memberState<string | null>(null)

export const logBarTap = (label: string) => void $firebaseLogEvent('首頁_home', label)
