import { apiRequest } from '../hosts'

const { member } = apiRequest

interface Pin {
  TransactionPin: string
}

/** A minimum duration: an instant response would look as if the PIN hadn't been checked. */
const handleMs = 1500

export const accountTransactionPinVerification = (body: Pin) =>
  member.post<{ Token: string }>('/v3/Account/TransactionPin/Verification', body, { handleMs, retryable: true })
export const postAccountTransactionPin = (body: Pin) => member.post('/v3/Account/TransactionPin', body, { handleMs })

/** `token` comes from a PIN or phone verification. A 401000 means that it has expired. */
const byToken = (name: string, token: string) => ({ handleMs, headers: { [name]: token }, renews: false })
export const putAccountTransactionPin = (body: Pin, token: string) =>
  member.put('/v3/Account/TransactionPin', body, byToken('TransactionPinVerifiedToken', token))

// Resetting a forgotten PIN starts with an SMS code.
export const accountTransactionPinVerificationCodeSend = (body: { Phone: string }) =>
  member.post('/v3/Account/TransactionPin/VerificationCode/Send', body, { handleMs, retryable: true })
export const accountTransactionPinVerificationCodeVerification = (body: { Code: string }) =>
  member.post<{ Token: string }>('/v3/Account/TransactionPin/VerificationCode/Verification', body, { handleMs })
export const accountTransactionPinReset = (body: Pin, token: string) =>
  member.post('/v3/Account/TransactionPin/Reset', body, byToken('SetTransactionPinToken', token))
