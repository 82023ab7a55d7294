/** The open dialogs, topmost last. In the document they can stand in another order. */
export const openDialogs = new Set<HTMLDialogElement>()

/** Places an element above everything. Outside the topmost dialog it couldn't be tapped. */
export function placeOnTop(element: HTMLElement) {
  element.setAttribute('popover', 'manual')
  const place = [...openDialogs].at(-1) ?? document.body
  place.append(element)
  if ('showPopover' in element) element.showPopover()
}
