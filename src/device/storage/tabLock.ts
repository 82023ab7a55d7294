/** Old web views have none, nor has a page that came without encryption. */
const locks = navigator.locks as LockManager | undefined

/** Longer than any call that renews something. */
const longestWait = 25_000

/**
 * Tabs share what is stored, and so a token that serves once. `work` waits until this tab may spend the token, or reads
 * that another one has, or the other one hangs.
 */
export function withTabLock(
  readToken: () => string | undefined,
  work: (token?: string) => Promise<void>,
): Promise<void> {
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
      // A lock can reach the next tab sooner than what was stored under it, so that of a spent token is kept a while.
      if (isSpent()) await new Promise((release) => setTimeout(release, longestWait))
    }
    locks.request(token, { signal }, takeTurn).catch(() => resolve(work(token)))
  })
}
