/** Hosts send the pin level as a number or a string. */
export const isPinned = (level?: number | string | null) => [1, 2].includes(Number(level))
