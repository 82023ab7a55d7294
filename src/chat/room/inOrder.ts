const latest = new Map<string, Promise<unknown>>()

/** Sends the requests of one key one after the other, whichever page they come from. */
export function inOrder<T>(key: string, send: () => Promise<T>) {
  const sent = (latest.get(key) ?? Promise.resolve()).then(send)
  latest.set(
    key,
    sent.catch(() => undefined),
  )
  return sent
}
