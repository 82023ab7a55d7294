import { computed, ref } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { logCrashMessage, maskedText, recordCrashError } from '@/base/crashLog'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { formatDate } from '@/base/dates'
import { serviceAccountSetCreateNewPhone, thisPhone } from '@/backend/endpoints/memberAccounts'
import { askHost, dataOf, errorCode, LostWrite, rethrow } from '@/backend/http'
import { completeSignIn } from '@/backend/session/signIn'
import { useAppStore } from '@/backend/store/appStore'
import { notStored, writeOnce } from '@/backend/writeOnce'
import { useBackKey } from '@/shell/router/backKey'
import { openBrowserByAuth } from '@/navigation/browser/memberAuth'
import { $alert, $errorAlert } from '@/shell/dialogs/dialogs'
import { loginScreenBack } from '@/shell/router/screens'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { pickBirthday, pickGender, type Gender } from '../profile/aboutMember'
import { createField, focusField, fullPhone, isPassword, showFieldError } from '@/shell/forms/fields'
import { receiveHouseholdGift } from '@/community/households/householdGift'
import { askBeforeEnding, toastAndClose, confirmLeaving } from '@/shell/forms/leaving'
import { t } from '../texts'
import { reportRegistration } from './reportRegistration'
import { formSubmit, useAction } from '@/shell/page/useAction'
import { signInByPhone } from '../signIn/signInByPhone'
import { smsCodes } from '../smsCode/smsCodes'
import { useSmsCode } from '../smsCode/useSmsCode'

/** Logs why the sign-up failed, without the user's input. */
function reportFailure(failure: unknown) {
  const text = maskedText(failure)
  logCrashMessage('[register debug] register error, error code=', errorCode(failure))
  void $firebaseLogEvent('memberRegister_Error', text)
  recordCrashError(text, text)
}

/** Sign-up for a new phone number: SMS code first, then the personal details. */
export function useMemberSignUp(phoneNumber = '') {
  const store = useAppStore()
  const phone = fullPhone(phoneNumber)
  /** 2 code, 3 details; step 1 was the phone number on the sign-in page. */
  const stepIndex = ref<2 | 3>(2)
  const userName = createField()
  const postalName = createField()
  const password = createField()
  const birthday = ref<Date>()
  const gender = ref<Gender>()
  const isFilled = computed(() => userName.text && birthday.value && gender.value && password.text)
  let passwordToken = ''

  const sms = useSmsCode({
    async send() {
      const token = await smsCodes.signUp.send(phone)
      void $firebaseLogEvent('會員驗證簡訊', '會員註冊')
      return token
    },
    check: smsCodes.signUp.check,
    onRight(token) {
      passwordToken = token
      stepIndex.value = 3
      return Promise.resolve(() => focusField())
    },
    leave: loginScreenBack,
    helpInfo: '驗證手機號碼',
  })

  const selectBirthday = async () => void (birthday.value = (await pickBirthday(birthday.value)) ?? birthday.value)
  const selectGender = async () => void (gender.value = (await pickGender(gender.value)) ?? gender.value)

  async function sendDetails(newPassword: string) {
    const about = {
      password: newPassword,
      userName: userName.text,
      recipientName: postalName.text,
      birthday: birthday.value ? formatDate(birthday.value, 'YYYY-MM-DD') : '',
      gender: gender.value ?? '',
      deviceCode: $getLocalStorageControl('code'),
    }
    logCrashMessage('[register debug] postCreateNewPhone start')
    const answer = await serviceAccountSetCreateNewPhone(
      { ...about, ...(await thisPhone()) },
      { RegisterVerificationToken: `SetPasswordVerificationToken ${passwordToken}` },
    )
    logCrashMessage('[register debug] postCreateNewPhone done')
    return dataOf(answer)
  }

  /**
   * If only the response was lost, the account exists, and its code can't be used again. It has this password, so signing
   * in doesn't count as a wrong one.
   */
  const createAccount = writeOnce(notStored, sendDetails, (sent) =>
    askHost(signInByPhone(phone, sent), { yes: (tokens) => tokens, no: () => false as const, unknown: rethrow }),
  )

  let mayExist = false

  async function register() {
    const hasActivated = store.openTabletAndLogin
    try {
      const sent = password.text
      const tokens = await createAccount(sent)
      mayExist = true
      await completeSignIn(tokens, { again: () => signInByPhone(phone, sent) })
    } catch (failure) {
      mayExist ||= failure instanceof LostWrite
      if (errorCode(failure) !== 401000) reportFailure(failure)
      throw failure
    }
    void reportRegistration()
    const showGift = hasActivated ? receiveHouseholdGift() : undefined
    return async () => {
      await toastAndClose(t('MemberSignUp.RegisterSuccess'))
      void openBrowserByAuth()
      void showGift?.()
    }
  }

  /** The code is used up. An earlier try may have created the account. */
  const explainRefusal = () => (mayExist ? $alert(t('MemberSignUp.MayExist'), loginScreenBack) : sms.giveUp())

  const registration = useAction(register, { ...formSubmit, errors: { 401000: explainRefusal } })

  function submit() {
    if (!isFilled.value) return
    if (!isPassword(password.text)) return showFieldError(password, t('MemberSignUp.PasswordValidError'))
    return registration.run()
  }

  function goBackPage() {
    const step = stepIndex.value === 2 ? 'StepSecond' : 'StepThird'
    const question = {
      title: t(`MemberSignUp.${step}BackConfirmTitle`),
      text: t(`MemberSignUp.${step}BackConfirmText`),
    }
    return confirmLeaving(question, 'back', stepIndex.value === 2 ? '註冊驗證' : '註冊頁', loginScreenBack)
  }

  useBackKey(goBackPage)
  askBeforeEnding()
  usePageEvents({
    pageBeforeIn: () => void $firebaseSetCurrentScreen('驗證手機號碼'),
    pageAfterIn: () => focusField(),
  })
  if (phone) void sms.sendCode({ isFirst: true })
  else void $errorAlert().then(goBackPage)

  return {
    phone,
    stepIndex,
    sms,
    userName,
    postalName,
    password,
    birthday,
    selectBirthday,
    gender,
    selectGender,
    isFilled,
    submit,
    goBackPage,
  }
}
