/*
 * Fetches an ad as JSON and draws it as a button in the element with the given id. `open` reports
 * through `onEvent` whether the place stayed empty, and later each tap with its address. The other
 * calls find the same element by its id again, so no state is kept here.
 */
import './ads.web.css'
import type { AdPlugin, AdRequest } from './ads'
import { element } from '../dialogs/element'
import type { ScriptPart } from '../platform'

interface Ad {
  text: string
  picture: string
  address: string
}

const isAd = (answer: unknown): answer is Ad => typeof answer === 'object' && answer !== null && 'picture' in answer

/** Here a unit's name is a URL that returns its next ad. */
async function draw({ unit, width, height, targeting, label }: AdRequest, onTap: (address: string) => void) {
  const answer = await fetch(`${unit}?${new URLSearchParams({ size: `${width}x${height}`, ...targeting })}`)
  const ad = await answer.json()
  if (!isAd(ad)) return undefined
  const picture = element('img', { src: ad.picture, alt: ad.text, width: String(width), height: String(height) })
  // A picture that can't be loaded rejects here, which `open` treats like having no ad.
  await picture.decode()
  return element('button', { type: 'button', class: 'device-ad' }, [picture, element('small', {}, label)], () =>
    onTap(new URL(ad.address, location.href).href),
  )
}

/** The web implementation of the ad network. It runs no third-party script. */
export const adsWeb: ScriptPart<AdPlugin> = {
  async open({ id, ...request }, onEvent) {
    const ad = request.unit && (await draw(request, (tapped) => onEvent({ tapped })).catch(() => undefined))
    // The element is looked up after the loading, as it may have left the page meanwhile.
    if (ad) document.getElementById(id)?.replaceChildren(ad)
    onEvent({ isEmpty: !ad })
  },
  show: ({ id }) => document.getElementById(id)?.removeAttribute('hidden'),
  hide: ({ id }) => document.getElementById(id)?.setAttribute('hidden', ''),
  close: ({ id }) => document.getElementById(id)?.replaceChildren(),
}
