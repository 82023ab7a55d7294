import { $getLocalStorageControl } from './deviceRecord'
import { readStored } from './storage'

interface ProfileInfo {
  pinfo?: { a_uid?: string | number }
}

/** The decoded value of the first query parameter of that name, or null. A broken percent-escape counts as none. */
export function $getURLParameter(name: string, url = location.href) {
  const value = new RegExp(`[?&]${name.replace(/\W/g, '\\$&')}=([^&]*)`).exec(url)?.[1]
  if (value === undefined) return null
  try {
    return decodeURIComponent(value.replaceAll('+', ' '))
  } catch {
    return null
  }
}

/** For values that may be encoded once more. A web address that can be read keeps the escapes of its own values. */
export function decodeAgain(value: string) {
  if (/^https?:\/\//i.test(value)) return value
  try {
    return decodeURIComponent(value)
  } catch {
    return value
  }
}

export const $detectQueryString = (url: string) => /\?.+=/.test(url)

/** The address with more pairs at its end: sites with their own router read them behind the `#`. */
export function addQuery(url: string, pairs: Record<string, string | number | boolean>) {
  const query = Object.entries(pairs).map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
  return `${url}${$detectQueryString(url) ? '&' : '?'}${query.join('&')}`
}

/** What a link may ask of this phone. Links come from outside, so tokens stay out of their reach. */
const sourceValue = (source: string) => {
  if (source === 'code') return $getLocalStorageControl('code')
  return source === 'uid' ? String(readStored<ProfileInfo>('profileInfo')?.pinfo?.a_uid ?? '') : ''
}

/** Replaces the closing `ZQTParam=name:source,…` of a server's link by the values that it asks for. */
export function $exportUrlParam(url: string) {
  const added = ($getURLParameter('ZQTParam', url) ?? '')
    .split(',')
    .map((pair) => pair.split(':'))
    .map(([name = '', source = '']) => ({ name, value: sourceValue(source) }))
    .filter(({ value }) => value)
    .map(({ name, value }) => `&${encodeURIComponent(name)}=${encodeURIComponent(value)}`)
    .join('')
  const [link = ''] = url.split('ZQTParam=')
  if (link.endsWith('?')) return link + added.slice(1)
  return link.includes('?') && link.endsWith('&') ? link.slice(0, -1) + added : link
}
