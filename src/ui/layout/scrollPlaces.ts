/**
 * Whatever leaves the document forgets how far it is scrolled. Call this before; the returned function scrolls everything in
 * `root` back.
 */
export function keepScrollPlaces(root: Element) {
  const places = [...root.querySelectorAll('*')]
    .map((element) => ({ element, left: element.scrollLeft, top: element.scrollTop }))
    .filter(({ left, top }) => left || top)
  return () => {
    for (const { element, ...place } of places) element.scrollTo({ ...place, behavior: 'instant' })
  }
}
