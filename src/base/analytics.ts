/*
 * Passes events, screens and user data on to the analytics module. Both logging functions end in
 * `$firebaseLogEventWithParams`, so event names are sanitized in one place.
 */
import { analytics } from '@/device/vendors/analytics'
import { sanitizeAnalyticsName } from './formats'

type Parameters = Record<string, string | number>

const eventNames: Record<number, string> = { 1: 'community_tool', 2: 'index', 3: 'notification', 4: 'externalLink' }

/** Logs an analytics event for a user action: a category (or its code, 1 to 4) and a label. */
export function $firebaseLogEvent(nameOrCode: string | number, info?: string | number) {
  // A code without a name is logged as its digits: 2 gives "index", 7 gives "7".
  const name = typeof nameOrCode === 'number' ? (eventNames[nameOrCode] ?? String(nameOrCode)) : nameOrCode
  // Cut to 100 characters. A label of 0 is kept as "0", while a missing or empty one sends no
  // parameter.
  const label = String(info ?? '').slice(0, 100)
  return $firebaseLogEventWithParams(name, label ? { info: label } : {})
}

export const $firebaseLogEventWithParams = (name: string, parameters: Parameters) =>
  analytics.logEvent(sanitizeAnalyticsName(name), parameters)

export const $firebaseSetCurrentScreen = (screen: string) => analytics.setScreen(screen)

export const $firebaseSetUserProperty = (name: string, value: string) => analytics.setUserProperty(name, value)

export const $firebaseSetUserId = (id: string) => analytics.setUserId(id)
