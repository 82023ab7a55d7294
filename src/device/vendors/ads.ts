import './ads.css'
import { element } from '../dialogs/element'

export interface AdRequest {
  /** The ad unit's address, which returns its next ad. */
  unit: string
  width: number
  height: number
  /** Targeting key-values. */
  targeting: Record<string, string>
  /** The "Ad" label shown on it. */
  label: string
}

interface Ad {
  text: string
  picture: string
  address: string
}

const isAd = (answer: unknown): answer is Ad => typeof answer === 'object' && answer !== null && 'picture' in answer

async function draw({ unit, width, height, targeting, label }: AdRequest, onTap: (address: string) => unknown) {
  const answer = await fetch(`${unit}?${new URLSearchParams({ size: `${width}x${height}`, ...targeting })}`)
  const ad = await answer.json()
  if (!isAd(ad)) return undefined
  const picture = element('img', { src: ad.picture, alt: ad.text, width: String(width), height: String(height) })
  await picture.decode()
  return element('button', { type: 'button', class: 'device-ad' }, [picture, element('small', {}, label)], () =>
    onTap(new URL(ad.address, location.href).href),
  )
}

/**
 * Asks the ad network for an ad, without any script of its own. Resolves to whether one came: it is in `place` then.
 * `onTap` gets the address that it leads to.
 */
export async function showAd(place: HTMLElement, request: AdRequest, onTap: (address: string) => unknown) {
  const ad = request.unit && (await draw(request, onTap).catch(() => undefined))
  if (!ad) return false
  place.replaceChildren(ad)
  return true
}
