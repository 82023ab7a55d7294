/** Returns a function that takes the lock for so many milliseconds, or returns false while it is held. */
export function createTapLock() {
  let canClick = true
  return (duration: number) => {
    if (!canClick) return false
    canClick = false
    setTimeout(() => (canClick = true), duration)
    return true
  }
}
