/** Positions of the bottom sheet: only its title, half of the page, all of it. */
export type SheetStep = 1 | 2 | 3

const shortestDrag = 20

/** Where a drag ends: one step up or down, however long it was. `travel` is in pixels, upward positive. */
export function stepAfterDrag(step: SheetStep, travel: number): SheetStep {
  if (Math.abs(travel) <= shortestDrag) return step
  return Math.min(Math.max(step + Math.sign(travel), 1), 3) as SheetStep
}
