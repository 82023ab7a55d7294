const firstPause = 10_000

/** Repeats a failed request after 10 s, and after each further failure three times as late. */
export function createRetry(request: () => unknown) {
  let pause = firstPause
  let timer: ReturnType<typeof setTimeout>

  const later = () => {
    clearTimeout(timer)
    timer = setTimeout(() => void request(), pause)
    pause *= 3
  }
  const end = () => {
    clearTimeout(timer)
    pause = firstPause
  }
  return { later, end }
}
