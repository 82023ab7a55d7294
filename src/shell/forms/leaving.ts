import { $firebaseLogEvent } from '@/base/analytics'
import { $sleep } from '@/base/data'
import { useAppStore } from '@/backend/store/appStore'
import { t } from '@/i18n/messages'
import { $confirm, $showToast } from '../dialogs/dialogs'
import { askBeforeClosing } from '../router/closing'
import { loginScreenClose } from '../router/screens'

/** Analytics event names for going back one step and for cancelling the whole flow. */
const events = {
  back: ['中途返回_確定返回', '中途返回_留下'],
  end: ['中途結束步驟_確定結束', '中途結束步驟_留下'],
} as const

/** Set while a finished flow is closing its screen, when leaving needs no confirmation. */
let isClosing = false

/** Asks for confirmation before the user leaves a step. `info` is the step's name in analytics. */
export async function confirmLeaving(
  question: { title: string; text: string },
  event: keyof typeof events,
  info: string,
  leave: () => unknown,
) {
  if (isClosing) return
  const [left, stayed] = events[event]
  const leaves = await $confirm({ confirmTitle: question.title, confirmText: question.text })
  if (leaves === undefined) return
  void $firebaseLogEvent(leaves ? left : stayed, info)
  if (leaves) void leave()
}

/** Asks before a push or a link closes what is half done, for as long as the component exists. */
export const askBeforeLosing = (isHalfDone: () => boolean) =>
  askBeforeClosing(
    () =>
      !isHalfDone() ||
      $confirm({
        confirmTitle: t('General.LeaveStepTitle'),
        confirmText: t('General.LeaveStepText'),
        confirmButton: t('General.LeaveOrder'),
        cancelButton: t('General.StayHere'),
      }),
  )

/** The same for a step on the login screen. */
export const askBeforeEnding = (isHalfDone = () => true) =>
  askBeforeLosing(() => !isClosing && useAppStore().loginPageOpen && isHalfDone())

const timeToRead = 1000

/** Shows a toast, then closes the login screen after 1 s. */
export async function toastAndClose(news: string) {
  $showToast(news)
  isClosing = true
  await $sleep(timeToRead)
  isClosing = false
  loginScreenClose()
}
