import { ownPlugin, succeeded } from '../platform'

export interface AdRequest {
  /** What the ad network calls this place. */
  unit: string
  width: number
  height: number
  /** What the network may know when it chooses. */
  targeting: Record<string, string>
  /** Stands on the ad and says that it is one. */
  label: string
}

interface Slot {
  /** Of the element whose place the ad takes. */
  id: string
}

export interface AdPlugin {
  open(
    slot: Slot & AdRequest & { x: number; y: number },
    onAnswer: (answer: { isEmpty: boolean }) => void,
  ): Promise<unknown>
  show(slot: Slot): Promise<void>
  hide(slot: Slot): Promise<void>
  close(slot: Slot): Promise<void>
}

const inBrowser = async () => (await import('./ads.web')).adsWeb

const services = {
  /** Scrolls with its page, so it has to be a part of it. */
  page: ownPlugin<AdPlugin>('PageAds', inBrowser),
  /** Stands still; a phone may draw it over the app, and doesn't know what else lies there. */
  banner: ownPlugin<AdPlugin>('BannerAds', inBrowser),
}

let opened = 0

/** Asks for an ad in the place of an element. It stays empty when there is none. */
export function openAd(
  kind: keyof typeof services,
  place: HTMLElement,
  request: AdRequest,
  onAnswer: (isEmpty: boolean) => void,
) {
  const service = services[kind]
  const id = `ad-${++opened}`
  const { x, y } = place.getBoundingClientRect()
  place.id = id
  service
    .open({ ...request, id, x: Math.round(x), y: Math.round(y) }, ({ isEmpty }) => onAnswer(isEmpty))
    .catch(() => onAnswer(true))

  return {
    show: () => void succeeded(service.show({ id })),
    hide: () => void succeeded(service.hide({ id })),
    close: () => void succeeded(service.close({ id })),
  }
}
