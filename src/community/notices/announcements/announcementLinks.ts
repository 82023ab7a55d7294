/** The in-app path of a tapped "v3-Link", which editors store in a hidden input. */
export function appPathAt(target: Element) {
  const link = target.closest('.v3-Link')
  if (!link?.firstElementChild?.matches('input[type=hidden]')) return undefined
  return link.querySelector<HTMLInputElement>('input.path')?.value || undefined
}

/**
 * The analytics label of the link at this index: the text between two backticks in its markup. It stands in an event
 * attribute, which the sanitiser removes, so it is read from the raw HTML.
 */
export function linkLabel(rawHtml: string, index: number) {
  const link = new DOMParser().parseFromString(rawHtml, 'text/html').querySelectorAll('a')[index]
  return /`([^`]+)`/.exec(link?.outerHTML ?? '')?.[1]
}
