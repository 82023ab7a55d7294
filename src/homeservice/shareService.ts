import { EnvConfig } from '@/base/env'
import { launchLink } from '@/base/launchLink'
import { shortLink } from '@/backend/endpoints/shortLinks'
import { dataOf, url } from '@/backend/http'
import type { Service } from '@/backend/records/services'
import { shareOrCopy } from '@/shell/dialogs/shareOrCopy'
import { goesToHousehold } from './coverage/coverage'
import { isVendorConsultation } from './serviceRecord'

type SharedService = Pick<Service, 'service_id' | 'type_parent' | 'order_mode_id' | 'serviceAddressMode'>

interface Referral {
  code?: string | null
  /** The name of the link's parameter that carries the code. */
  parameter: 'discount' | 'referrer'
}

const sharingChannel = 15

/** Household and consultation services can only be ordered in the app; the others link to the storefront. */
export function serviceLink(service: SharedService, { code, parameter }: Referral) {
  const isConsultation = isVendorConsultation(service)
  if (isConsultation || goesToHousehold(service)) {
    const referral = code && !isConsultation && { [parameter]: code, channel: sharingChannel }
    return `${launchLink('LS_A_Intro', { s_id: service.service_id, ...referral })};`
  }
  const query = code ? url`?${parameter}=${code}&channel=${sharingChannel}` : ''
  return EnvConfig.ECommerceWebURI + url`category/${service.type_parent}/${service.service_id}/` + query
}

/** Shortens the service's link, and returns the function that opens the share sheet: a follow-up for `useAction`. */
export async function prepareServiceShare(service: SharedService, text: string, referral: Referral) {
  const { ShortLink } = dataOf(await shortLink({ url: serviceLink(service, referral) }))
  return () => shareOrCopy({ text, url: ShortLink })
}
