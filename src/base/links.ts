import { $getLocalStorageControl } from './deviceRecord'
import { readStored } from './storage'

interface ProfileInfo {
  pinfo?: { a_uid?: string | number }
}

/** The decoded value of the first query parameter with that name; null if it is missing or badly encoded. */
export function $getURLParameter(name: string, url = location.href) {
  const value = new RegExp(`[?&]${name.replace(/\W/g, '\\$&')}=([^&]*)`).exec(url)?.[1]
  if (value === undefined) return null
  try {
    return decodeURIComponent(value.replaceAll('+', ' '))
  } catch {
    return null
  }
}

/** Decodes a value that may be double-encoded. A plain http(s) URL is left alone, so its own escapes survive. */
export function decodeAgain(value: string) {
  if (/^https?:\/\//i.test(value)) return value
  try {
    return decodeURIComponent(value)
  } catch {
    return value
  }
}

export const $detectQueryString = (url: string) => /\?.+=/.test(url)

/** Appends query parameters at the very end of a URL, so that sites with a hash router find them after the `#`. */
export function addQuery(url: string, pairs: Record<string, string | number | boolean>) {
  const query = Object.entries(pairs).map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
  return `${url}${$detectQueryString(url) ? '&' : '?'}${query.join('&')}`
}

/** The values that a link may request. Links are untrusted input, so tokens are never among them. */
const sourceValue = (source: string) => {
  if (source === 'code') return $getLocalStorageControl('code')
  return source === 'uid' ? String(readStored<ProfileInfo>('profileInfo')?.pinfo?.a_uid ?? '') : ''
}

/** Replaces a link's trailing `ZQTParam=name:source,…` with the values that it requests. */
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
