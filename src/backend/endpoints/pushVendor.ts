import { EnvConfig } from '@/base/env'
import { pushVendorRequest } from '../hosts'
import { url } from '../http'

/** Unlinks a device from its member at the push vendor. */
export const depersonalizePush = (pushRegistrationId: string) =>
  pushVendorRequest.app.post(url`/people/2/contactInformation/push/${pushRegistrationId}/depersonalize`, undefined, {
    bare: 'text',
    headers: { AppCode: EnvConfig.InfobipApplicationCode },
  })
