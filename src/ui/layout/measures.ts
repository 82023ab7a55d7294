const getStyle = (element: Element, property: string) => getComputedStyle(element).getPropertyValue(property)

/** The element's height without its padding. */
export function getDomHeight(element: Element) {
  const padding = (side: string) => parseFloat(getStyle(element, `padding-${side}`)) || 0
  return element.clientHeight - padding('top') - padding('bottom')
}

/** A fractional slide count, so that the next slide of a carousel peeks in. */
export function getSwiperParamsSlidesPerView(tabletWidth: number, phoneWidth: number, gap: number) {
  const { width } = screen
  return width >= 768 ? (width - 32) / (tabletWidth + gap) : (width - 16) / (phoneWidth + gap)
}
