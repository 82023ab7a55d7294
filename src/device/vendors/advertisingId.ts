import { ownPlugin } from '../platform'

interface AdvertisingIdPlugin {
  read(): Promise<{ id: string }>
}

const AdvertisingId = ownPlugin<AdvertisingIdPlugin>('AdvertisingId')

/** The phone's id for advertisers; fails where the person or the platform gives none. */
export const readAdvertisingId = async () => (await AdvertisingId.read()).id
