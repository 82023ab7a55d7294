import { ownPlugin, succeeded } from '../platform'

export interface AdRequest {
  /** The ad unit's name at the ad network. */
  unit: string
  width: number
  height: number
  /** Targeting key-values. */
  targeting: Record<string, string>
  /** The "Ad" label shown on it. */
  label: string
}

interface Slot {
  /** Id of the element that the ad is placed in. */
  id: string
}

export interface AdPlugin {
  open(
    slot: Slot & AdRequest & { x: number; y: number },
    onEvent: (event: { isEmpty: boolean } | { tapped: string }) => void,
  ): Promise<unknown>
  show(slot: Slot): Promise<void>
  hide(slot: Slot): Promise<void>
  close(slot: Slot): Promise<void>
}

const inBrowser = async () => (await import('./ads.web')).adsWeb

const services = {
  /** Inline ads scroll with the page, so they are part of its DOM. */
  page: ownPlugin<AdPlugin>('PageAds', inBrowser),
  /** Fixed banners; on phones they may be native views drawn over the web view. */
  banner: ownPlugin<AdPlugin>('BannerAds', inBrowser),
}

let opened = 0

/** Requests an ad for an element, which stays empty if none comes. `onTap` gets the address that it leads to. */
export function openAd(
  kind: keyof typeof services,
  place: HTMLElement,
  request: AdRequest,
  onAnswer: (isEmpty: boolean) => void,
  onTap: (address: string) => unknown,
) {
  const service = services[kind]
  const id = `ad-${++opened}`
  const { x, y } = place.getBoundingClientRect()
  place.id = id
  service
    .open({ ...request, id, x: Math.round(x), y: Math.round(y) }, (event) =>
      'tapped' in event ? onTap(event.tapped) : onAnswer(event.isEmpty),
    )
    .catch(() => onAnswer(true))

  return {
    show: () => void succeeded(service.show({ id })),
    hide: () => void succeeded(service.hide({ id })),
    close: () => void succeeded(service.close({ id })),
  }
}
