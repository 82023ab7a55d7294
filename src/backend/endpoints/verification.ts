/*
 * Verifies a phone number or an email address in two steps. Sending the code returns a `Jwt`,
 * which has to accompany the code and the same phone or email in the second step.
 */
import { apiRequest } from '../hosts'

const { member } = apiRequest

/**
 * A reply can arrive normally and still report a wrong code, so check `Success`. After a failure,
 * the next attempt needs the `Jwt` from this reply.
 */
interface Verified {
  Success: boolean
  FailCount: number
  /** Token for the next attempt. */
  Jwt?: string
}

export const verificationSendSMSAuthenticate = (body: { Phone: string }) =>
  member.post<{ Jwt: string }>('/Verification/SendSMSAuthenticate', body, { retryable: true })
export const verificationSMSAuthenticate = (body: { Jwt: string; Code: string; Phone: string }) =>
  member.post<Verified>('/Verification/SMSAuthenticate', body)

export const verificationSendEmailAuthenticate = (body: { Email: string }) =>
  member.post<{ Jwt: string }>('/Verification/SendEmailAuthenticate', body, { retryable: true })
export const verificationEmailAuthenticate = (body: { Jwt: string; Code: string; Email: string }) =>
  member.post<Verified>('/Verification/EmailAuthenticate', body)
