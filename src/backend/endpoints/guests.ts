import { apiRequest } from '../hosts'
import { url, type Id } from '../http'

const { device } = apiRequest

// Visitors, whom the back end calls guests. Elsewhere in the app, a guest is a member without a password.

interface Visitor {
  GuestName: string
  CellPhone: string
  LicensePlateNumber: string
  Remark: string
}

interface Arrival extends Visitor {
  EstimatedTimeOfArrival: string
}

export interface VisitorBooking extends Visitor {
  Id: Id
  TabletId: Id
  CauseTypeName: string
  BookGuest: { EstimatedTimeOfArrival: string } | null
  /** Set once the visitor has arrived. */
  ArrivedInfo?: { CreateAt: string }
  /** Set once cancelled; `AdminInfo` names the office staff who cancelled it. */
  CancelInfo?: { CreateAt: string; AdminInfo?: { UserName: string } }
  QRcode?: { Code: string; StartAt: string; DueAt: string }
  GuestVerificationCode?: { VerificationCode: string }
}

interface InCommunity {
  communityId: string
}

export const guestFeaturesQRcodeEnable = (query: InCommunity) =>
  device.get<boolean>(url`/v3.3/Guest/Features/QRcodeEnable/${query.communityId}`, query)
export const guestCauseTypeView = (query: InCommunity) =>
  device.get<{ Id: number; Name: string }[]>(url`/v3.3/Guest/CauseTypeView/${query.communityId}`, query)

/** Every booking of the member's households in a community. */
export const getGuest = (query: InCommunity) =>
  device.get<VisitorBooking[]>(url`/v3.3/Guest/${query.communityId}`, query)
export const guestBookGuest = (body: Arrival & { comId: string; tabletId: Id; Cause: Id }) =>
  device.post<{ GuestId: Id; VerificationCode?: string }>(
    url`/v4.16/Guest/BookGuest/${body.comId}/${body.tabletId}`,
    body,
  )
export const guestEditBooked = (bookedId: Id, body: Arrival & { CauseTypeId: Id }) =>
  device.put(url`/v3.39/Guest/${bookedId}/EditBooked`, body)
export const guestCancelBooked = ({ bookedId }: { bookedId: Id }) =>
  device.post(url`/v3.39/Guest/${bookedId}/CancelBooked`)
/** Returns the QR code text of a visitor pass that is valid around the arrival time. */
export const guestQRcode = (body: { id: Id; EstimatedTimeOfArrival: string }) =>
  device.post<string>(url`/v3.20/Guest/QRcode/${body.id}`, body, { retryable: true })
