import { ref } from 'vue'
import { accountPersonalInfo, loadPersonalInfo } from '@/backend/endpoints/account'
import {
  accountTransactionPinReset,
  postAccountTransactionPin,
  putAccountTransactionPin,
} from '@/backend/endpoints/transactionPin'
import { useAppStore } from '@/backend/store/appStore'
import { notStored, writeOnce } from '@/backend/writeOnce'
import { $alert, $errorAlert } from '@/shell/dialogs/dialogs'
import { askToCheck } from '@/shell/dialogs/lostResponse'
import { createField } from '@/shell/forms/fields'
import { useAction } from '@/shell/page/useAction'
import { checkPINRule, TransactionPinStatus, type PinPurpose } from './pinRules'
import { t } from './texts'

/** "unconfirmed": the response was lost, or there is a PIN already. "expired": the step before has to be repeated. */
export type NewPinAnswer = 'saved' | 'unconfirmed' | 'expired' | 'back'

const pinStatus = () => useAppStore().personalInfo?.TransactionPinStatus

const saveRequests = {
  firstSetting: postAccountTransactionPin,
  update: putAccountTransactionPin,
  forget: accountTransactionPinReset,
}

/** Takes a new PIN twice and saves it. `token` comes from the step before: the current PIN or the phone check. */
export function useNewPin(purpose: PinPurpose, token: string, close: (answer: NewPinAnswer) => void) {
  const entry = createField()
  /** The first entry; empty until it has passed the rules. */
  const firstEntry = ref('')

  function startEntry(first: string) {
    firstEntry.value = first
    entry.text = entry.warning = ''
  }

  const saveOnce = writeOnce(
    notStored,
    (TransactionPin: string) => saveRequests[purpose]({ TransactionPin }, token),
    async () => {
      if (purpose !== 'firstSetting') throw new Error('The profile only shows that there is a PIN')
      return (await loadPersonalInfo()).TransactionPinStatus === TransactionPinStatus.set
    },
  )

  /** The member's next entry settles it. The app mustn't try the new PIN out: every wrong one counts. */
  async function explainDoubt() {
    const loaded = accountPersonalInfo().catch(() => undefined) // brings the PIN status
    await askToCheck(t('PINCode.TransactionPINPopup.PINUnconfirmed'))
    await loaded
    close('unconfirmed')
  }

  const explainExpiry = () => $alert(t('PINCode.TransactionPINPopup.PINTimeout'), () => close('expired'))

  /** A first PIN is refused if one has been set on another phone. */
  async function explainRefusal(_: unknown, retry: () => unknown) {
    const status = purpose === 'firstSetting' && (await accountPersonalInfo().then(pinStatus, () => false))
    if (status !== TransactionPinStatus.set) return $errorAlert(retry)
    $alert(t('PINCode.TransactionPINPopup.PINExists'), () => close('unconfirmed'))
  }

  const { run: save, busy } = useAction(
    async (TransactionPin: string) => {
      await saveOnce(TransactionPin)
      await accountPersonalInfo() // brings the new PIN status
      return () => $alert({ alertTitle: t('PINCode.TransactionPINPopup.PINSettingSuccess') }, () => close('saved'))
    },
    { spinner: true, errors: { unknown: explainDoubt, 401000: explainExpiry, default: explainRefusal } },
  )

  function submit(pin: string) {
    if (pin === firstEntry.value) void save(pin)
    else if (firstEntry.value) entry.warning = t('PINCode.TransactionPINPopup.PINAgainError')
    else if (checkPINRule(pin)) startEntry(pin)
    else entry.warning = t('PINCode.TransactionPINPopup.PINRuleError')
  }

  const cancel = () => (firstEntry.value ? startEntry('') : close('back'))

  return { entry, firstEntry, busy, submit, cancel }
}
