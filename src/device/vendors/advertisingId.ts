import { ownPlugin } from '../platform'

interface AdvertisingIdPlugin {
  read(): Promise<{ id: string }>
}

const AdvertisingId = ownPlugin<AdvertisingIdPlugin>('AdvertisingId')

/** Reads the advertising id. Rejects if the user or the platform withholds it. */
export const readAdvertisingId = async () => (await AdvertisingId.read()).id
