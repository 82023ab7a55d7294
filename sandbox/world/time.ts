/** The time so many days from now, or ago if negative. */
export const inDays = (days: number) => Date.now() + days * 86_400_000

/** A time of day so many days from now: `onDay(-2, '18:30')`. */
export function onDay(days: number, clock: string) {
  const [hours = 0, minutes = 0] = clock.split(':').map(Number)
  return new Date(inDays(days)).setHours(hours, minutes, 0, 0)
}

/** A time with its zone, which a phone in another time zone than the sandbox's reads right too. */
export const zonedText = (time: number) => new Date(time).toISOString()
