/** Why a new PIN is set. It decides the subtitle and the request that saves the PIN. */
export type PinPurpose = 'firstSetting' | 'update' | 'forget'

/** The values of `personalInfo.TransactionPinStatus`. */
export const TransactionPinStatus = { notSet: 1, set: 2, invalid: 3 } as const

const maxAttempts = 5

/** Without a count of failed attempts from the server, the PIN is locked. */
export const attemptsLeft = (failCount: unknown) =>
  typeof failCount === 'number' && failCount > 0 ? Math.max(0, maxAttempts - failCount) : 0

/** A new PIN has at least three different digits, no digit three times in a row, and is no straight run up or down. */
export function checkPINRule(pin: string) {
  const isRun = '0123456789'.includes(pin) || '9876543210'.includes(pin)
  return new Set(pin).size >= 3 && !/(\d)\1\1/.test(pin) && !isRun
}
