type Rendered = { outcome: 'rendered'; file: File } | { outcome: 'failed' }

/**
 * Renders an element as a PNG file at three times its size. To keep the element out of sight, move or clip its parent:
 * the element's own position and opacity go into the picture.
 */
export async function renderElement(element: HTMLElement, fileName: string): Promise<Rendered> {
  try {
    const { toBlob } = await import('html-to-image')
    const picture = await toBlob(element, {
      pixelRatio: 3,
      skipFonts: true,
      style: { margin: '0' },
      includeQueryParams: true, // or images that differ only in their query would share one cache entry
      onImageErrorHandler: () => undefined, // an image that can't be loaded is left out
    })
    if (!picture) return { outcome: 'failed' }
    return { outcome: 'rendered', file: new File([picture], fileName, { type: picture.type }) }
  } catch {
    return { outcome: 'failed' }
  }
}
