import { $firebaseLogEvent } from '@/base/analytics'
import { memberRef } from '@/backend/store/state'

/** Null until the balance has loaded. */
export const bonusPoint = memberRef<string | null>(null)

export const logBarTap = (label: string) => void $firebaseLogEvent('首頁_home', label)
