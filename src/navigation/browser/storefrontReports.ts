/*
 * Turns app data into the names and values of storefront reports. The functions share no state.
 * Unknown input becomes 'other' or null, and reportEcWebEvent leaves out parameters without a
 * value, so callers can pass them on unchecked.
 */
import { $firebaseLogEventWithParams } from '@/base/analytics'
import { $mathRandom } from '@/base/data'
import { sanitizeAnalyticsName } from '@/base/formats'
import type { Reaction } from '@/backend/serverDriven'
import { parseAddress } from '@/device/openAddress'

/** The entry point that is reported to the storefront. */
export function getEntryPointFromReaction({ GoogleAnalytics }: Reaction) {
  if (!GoogleAnalytics?.Event) return {}
  // An empty detail is left out altogether, not sent as ''.
  const entryDetail = String(GoogleAnalytics.Value ?? '').slice(0, 100)
  return { entryPoint: sanitizeAnalyticsName(GoogleAnalytics.Event), ...(entryDetail && { entryDetail }) }
}

/** A unique id for each visit to the storefront. */
export const createHandoffId = () => Date.now().toString(36) + $mathRandom().toString(36).slice(2, 8)

/**
 * The order of the checks matters: 'category/-1/123/purchase' and 'category/-1/123' would both
 * pass as 'service_list' if that pattern came first. Only the path counts, so '?step=0' changes
 * nothing.
 */
export function getEcWebPageType(url: string) {
  const path = parseAddress(url)?.pathname.replace(/^\/+|\/+$/g, '')
  if (path === undefined) return 'other'
  if (!path || path === 'home') return 'home'
  if (path.endsWith('/purchase')) return 'purchase'
  if (/^category\/-1\/[^/]+$/.test(path)) return 'service_intro'
  if (/^(serviceList|category\/)/.test(path)) return 'service_list'
  return path.startsWith('member/order') ? 'order' : 'other'
}

export const reportEcWebEvent = (name: string, parameters: Record<string, string | number | null | undefined>) => {
  // Compares with '' instead of testing for truth, which would drop a duration of 0.
  const given = Object.entries(parameters).filter(
    (entry): entry is [string, string | number] => (entry[1] ?? '') !== '',
  )
  return $firebaseLogEventWithParams(name, Object.fromEntries(given))
}

const loginMethods = ['phone', 'google', 'apple', 'register', 'guest_order']

export const normalizeLoginMethod = (method: string) => (loginMethods.includes(method) ? method : null)
