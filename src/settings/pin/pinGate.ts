import { watch, type Component } from 'vue'
import { loadPersonalInfo } from '@/backend/endpoints/account'
import { useAppStore } from '@/backend/store/appStore'
import { succeeded } from '@/device/platform'
import { $confirm, $disconnectionShowToast, wantsRetry } from '@/shell/dialogs/dialogs'
import { showOverlay } from '@/shell/dialogs/showOverlay'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { frontView } from '@/shell/router/frontView'
import { loginScreenOpen, openInMainView } from '@/shell/router/screens'
import { onPageLeft, openPage } from '@/shell/router/views'
import NewPin from './NewPin.vue'
import PhoneVerification from './PhoneVerification.vue'
import { TransactionPinStatus, type PinPurpose } from './pinRules'
import { t } from './texts'
import type { NewPinAnswer } from './useNewPin'
import type { PhoneAnswer } from './usePhoneVerification'
import type { VerifyAnswer } from './useVerifyPin'
import VerifyPin from './VerifyPin.vue'

/** "changePhone": the member has left for the page that changes the account's phone number, or adds one. */
type Aborted = 'cancelled' | 'changePhone'

const store = useAppStore()
const pinStatus = () => store.personalInfo?.TransactionPinStatus

/** The running flow. A sign-out, or a push that opens another page, aborts it. */
let flow: AbortController | undefined

/** Shows one step and waits for its answer. */
async function showStep<Answer>(step: Component, props?: object) {
  if (flow?.signal.aborted) return 'cancelled'
  const overlay = showOverlay<Answer | 'cancelled'>(step, props)
  flow?.signal.addEventListener('abort', () => overlay.close('cancelled'))
  return overlay.closed
}

const accepts = (confirmText: string, confirmButton: string) => $confirm({ confirmText, confirmButton })

// Each step calls the one that its answer leads to. `goal` is what the whole flow is for.
type Goal = 'verified' | 'saved'
type Outcome = Promise<'done' | Aborted>

/** With `isChange`, a correct PIN leads on to a new one. */
async function verify(goal: Goal, isChange = goal === 'saved'): Outcome {
  const answer = await showStep<VerifyAnswer>(VerifyPin)
  if (answer === 'cancelled') return answer
  if (answer === 'forget') return checkPhone(goal, 'forget')
  return isChange ? setPin(goal, 'update', answer.token) : 'done'
}

async function setPin(goal: Goal, purpose: PinPurpose, token = ''): Outcome {
  const answer = await showStep<NewPinAnswer>(NewPin, { purpose, token })
  if (answer === 'saved') return goal === 'saved' ? 'done' : verify(goal)
  if (answer === 'expired') return purpose === 'update' ? verify(goal, true) : checkPhone(goal, purpose)
  if (answer === 'unconfirmed') return goal === 'saved' ? 'cancelled' : start(goal)
  return answer === 'back' && purpose === 'forget' ? verify(goal, true) : 'cancelled'
}

/** A Google, Facebook or Apple account has no phone number to send a code to. */
async function offerUpgrade(): Outcome {
  const isWanted = await accepts(t('PINCode.PhoneVerification.NeedsPhone'), t('PINCode.PhoneVerification.Upgrade'))
  if (!isWanted || flow?.signal.aborted) return 'cancelled'
  void openInMainView(() => openPage('memberUpgradeLinkPhone'))
  return 'changePhone'
}

async function checkPhone(goal: Goal, purpose: 'firstSetting' | 'forget'): Outcome {
  if (!store.personalInfo?.PhoneAccount) return offerUpgrade()
  const answer = await showStep<PhoneAnswer>(PhoneVerification, { purpose })
  if (typeof answer === 'object') return setPin(goal, purpose, answer.token)
  if (answer === 'back') return pinStatus() === TransactionPinStatus.set ? verify(goal) : 'cancelled'
  if (answer === 'changePhone') void openPage('changeAccount', {}, { view: frontView() })
  return answer
}

/** The PIN may have been set, locked or reset on another phone. Without an answer, a new one could replace it. */
async function reloadPinStatus(): Promise<boolean> {
  const isLoaded = await whileWaiting(succeeded(loadPersonalInfo()))
  if (flow?.signal.aborted) return false
  if (isLoaded) store.setPersonalInfo()
  else if (!store.onLineType) $disconnectionShowToast()
  else if (await wantsRetry()) return reloadPinStatus() // awaited, as a web page that asks for the PIN would cover it
  return isLoaded
}

async function start(goal: Goal): Outcome {
  if (!store.loginStatus) {
    if (await accepts(t('BillDetail.PleaseLogin'), t('BillDetail.Login'))) void loginScreenOpen()
    return 'cancelled'
  }
  if (!(await reloadPinStatus())) return 'cancelled'
  if (pinStatus() === TransactionPinStatus.invalid) {
    const wantsReset = await accepts(t('BillDetail.PINInvalidMessage'), t('BillDetail.ToForgetPIN'))
    return wantsReset ? checkPhone(goal, 'forget') : 'cancelled'
  }
  if (pinStatus() !== TransactionPinStatus.notSet) return verify(goal)
  if (goal === 'saved') return checkPhone(goal, 'firstSetting')
  const wantsPin = await accepts(t('BillDetail.PleaseSettingPIN'), t('BillDetail.SettingPIN'))
  return wantsPin ? setPin(goal, 'firstSetting') : 'cancelled'
}

/** One flow at a time, so that one PIN entry never confirms two payments. */
async function run<Done extends Goal>(goal: Done): Promise<Done | Aborted> {
  if (flow) return 'cancelled'
  const abort = () => flow?.abort()
  const stopWatchingPage = onPageLeft(abort)
  const stopWatchingLogin = watch(() => store.loginStatus, abort)
  flow = new AbortController()
  const outcome = await start(goal).finally(() => {
    stopWatchingPage()
    stopWatchingLogin()
    flow = undefined
  })
  return outcome === 'done' ? goal : outcome
}

/**
 * Asks for the transaction PIN before a payment. A member without a valid PIN sets one first and then enters it.
 * Go on only with "verified"; the other outcomes need no message.
 */
export const requirePin = () => run('verified')

/** Creates, changes or resets the PIN outside a payment. Here a first PIN needs the phone check. */
export const changePin = () => run('saved')
