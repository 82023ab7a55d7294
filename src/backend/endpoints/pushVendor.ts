import { EnvConfig } from '@/base/env'
import { pushVendorRequest } from '../hosts'
import { url } from '../http'

/** Ends the link between a phone and its member. */
export const depersonalizePush = (pushRegistrationId: string) =>
  pushVendorRequest.app.post(url`/people/2/contactInformation/push/${pushRegistrationId}/depersonalize`, undefined, {
    headers: { AppCode: EnvConfig.InfobipApplicationCode },
  })
