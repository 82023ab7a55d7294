/** Old web views have none, nor has a page that came without encryption. */
const locks = navigator.locks as LockManager | undefined

/** Longer than any call that renews something. */
const longestWait = 25_000

/** Tabs share what is stored. Work of one name is done by one tab after the other, unless one of them hangs. */
export const inTurn = (name: string, work: () => Promise<void>): Promise<void> =>
  locks?.request(name, { signal: AbortSignal.timeout(longestWait) }, work).catch(work) ?? work()
