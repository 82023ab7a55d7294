/*
 * Shares text or a link and reports a rejection as an outcome instead of throwing.
 */
import { Share } from '@capacitor/share'

type Shared = { outcome: 'shared' | 'cancelled' | 'unavailable' }

/**
 * Browsers reject with an AbortError; the message check covers errors that carry another name.
 */
export const isCancelled = (error: unknown) =>
  error instanceof Error && (error.name === 'AbortError' || error.message === 'Share canceled')

export async function shareContent(content: { text?: string; url?: string }): Promise<Shared> {
  try {
    await Share.share(content)
    return { outcome: 'shared' }
  } catch (error) {
    return { outcome: isCancelled(error) ? 'cancelled' : 'unavailable' }
  }
}
