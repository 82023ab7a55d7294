/*
 * The device record keeps the last id that was uploaded, and a call that reads the same id again
 * sends nothing.
 */
import { $getLocalStorageControl, $setLocalStorageControl } from '@/base/deviceRecord'
import { readAdvertisingId } from '@/device/vendors/advertisingId'
import { deviceAdvertisingId } from '../endpoints/devices'

/** Uploads the advertising id if it has changed. */
export async function sendAdvertisingId() {
  const id = await readAdvertisingId()
  if (id === $getLocalStorageControl('idfaV2')) return
  await deviceAdvertisingId(id)
  // Must come after the upload: if that rejects, the old value stays and the next call tries
  // again.
  $setLocalStorageControl('idfaV2', id)
}
