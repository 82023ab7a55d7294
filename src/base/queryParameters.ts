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

const $detectQueryString = (url: string) => /\?.+=/.test(url)

/** Appends query parameters at the very end of a URL, so that sites with a hash router find them after the `#`. */
export function addQuery(url: string, pairs: Record<string, string | number | boolean>) {
  const query = Object.entries(pairs).map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
  return `${url}${$detectQueryString(url) ? '&' : '?'}${query.join('&')}`
}
