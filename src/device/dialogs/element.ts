/** Creates a DOM element with attributes, children and an optional click handler. */
export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  attributes: Record<string, string>,
  content: string | Node[] = [],
  onTap?: () => void,
): HTMLElementTagNameMap[Tag] {
  const made = document.createElement(tag)
  for (const [name, value] of Object.entries(attributes)) made.setAttribute(name, value)
  if (typeof content === 'string') made.textContent = content
  else made.append(...content)
  if (onTap) made.addEventListener('click', onTap)
  return made
}
