import { onScopeDispose } from 'vue'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { onAppEvent } from '@/base/events'
import { fetchDeviceToken } from '@/backend/session/tokens'
import { useLoad } from '@/shell/page/useLoad'

/** One of the codes that this phone gets with its registration, which may still be under way. */
export function useDeviceCode(field: 'code' | 'AuthorizationToken') {
  const stored = () => $getLocalStorageControl(field)

  async function read() {
    if (!stored())
      await fetchDeviceToken().catch((failure: unknown) => {
        if (!stored()) throw failure
      })
    return stored()
  }

  const request = useLoad(read, stored())
  onScopeDispose(onAppEvent('registrationEnded', () => void (stored() && request.refresh())))
  return request
}
