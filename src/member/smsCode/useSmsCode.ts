import { computed, ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import { $ValidateCNWord } from '@/base/formats'
import { $checkCNWord } from '@/base/validators'
import { dataOf, errorCode, isFromHost, isRefusal, LostWrite, type ApiFailure, type ApiResponse } from '@/backend/http'
import { Browser } from '@/navigation/browser/browser'
import { SuggestionFormBrowser } from '@/navigation/flows/suggestionForm'
import { $confirm, $errorAlert, $showToast } from '@/shell/dialogs/dialogs'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { createField, showFieldError } from '@/shell/forms/fields'
import { t } from '../texts'
import { formSubmit, useAction, type ErrorHandlers, type FollowUp } from '@/shell/page/useAction'

export const codeLength = 6

/** The result of checking a code. `lapsed`: the attempt has expired; `unread`: a server error. */
export interface CodeCheck {
  outcome: 'right' | 'wrong' | 'expired' | 'limit' | 'lapsed' | 'unread'
  /** For the next step, or for the next attempt. */
  token?: string
}

export interface CodeSteps {
  /** Sends a code and returns its token. */
  send: (isResend: boolean) => Promise<string>
  /** In milliseconds; three minutes by default. */
  timeToResend?: number
  /** Handles the error codes of `send`. */
  sendErrors?: ErrorHandlers
  check: (code: string, token: string) => Promise<CodeCheck>
  onRight: (token: string) => Promise<FollowUp>
  /** Handles the error codes of `check` and `onRight`. */
  onRightErrors?: ErrorHandlers
  /** Goes back to the phone number field. */
  leave: () => unknown
  /** Goes back to the start of the flow after too many failed attempts. Defaults to `leave`. */
  startOver?: () => unknown
  /** The analytics info of a tap on the help link; without it, no event is logged. */
  helpInfo?: string
}

export const cleanCode = (text: string) => $ValidateCNWord(text).slice(0, codeLength)

/** Sends and checks an SMS code. Its token is kept in memory only. */
export function useSmsCode(steps: CodeSteps) {
  const {
    send,
    sendErrors,
    check,
    onRight,
    onRightErrors,
    leave,
    startOver = leave,
    helpInfo,
    timeToResend = 180_000,
  } = steps
  const field = createField()
  /** Timestamp from which the code can be resent. */
  const resendAt = ref(0)
  const arrived = new Promise((resolve) => usePageEvents({ pageAfterIn: resolve }))
  const token = ref('')
  const isSent = computed(() => token.value !== '')
  /** A correct code isn't checked again if only the following step failed. */
  let accepted: { code: string; token: string } | undefined

  async function giveUp() {
    $showToast(t('General.TryAgainLater'))
    await arrived // a page can't go back during its transition
    leave()
  }

  const { run: sendCode, busy } = useAction(
    async ({ isFirst = false }: { isFirst?: boolean } = {}) => {
      resendAt.value = Date.now() + timeToResend
      token.value = await send(!isFirst).catch((failure: unknown) => {
        resendAt.value = 0
        throw failure
      })
      accepted = undefined
      return isFirst ? undefined : () => $showToast(t('General.ValidCodeReSend'))
    },
    { ...formSubmit, spinner: false, errors: { 429001: giveUp, ...sendErrors } },
  )

  const isWrong = () => showFieldError(field, t('General.ValidFail'))

  /** For a used or expired code. The button that the message names shows at once. */
  function askForNewCode(reason = t('General.VaildFailTopTip')) {
    resendAt.value = 0
    return showFieldError(field, reason)
  }

  async function askForHelp() {
    const answer = await $confirm({
      confirmTitle: t('General.FailLimitConfirmTitle'),
      confirmText: t('General.FailLimitConfirmText'),
      cancelButton: t('General.FailLimitConfirmBtn2'),
      cancelActs: true,
    })
    if (answer === false) void SuggestionFormBrowser()
    if (answer !== undefined) startOver()
  }

  const answers = {
    wrong: isWrong,
    expired: askForNewCode,
    limit: askForHelp,
    lapsed: giveUp,
    unread: () => void $errorAlert(() => checking.again()),
  }

  async function checkCode() {
    if (accepted?.code !== field.text) {
      const { outcome, token: next } = await check(field.text, token.value)
      if (outcome !== 'right') {
        token.value = next ?? token.value
        return answers[outcome]
      }
      accepted = { code: field.text, token: next ?? '' }
    }
    return onRight(accepted.token).catch((failure: unknown) => {
      if (errorCode(failure) !== 401000) throw failure
      accepted = undefined // the code or its token is used up or expired
      return askForNewCode
    })
  }

  const checking = useAction(checkCode, { ...formSubmit, errors: onRightErrors, busy })

  function submit() {
    if (field.text.length !== codeLength) return
    if (!isSent.value) return $showToast(t('General.TryAgainLater'))
    if (!$checkCNWord(field.text)) return isWrong()
    return checking.run()
  }

  async function needHelp() {
    const page = await Browser(EnvConfig.CodeHelpUrl, { title: t('MemberSignUp.Help'), backButton: false })
    if (page && helpInfo) void $firebaseLogEvent('收不到驗證碼', helpInfo)
  }

  function reset() {
    field.text = field.warning = token.value = ''
    accepted = undefined
    resendAt.value = 0
  }

  return { field, isSent, busy, resendAt, sendCode, submit, askForNewCode, needHelp, giveUp, reset }
}

const outcomes = new Map<number | null, CodeCheck['outcome']>([
  [401009, 'expired'],
  [400014, 'wrong'],
  [400013, 'limit'],
  [401000, 'lapsed'],
])

/** The token for the next attempt, if the error response has one. */
function nextToken({ data }: ApiFailure) {
  const { Token } = Object(data.Data) as { Token?: unknown }
  return typeof Token === 'string' && Token !== 'invalid' ? Token : undefined
}

/** A code works once: if the response to it is lost, only a new one is sure to work. */
export function expiredIfLost(failure: unknown): CodeCheck {
  if (failure instanceof LostWrite) return { outcome: 'expired' }
  throw failure
}

/** Interprets the main back end's response to a code. A network error doesn't mean that the code is wrong. */
export async function readCodeCheck(answer: Promise<ApiResponse<{ Token: string }>>): Promise<CodeCheck> {
  try {
    return { outcome: 'right', token: dataOf(await answer).Token }
  } catch (failure) {
    if (!isFromHost(failure)) return expiredIfLost(failure)
    const outcome = outcomes.get(errorCode(failure)) ?? (isRefusal(failure) ? 'wrong' : 'unread')
    return { outcome, token: nextToken(failure) }
  }
}
