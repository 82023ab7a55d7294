const firstPause = 10_000

/**
 * Repeats a failed request after 10 s, and after each further failure three times as late. Call `later` after every
 * failure: one by hand, in between, changes nothing.
 */
export function createRetry(request: () => unknown) {
  let pause = firstPause
  let timer: ReturnType<typeof setTimeout> | undefined

  function repeat() {
    timer = undefined
    pause *= 3
    void request()
  }
  const later = () => {
    timer ??= setTimeout(repeat, pause)
  }
  const end = () => {
    clearTimeout(timer)
    timer = undefined
    pause = firstPause
  }
  return { later, end }
}
