const scheme = /^[a-z][a-z\d+.-]*:/i
const email = /^[\w.+-]+@(?:[a-z\d-]+\.)+[a-z]{2,}$/i
const host = /^(?:\/\/)?((?:[a-z\d-]+\.)+[a-z]{2,})(?:[/?#]|$)/i
const fileName = /\.(?:html?|php|aspx?|jsp|pdf|docx?|xlsx?|pptx?|txt|zip|jpe?g|png|gif|svg)$/i

/**
 * Adds the scheme that an author left out, as in "www.example.tw". Undefined for a relative path: it belongs to a site
 * that we don't know, and would resolve against the app's own origin.
 */
export function completeLink(href: string) {
  const link = href.trim()
  if (scheme.test(link) || link.startsWith('#')) return link
  if (email.test(link)) return `mailto:${link}`
  const name = host.exec(link)?.[1]
  return name && !fileName.test(name) ? `https://${link.replace(/^\/\//, '')}` : undefined
}
