/** The time so many days from now, or ago if negative. */
export const inDays = (days: number) => Date.now() + days * 86_400_000
