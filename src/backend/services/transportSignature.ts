import { hmac } from '@noble/hashes/hmac.js'
import { sha1 } from '@noble/hashes/legacy.js'
import { utf8ToBytes } from '@noble/hashes/utils.js'
import { EnvConfig } from '@/base/env'

/** The auth headers of the public-transport service: an HMAC-SHA1 signature over the request's date. */
export function signTransportRequest(now = new Date()) {
  const date = now.toUTCString()
  const digest = hmac(sha1, utf8ToBytes(EnvConfig.transportAppKey), utf8ToBytes(`x-date: ${date}`))
  const signature = btoa(String.fromCharCode(...digest))
  return {
    Authorization: `hmac username="${EnvConfig.transportAppId}", algorithm="hmac-sha1", headers="x-date", signature="${signature}"`,
    'x-date': date,
  }
}
