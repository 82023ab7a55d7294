import { ApiFailure } from '@/backend/http'

/** The lists of votes and meetings report "no rows" with HTTP 400. Pass this to the request's `catch`. */
export function emptyOn400(error: unknown): never[] {
  if (error instanceof ApiFailure && error.status === 400) return []
  throw error
}
