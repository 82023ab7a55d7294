import { $getLocalStorageControl, $setLocalStorageControl } from '@/base/deviceRecord'
import { readAdvertisingId } from '@/device/vendors/advertisingId'
import { deviceAdvertisingId } from '../endpoints/devices'
import { requireSuccess } from '../http'

/** Tells the back end when the phone has got another id for advertisers. */
export async function sendAdvertisingId() {
  const id = await readAdvertisingId()
  if (id === $getLocalStorageControl('idfaV2')) return
  requireSuccess(await deviceAdvertisingId(id))
  $setLocalStorageControl('idfaV2', id)
}
