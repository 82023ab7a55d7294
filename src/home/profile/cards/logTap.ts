/*
 * Logs a tap under one fixed analytics event, with the label as its value, without waiting for the
 * result.
 */
import { $firebaseLogEvent } from '@/base/analytics'

export const logTap = (label: string) => void $firebaseLogEvent('個人頁面', label)
