/** Web Locks are missing in old web views and in insecure contexts. */
const locks = navigator.locks as LockManager | undefined

/** Longer than any token refresh takes, with its second try. */
const longestWait = 55_000

/**
 * Ensures that only one tab uses a single-use token. Runs `work` once this tab holds the lock, another tab has replaced
 * the token, or the wait times out.
 */
export function withTabLock<T>(readToken: () => string | undefined, work: (token?: string) => Promise<T>): Promise<T> {
  const token = readToken()
  if (!locks || !token) return work(token)

  const isSpent = () => readToken() !== token
  const waiting = new AbortController()
  const { signal } = waiting
  addEventListener('storage', () => isSpent() && waiting.abort(), { signal })
  setTimeout(() => waiting.abort(), longestWait)

  return new Promise((resolve) => {
    async function takeTurn() {
      const done = work(token)
      resolve(done)
      await Promise.allSettled([done])
      // The next tab can get the lock before it sees the new token in storage, so a used token's lock is held longer.
      if (isSpent()) await new Promise((release) => setTimeout(release, longestWait))
    }
    locks.request(token, { signal }, takeTurn).catch(() => resolve(work(token)))
  })
}
