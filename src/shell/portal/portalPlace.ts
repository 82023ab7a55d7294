export interface Point {
  x: number
  y: number
}

/** The bounds for the button's top left corner. */
export interface Limits {
  top: number
  left: number
  right: number
  bottom: number
}

const between = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most))

export const keepInside = ({ x, y }: Point, { top, left, right, bottom }: Limits): Point => ({
  x: between(x, left, right),
  y: between(y, top, bottom),
})

/** Snaps the button to the nearest edge. On a tie, the bottom wins, then the sides, then the top. */
export function nearestEdge(point: Point, limits: Limits): Point {
  const { x, y } = keepInside(point, limits)
  const edges = [
    { x, y: limits.top, distance: Math.abs(point.y - limits.top) },
    { x: limits.left, y, distance: Math.abs(point.x - limits.left) },
    { x: limits.right, y, distance: Math.abs(limits.right - point.x) },
    { x, y: limits.bottom, distance: Math.abs(limits.bottom - point.y) },
  ]
  const nearest = edges.reduce((best, edge) => (edge.distance <= best.distance ? edge : best))
  return { x: nearest.x, y: nearest.y }
}

/** The shortest way up or down to where a button of this size covers none of `others`; 0 if they leave no room. */
export function freeShift({ x, y }: Point, size: number, limits: Limits, others: Limits[]) {
  const inColumn = others.filter(({ left, right }) => left < x + size && right > x)
  const places = [y, ...inColumn.flatMap(({ top, bottom }) => [top - size, bottom])]
  const free = places.filter(
    (place) =>
      place >= limits.top &&
      place <= limits.bottom &&
      inColumn.every(({ top, bottom }) => bottom <= place || top >= place + size),
  )
  const shifts = free.map((place) => place - y)
  return shifts.reduce((best, shift) => (Math.abs(shift) < Math.abs(best) ? shift : best), shifts[0] ?? 0)
}
