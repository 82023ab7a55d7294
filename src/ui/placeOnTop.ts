/** Places an element above everything. Outside the topmost dialog it couldn't be tapped. */
export function placeOnTop(element: HTMLElement) {
  element.setAttribute('popover', 'manual')
  const place = [...document.querySelectorAll('dialog[open]')].at(-1) ?? document.body
  place.append(element)
  if ('showPopover' in element) element.showPopover()
}
