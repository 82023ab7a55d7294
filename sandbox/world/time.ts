/** The time so many days from now, or ago if negative. */
export const inDays = (days: number) => Date.now() + days * 86_400_000

/** A time with its zone, which a phone in another time zone than the sandbox's reads right too. */
export const zonedText = (time: number) => new Date(time).toISOString()
