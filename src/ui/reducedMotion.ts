/**
 * Asks at the time of the call, so a changed setting applies from the next scroll.
 */
export const prefersReducedMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches
