/** Aborts `work` through its signal after the given time. `AbortSignal.timeout` is missing before iOS 16. */
export async function withTimeout<T>(milliseconds: number, work: (signal: AbortSignal) => Promise<T>) {
  const controller = new AbortController()
  const timer = setTimeout(() => controller.abort(new DOMException('Timed out', 'TimeoutError')), milliseconds)
  try {
    return await work(controller.signal)
  } finally {
    clearTimeout(timer)
  }
}
