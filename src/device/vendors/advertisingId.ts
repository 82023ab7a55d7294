import { AdvertisingId } from '@capacitor-community/advertising-id'
import { platform } from '../platform'

/** Reads the advertising id. Rejects if the user or the platform withholds it. */
export async function readAdvertisingId() {
  // iOS has no id until the user has allowed tracking
  if (platform === 'ios') await AdvertisingId.requestTracking()
  const { id, status } = await AdvertisingId.getAdvertisingId()
  if (status !== 'Authorized') throw new Error(`Advertising id: ${status}`)
  return id
}
