/** What lies above the page (dialogs, sheets, the in-app browser), the top one last: the back key belongs to it. */
const layers: { onBack: () => void }[] = []

export function addLayer(onBack: () => void): () => void {
  const layer = { onBack }
  layers.push(layer)
  return () => {
    const place = layers.indexOf(layer)
    if (place >= 0) layers.splice(place, 1)
  }
}

export const topLayer = () => layers.at(-1)
