import { completeLink } from './completeLink'

const playMark = `<svg width="68" height="48" viewBox="0 0 68 48" aria-hidden="true">
  <rect width="68" height="48" rx="12" fill="red" fill-opacity=".8"/><path d="M27 14l18 10-18 10z" fill="white"/></svg>`

/** A tappable thumbnail: an embedded player would be slow, and its links would replace the app. */
function videoButton(id: string) {
  const button = document.createElement('button')
  Object.assign(button, { type: 'button', className: 'video', ariaLabel: 'YouTube', innerHTML: playMark })
  button.dataset.video = id
  button.style.backgroundImage = `url(https://img.youtube.com/vi/${id}/hqdefault.jpg)`
  return button
}

/**
 * Embeds that need their own storage. No other frame gets `allow-same-origin`: it could navigate to a downloaded file on
 * the app's origin and run with the app's rights.
 */
const trustedEmbeds = [
  'https://player.vimeo.com/video/',
  'https://www.google.com/maps/embed',
  'https://www.facebook.com/plugins/',
]

function restrictFrame(frame: HTMLIFrameElement) {
  const video = /youtube.*?\/embed\/([\w-]{11})/.exec(frame.src)?.[1]
  if (video) return frame.replaceWith(videoButton(video))
  const url = Object.assign(document.createElement('a'), { href: frame.getAttribute('src') ?? '' })
  if (url.protocol !== 'https:' || url.origin === location.origin) return frame.remove()
  const isTrusted = trustedEmbeds.some((prefix) => url.href.startsWith(prefix))
  frame.setAttribute('sandbox', `allow-scripts allow-popups${isTrusted ? ' allow-same-origin' : ''}`)
}

function repairLink(link: Element) {
  const href = completeLink(link.getAttribute('href') ?? '')
  if (href) link.setAttribute('href', href)
  else link.removeAttribute('href')
}

let loaded: typeof import('dompurify').default | undefined

/** Call it while a page loads, or its HTML comes a moment later than the rest and pushes down what is below. */
export const loadPurifier = async () => (loaded ??= (await import('dompurify')).default)

/** Sanitises a server's HTML: removes scripts, style sheets and forms, and sandboxes iframes. */
export async function safeHtml(html: string) {
  const purifier = await loadPurifier()
  const content =
    purifier.sanitize(html, {
      RETURN_DOM_FRAGMENT: true,
      USE_PROFILES: { html: true },
      ALLOW_DATA_ATTR: false,
      ADD_TAGS: ['iframe'],
      ADD_ATTR: ['allowfullscreen'],
      FORBID_TAGS: ['style', 'form', 'map', 'area', 'dialog'],
      FORBID_ATTR: ['popover'],
    }) ?? new DocumentFragment()
  content.querySelectorAll('img').forEach((image, index) => (image.loading = index ? 'lazy' : 'eager'))
  content.querySelectorAll('a[href]').forEach(repairLink)
  content.querySelectorAll('iframe').forEach(restrictFrame)
  // With this class, the back key would take the element for an open sheet or popup.
  content.querySelectorAll('.modal-in').forEach((element) => element.classList.remove('modal-in'))
  return content
}
