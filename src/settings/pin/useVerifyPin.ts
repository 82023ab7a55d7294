/*
 * Has the server check the current PIN and closes with the token it returns. A wrong PIN puts a
 * warning with the attempts left on the entry. When none are left, or the server answers with the
 * code for an invalid PIN, the PIN status is loaded again and a reset is offered instead.
 */
import { accountPersonalInfo } from '@/backend/endpoints/account'
import { accountTransactionPinVerification } from '@/backend/endpoints/transactionPin'
import { ApiFailure, dataOf, errorCode } from '@/backend/http'
import { $alert } from '@/shell/dialogs/dialogs'
import { createField } from '@/shell/forms/fields'
import { useAction } from '@/shell/page/useAction'
import { attemptsLeft } from './pinRules'
import { t } from './texts'

export type VerifyAnswer = { token: string } | 'forget' | 'cancelled'

const wrongPin = 401016
const invalidPin = 401017

/** Checks the current PIN with the server. */
export function useVerifyPin(close: (answer: VerifyAnswer) => void) {
  const entry = createField()

  const offerReset = () =>
    $alert(
      {
        alertText: t('PINCode.TransactionPINPopup.PINFailure'),
        confirmButton: t('PINCode.TransactionPINPopup.ToForget'),
      },
      () => close('forget'),
    )

  // Returns nothing while attempts remain, so the member can type again, and otherwise the
  // function that shows the reset offer. A `FailCount` of 3 leaves 2 attempts; 5, or no count,
  // leaves none. Errors with other codes are thrown again.
  async function onRefused(error: unknown) {
    if (errorCode(error) === wrongPin && error instanceof ApiFailure) {
      // `Object()` turns null or undefined into an empty object, so taking `FailCount` from
      // missing data doesn't throw.
      const { FailCount } = Object(error.data.Data) as { FailCount?: unknown }
      const count = attemptsLeft(FailCount)
      entry.warning = t('PINCode.TransactionPINPopup.PINError', { count })
      if (count > 0) return
    } else if (errorCode(error) !== invalidPin) throw error
    await accountPersonalInfo() // brings the new PIN status
    return offerReset
  }

  const { run: verify, busy } = useAction(
    async (TransactionPin: string) => {
      try {
        const { Token } = dataOf(await accountTransactionPinVerification({ TransactionPin }))
        if (!Token) throw new Error('The answer has no token')
        return () => close({ token: Token })
      } catch (error) {
        return onRefused(error)
      }
    },
    { spinner: true },
  )

  return { entry, busy, verify }
}
