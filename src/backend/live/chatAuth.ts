/*
 * Keeps one chat token record in local storage and tells from its expiry whether a new token is
 * due.
 */
import { timeOf } from '@/base/dates'
import { $setLocalStorage, readStored } from '@/base/storage'

/** The chat service's token and the user that it belongs to. */
export interface ChatAuth {
  Token: string
  ChatUserId: string | number
  ExpiredAt: string
}

export const readChatAuth = () => readStored<ChatAuth>('ChatAuth')

export const storeChatAuth = (record: ChatAuth) => $setLocalStorage('ChatAuth', JSON.stringify(record))

export const dropChatAuth = () => localStorage.removeItem('ChatAuth')

export function isChatTokenExpired() {
  const expiry = timeOf(readChatAuth()?.ExpiredAt)
  // NaN compares false with everything, so it needs its own check. A token with 29 seconds left
  // counts as expired too.
  return Number.isNaN(expiry) || expiry - 30_000 < Date.now()
}
