/** The full, half and empty stars of a score from 0 to 5. A fraction from .4 is a half star, from .8 a full one. */
export function calculateStarsAmount(score: number) {
  const tenths = Math.round(Math.min(Math.max(score || 0, 0), 5) * 10)
  const full = Math.floor((tenths + 2) / 10)
  const half = tenths - full * 10 >= 4 ? 1 : 0
  return [full, half, 5 - full - half] as const
}
