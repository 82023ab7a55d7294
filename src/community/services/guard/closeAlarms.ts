import { $sleep, joinTexts } from '@/base/data'
import { $getLocalStorage, $setLocalStorage, parseRecord } from '@/base/storage'
import { privateBAAlertEventClose, type PrivateAlarmEvent } from '@/backend/endpoints/alerts'
import { LostWrite, requireSuccess } from '@/backend/http'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { onSignOut } from '@/backend/store/state'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { reloadBehind } from '@/shell/dialogs/lostResponse'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { quietMoment } from '@/shell/notices/interruptions'
import { useAction } from '@/shell/page/useAction'
import { frontView } from '@/shell/router/frontView'
import { openPage, transitionEnded } from '@/shell/router/views'
import { isUrgent, readAlarms } from './alarms'
import { findHousehold, readHouseholds, type GuardHousehold } from './guardHouseholds'
import { readGuardMode } from './modes'
import { t } from './texts'

// Closing the alarms also disarms the home. Whoever believes that it is still armed would leave it open, so they are told
// wherever they are by then, also after a restart or a sign-out.

const storageKey = 'disarmedHome'

const remember = (household: GuardHousehold) =>
  $setLocalStorage(storageKey, JSON.stringify({ ...household, time: Date.now() }))
const forget = () => localStorage.removeItem(storageKey)

async function openGuard({ comId, tabletId }: GuardHousehold) {
  const view = frontView()
  await transitionEnded(view)
  void openPage('guard', {}, { view, query: { comId, tabletId } })
}

async function tell(household: GuardHousehold, confirmTitle: string, text: string) {
  const question = {
    confirmTitle,
    confirmText: joinTexts([household.name, text], '\n'),
    confirmButton: t('CloudMachine.GoToSetting'),
    cancelButton: t('CloudMachine.Later'),
    staysOpen: true,
  }
  void useOpenAlarms().read()
  const wantsToArm = await reloadBehind($confirm(question, forget, forget))
  void useOpenAlarms().read() // the unit takes seconds to close the alarms
  if (wantsToArm) await openGuard(household)
}

const tellClosed = (household: GuardHousehold) =>
  tell(household, t('CloudMachine.ClosedAlarm'), t('CloudMachine.PleaseResetSecurity'))
const tellDisarmed = (household: GuardHousehold) =>
  tell(household, t('CloudMachine.SecurityUnSet'), t('CloudMachine.PleaseResetSecurity'))
const tellMaybeDisarmed = (household: GuardHousehold) =>
  tell(household, t('General.UnconfirmedTitle'), t('CloudMachine.MayBeDisarmed'))

/** For when the app or the session has ended before the outcome was read. */
export async function tellAgain() {
  const record = $getLocalStorage(storageKey)
  const household = parseRecord<GuardHousehold>(record)
  if (!household) return
  await useOpenAlarms().read()
  await quietMoment(() => !useOpenAlarms().list.some(({ tabletId }) => String(tabletId) === String(household.tabletId)))
  const isOurs = findHousehold(await readHouseholds(), household.tabletId)
  const mode = isOurs && (await readGuardMode(household).catch(() => null))
  if ($getLocalStorage(storageKey) !== record) return // has been told, or will be, as alarms have been closed again
  if (!isOurs || mode) return forget()
  await (mode === 0 ? tellDisarmed : tellMaybeDisarmed)(household)
}
onSignOut(() => void tellAgain())

/**
 * The urgent alarms that aren't among the `known` ones. New ones are always among the latest. Without known ones, the list
 * couldn't be read, and there is nothing to tell them from.
 */
async function readNewAlarms(known: PrivateAlarmEvent[], { tabletId }: GuardHousehold) {
  if (!known.length) return []
  const { items } = await readAlarms(tabletId)
  return items.filter((item) => isUrgent(item) && !known.some(({ Id }) => String(Id) === String(item.Id)))
}

const textAbout = (alarms: PrivateAlarmEvent[], text: string) =>
  [...alarms.map(({ TagName, TagMean }) => joinTexts([TagName, TagMean], t('General.Colon'))), text].join('\n')

const closeErrors = {
  400021: () =>
    $alert({
      alertTitle: t('CloudMachine.CloseFail'),
      alertText: t('CloudMachine.NoResponsePleaseManualClose'),
      confirmButton: t('CloudMachine.Confirm'),
    }),
  default: () =>
    $alert({
      alertTitle: t('CloudMachine.RemoteCloseFail'),
      alertText: t('CloudMachine.ReTryOrManualClose'),
      confirmButton: t('CloudMachine.Back'),
    }),
}

async function sendClosing(household: GuardHousehold) {
  remember(household)
  try {
    requireSuccess(await privateBAAlertEventClose({ TabletId: household.tabletId }))
  } catch (error) {
    if (!(error instanceof LostWrite)) forget()
    throw error
  }
}

/** Names the alarms that have been closed although nobody had seen them. */
async function tellClosedToo(known: PrivateAlarmEvent[], household: GuardHousehold) {
  const alarms = await readNewAlarms(known, household).catch(() => []) // the list shows them
  const closed = alarms.filter(({ IsNormal }) => IsNormal)
  if (closed.length)
    $alert({ alertTitle: t('CloudMachine.NewAlarm'), alertText: textAbout(closed, t('CloudMachine.ClosedToo')) })
}

const wantsToClose = (confirmTitle: string, confirmText: string) =>
  $confirm({
    confirmTitle,
    confirmText,
    confirmButton: t('CloudMachine.CloseAlarm'),
    cancelButton: t('CloudMachine.NotCloseAlarm'),
  })

/** How long a siren may howl on while the app looks for new alarms. */
const longestCheck = 2000

/** Asks, and closes the household's alarms. Asks once more if others than the `listed` ones have come in meanwhile. */
export async function closeAlarms(household: GuardHousehold, listed: PrivateAlarmEvent[]) {
  if (!(await wantsToClose(t('CloudMachine.CheckCloseAlarm'), t('CloudMachine.CheckSafe')))) return
  const check = readNewAlarms(listed, household).catch(() => [])
  const latest = (await whileWaiting(Promise.race([check, $sleep(longestCheck)]))) ?? []
  const unseen = latest.filter(({ IsNormal }) => !IsNormal)
  const text = textAbout(unseen, t('CloudMachine.NotClosedYet'))
  if (unseen.length && !(await wantsToClose(t('CloudMachine.NewAlarm'), text))) return

  // Outlives the page: a push may open another one.
  const { run } = useAction(
    async () => {
      await sendClosing(household)
      void tellClosedToo([...listed, ...latest], household)
      return () => tellClosed(household)
    },
    { spinner: true, errors: { ...closeErrors, unknown: () => tellMaybeDisarmed(household) } },
  )
  await run()
}
