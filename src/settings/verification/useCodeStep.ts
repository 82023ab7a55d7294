import { ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { $validPhoneNumber } from '@/base/validators'
import { accountPersonalInfo, loadPersonalInfo } from '@/backend/endpoints/account'
import type { PersonalInfo } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { notStored, writeOnce } from '@/backend/writeOnce'
import { useSmsCode, type CodeSteps } from '@/member/smsCode/useSmsCode'
import { SuggestionFormBrowser } from '@/navigation/flows/suggestionForm'
import { $confirm, $disconnectionShowToast, $errorAlert } from '@/shell/dialogs/dialogs'
import { focusField, fullPhone, showFieldError, type createField } from '@/shell/forms/fields'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { t } from './texts'

interface CodeStep extends Pick<CodeSteps, 'send' | 'check' | 'sendErrors' | 'timeToResend'> {
  channel: 'phone' | 'mail'
  /** Empties the page's fields and shows its first step. */
  restart: () => void
  /** A failed check restarts the page, instead of allowing another attempt. */
  restartsOnFailure?: boolean
  /** Whether the member's profile shows that the code was accepted. Asked if the response to the code was lost. */
  isInProfile?: (profile: PersonalInfo) => boolean
  /** Replaces the usual ending, which reloads the profile and shows a toast. The page goes back at once. */
  onVerified?: (token: string) => void
}

const channels = {
  phone: {
    backTitle: 'General.ResendMobileConfirmTitle',
    backText: 'General.ResendMobileConfirmText',
    backEvent: '驗證返回_手機',
    closeInfo: '設定手機號碼',
  },
  mail: {
    backTitle: 'VerificationMail.BackConfirmTitle',
    backText: 'VerificationMail.BackConfirmText',
    backEvent: '驗證返回_E-mail',
    closeInfo: '設定E-mail',
  },
} as const

/** The last step of verifying a phone number or an e-mail address: sends a code, checks it, and leaves the page. */
export function useCodeStep({
  channel,
  restart,
  restartsOnFailure,
  isInProfile,
  onVerified,
  check,
  sendErrors,
  ...steps
}: CodeStep) {
  const { backTitle, backText, backEvent, closeInfo } = channels[channel]
  const { back, toastAndBack } = usePageNavigation()
  const isShown = ref(false)
  let isVerified = false
  usePageEvents({ pageAfterIn: () => focusField() })

  function hide() {
    isShown.value = false
    sms.reset()
    void focusField()
  }

  function startOver() {
    restart()
    hide()
  }
  const failAndStartOver = () => $errorAlert().then(startOver)

  function finish() {
    isVerified = true
    accountPersonalInfo().catch(() => undefined)
    return () => toastAndBack(t('General.ValidSuccess'), 0)
  }

  const checkOnce = isInProfile
    ? writeOnce(notStored, check, async () => isInProfile(await loadPersonalInfo()) && ({ outcome: 'right' } as const))
    : check

  const sms = useSmsCode({
    ...steps,
    sendErrors: { 429001: failAndStartOver, default: failAndStartOver, ...sendErrors },
    async check(code, token) {
      const result = await checkOnce(code, token)
      if (result.outcome === 'limit') void $firebaseLogEvent('驗證失敗次數達上限')
      if (result.outcome === 'expired') void $firebaseLogEvent('錯誤提示', '驗證碼失效')
      return result
    },
    onRight(token) {
      if (isVerified) return Promise.resolve(undefined)
      if (!onVerified) return Promise.resolve(finish())
      isVerified = true
      onVerified(token)
      return Promise.resolve(back)
    },
    onRightErrors: restartsOnFailure ? { default: failAndStartOver } : {},
    leave: startOver,
  })

  function start() {
    if (sms.busy.value) return
    if (!useAppStore().onLineType) return $disconnectionShowToast()
    isShown.value = true
    void focusField()
    return sms.sendCode({ isFirst: true })
  }

  /** The back arrow and the back key. */
  async function stepBack() {
    if (!isShown.value || isVerified) return back()
    const goesBack = await $confirm({ confirmTitle: t(backTitle), confirmText: t(backText) })
    if (goesBack === undefined) return
    void $firebaseLogEvent(backEvent, goesBack ? '確定返回' : '留下')
    if (goesBack) startOver()
  }

  async function closeStep() {
    if (isVerified) return back()
    const question = { confirmTitle: t('General.CloseStepAlertTitle'), confirmText: t('General.CloseStepAlertText') }
    const leaves = await $confirm(question)
    if (leaves === undefined) return
    void $firebaseLogEvent(leaves ? '中途放棄_確定離開' : '中途放棄_留下', closeInfo)
    if (leaves) back()
  }

  async function showSendLimit() {
    void $firebaseLogEvent('發送驗證碼次數達上限')
    const answer = await $confirm({
      confirmTitle: t('VerificationMobilePhone.ErrorAlert1Title'),
      confirmText: t('VerificationMobilePhone.ErrorAlert1'),
      cancelButton: t('VerificationMobilePhone.ErrorAlert1Btn'),
      cancelActs: true,
    })
    if (answer) back()
    else if (answer === false) await SuggestionFormBrowser()
  }

  return { sms, isShown, start, finish, hide, stepBack, closeStep, showSendLimit }
}

/** The field's number with its leading 0. If it isn't a mobile number, shows the error message and returns "". */
export function checkedPhone(field: ReturnType<typeof createField>, analyticsName: string) {
  const phone = fullPhone(field.text)
  if ($validPhoneNumber(phone)) return phone
  void $firebaseLogEvent('錯誤提示', `${analyticsName}_手機號碼格式錯誤`)
  void showFieldError(field, t('General.MobilePhoneValidError'))
  return ''
}
