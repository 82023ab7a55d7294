import { notPlayed, type Route } from '../../endpoint.ts'

/** EV charging. */
export const services: Route[] = notPlayed('CommunityUserToken', 'POST /EvCharging/Orders/{orderId}/Bill/Pay')
