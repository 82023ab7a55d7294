/*
 * Gets the token for the chat from the back end once and keeps it in the storage. Expiry is a
 * separate question, which the caller has to ask.
 */
import { $setLocalStorage, readStored } from '@/base/storage'
import { main } from './main'

interface ChatAuth {
  Token: string
  ChatUserId: string | number
  ExpiredAt: string
}

const readChatAuth = () => readStored<ChatAuth>('ChatAuth')

export function isChatTokenExpired() {
  // A missing or unreadable date counts as expired, and a valid one does so 30 seconds early.
  const expiry = Date.parse(readChatAuth()?.ExpiredAt ?? '')
  return Number.isNaN(expiry) || expiry - 30_000 < Date.now()
}

/** The stored token, expired or not; a new one when none is stored. */
export async function getChatAuthToken() {
  const stored = readChatAuth()
  if (stored) return stored.Token
  const { data } = await main.post<ChatAuth>('/Chat/Token', { scheme: 'CommunityUserToken' })
  if (!data.Data?.Token) throw new Error('The chat service gave no token')
  $setLocalStorage('ChatAuth', JSON.stringify(data.Data))
  return data.Data.Token
}
