/*
 * Asks the back end for a short link to a URL.
 */
import { apiRequest } from '../hosts'

export const shortLink = (query: { url: string }) =>
  apiRequest.device.get<{ ShortLink: string }>('/v3/ShortLink', query)
