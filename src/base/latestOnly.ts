/**
 * For answers that may come out of order. Call the result before each request: it returns a function that tells whether
 * no other call has followed.
 */
export function latestOnly() {
  let latest = 0
  return () => {
    const own = ++latest
    return () => own === latest
  }
}
