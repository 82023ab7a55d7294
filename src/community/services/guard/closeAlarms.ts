import { ref, watch } from 'vue'
import { $sleep, joinTexts } from '@/base/data'
import { isPageIn } from '@/base/pagePaths'
import { $setLocalStorage, readStored } from '@/base/storage'
import { privateBAAlertEventClose, type PrivateAlarmEvent } from '@/backend/endpoints/alerts'
import { LostWrite } from '@/backend/http'
import { isUrgent } from '@/backend/live/alarmRecords'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { onResume } from '@/device/lifeCycle'
import { $alert, $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { reloadBehind } from '@/shell/dialogs/lostResponse'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { alarmPages, quietMoment } from '@/shell/notices/interruptions'
import { useAction } from '@/shell/page/useAction'
import { reloadPages } from '@/shell/page/useLoad'
import { frontView, isAlarmOpen } from '@/shell/router/frontView'
import { openInFront } from '@/shell/router/screens'
import { openPage } from '@/shell/router/views'
import { findHousehold, readHouseholds, type PhoneHousehold } from '../../households/phoneHouseholds'
import { findAlarm, readAlarms } from './alarms'
import { readGuardMode } from './modes'
import { t } from './texts'

// Closing the alarms also disarms the home. Whoever believes that it is still armed would leave it open, so they are told
// wherever they are by then, also after a restart or a sign-out.

const storageKey = 'disarmedHomes'

const readClosings = () => readStored<PhoneHousehold[]>(storageKey) ?? []

const isOther =
  ({ tabletId }: PhoneHousehold) =>
  (closing: PhoneHousehold) =>
    String(closing.tabletId) !== String(tabletId)

/** Whoever sets the mode of a home needs no message about it. */
export function forgetDisarmed(household: PhoneHousehold) {
  const others = readClosings().filter(isOther(household))
  if (others.length) $setLocalStorage(storageKey, JSON.stringify(others))
  else localStorage.removeItem(storageKey)
}

const remember = (household: PhoneHousehold) =>
  $setLocalStorage(storageKey, JSON.stringify([...readClosings(), household]))

const openGuard = ({ comId, tabletId }: PhoneHousehold) =>
  openInFront(() => openPage('guard', {}, { view: frontView(), query: { comId, tabletId } }))

/** A push may have opened another household's page by now. */
const textAbout = ({ name }: PhoneHousehold, ...lines: string[]) => joinTexts([name, ...lines], '\n')

/** Closings under way, and messages about them that are open. */
const busy = ref(0)

/** A message that nobody has answered follows later: an alarm, a sign-out or a restart closes it. */
async function whileTelling(work: Promise<unknown>) {
  busy.value++
  await work.finally(() => busy.value--)
  if (readClosings().length) tellAgain().catch(() => undefined) // the next start tries again
}

async function ask(household: PhoneHousehold, confirmTitle: string, text: string) {
  const outdated = new AbortController()
  async function closeIfArmed() {
    if (await readGuardMode(household)) outdated.abort()
  }
  // The family may have armed the home after the app was left, and somebody else may do so while an alarm is open.
  const stops = [onResume(() => void closeIfArmed().catch(() => undefined)), watch(isAlarmOpen, () => outdated.abort())]
  const question = {
    confirmTitle,
    confirmText: textAbout(household, text),
    confirmButton: t('CloudMachine.GoToSetting'),
    cancelButton: t('CloudMachine.Later'),
    signal: outdated.signal,
  }
  const wantsToArm = await reloadBehind($confirm(question))
  stops.forEach((stop) => stop())
  if (wantsToArm !== undefined) forgetDisarmed(household)
  if (!wantsToArm) return
  remember(household) // until it is armed; others come first
  await openGuard(household)
}

const tell = (...message: Parameters<typeof ask>) => whileTelling(ask(...message))

const tellClosed = (household: PhoneHousehold) =>
  tell(household, t('CloudMachine.ClosedAlarm'), t('CloudMachine.PleaseResetSecurity'))
const tellMaybeDisarmed = (household: PhoneHousehold) =>
  tell(household, t('General.UnconfirmedTitle'), t('CloudMachine.MayBeDisarmed'))

/** Whether an open alarm comes first: one of this household, or one that the user is looking at. */
const isAlarmFirst = ({ tabletId }: PhoneHousehold) =>
  useOpenAlarms().all.some(
    (alarm) => String(alarm.tabletId) === String(tabletId) || isPageIn(useAppStore().viewName, alarmPages),
  )

async function tellWhatHolds(household: PhoneHousehold) {
  const isOurs = findHousehold(await readHouseholds(), household.tabletId)
  const mode = isOurs && (await readGuardMode(household).catch(() => null))
  if (!isOurs || mode) forgetDisarmed(household)
  else await (mode === 0 ? tellClosed : tellMaybeDisarmed)(household)
}

/** Tells of one disarmed home after the other, once nothing more urgent is open. */
export async function tellAgain() {
  await useOpenAlarms().read()
  const next = () => (busy.value ? undefined : readClosings().find((household) => !isAlarmFirst(household)))
  await quietMoment(() => next() !== undefined)
  const household = next()
  if (household) await whileTelling(tellWhatHolds(household))
}

/**
 * The urgent alarms that have come in since these were listed. They are always among the latest. If the list couldn't be
 * read, there is nothing to tell them from.
 */
const newAmong = (latest: PrivateAlarmEvent[], listed: PrivateAlarmEvent[]) =>
  listed.length ? latest.filter((alarm) => isUrgent(alarm) && !findAlarm(listed, alarm)) : []

/** One line for a detector that has gone off again and again. */
const linesOf = (alarms: PrivateAlarmEvent[]) => [
  ...new Set(alarms.map(({ TagName, TagMean }) => joinTexts([...new Set([TagName, TagMean])], t('General.Colon')))),
]

async function sendClosing(household: PhoneHousehold) {
  const isFirst = readClosings().every(isOther(household))
  remember(household)
  try {
    await privateBAAlertEventClose({ TabletId: household.tabletId })
  } catch (error) {
    if (isFirst && !(error instanceof LostWrite)) forgetDisarmed(household)
    throw error
  }
}

const readLatest = async ({ tabletId }: PhoneHousehold) =>
  readAlarms(tabletId).then(
    ({ items }) => items,
    () => [],
  )

/** Names the alarms that have been closed although nobody had seen them. */
async function tellClosedToo(household: PhoneHousehold, listed: PrivateAlarmEvent[]) {
  const closed = newAmong(await readLatest(household), listed).filter(({ IsNormal }) => IsNormal)
  const alertText = textAbout(household, ...linesOf(closed), t('CloudMachine.ClosedToo'))
  if (closed.length) $alert({ alertTitle: t('CloudMachine.NewAlarm'), alertText })
}

/** Outlives the page, as a push may open another one. */
function closeNow(household: PhoneHousehold, listed: PrivateAlarmEvent[]) {
  const alertAbout = (alertTitle: string, text: string, confirmButton: string) =>
    $alert({ alertTitle, alertText: textAbout(household, text), confirmButton })
  const noResponse = t('CloudMachine.NoResponsePleaseManualClose')
  const tryAgain = t('CloudMachine.ReTryOrManualClose')
  const { run } = useAction(
    async () => {
      await sendClosing(household)
      void tellClosedToo(household, listed)
      return () => tellClosed(household)
    },
    {
      spinner: true,
      errors: {
        400021: () => alertAbout(t('CloudMachine.CloseFail'), noResponse, t('CloudMachine.Confirm')),
        default: () => alertAbout(t('CloudMachine.RemoteCloseFail'), tryAgain, t('CloudMachine.Back')),
        unknown: () => tellMaybeDisarmed(household),
      },
    },
  )
  return whileTelling(run())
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
export async function closeAlarms(household: PhoneHousehold, listed: PrivateAlarmEvent[]) {
  const open = listed.filter((alarm) => !alarm.IsNormal && isUrgent(alarm))
  const question = textAbout(household, ...linesOf(open), t('CloudMachine.CheckSafe'))
  if (!(await wantsToClose(t('CloudMachine.CheckCloseAlarm'), question))) return
  const check = Promise.race([readLatest(household), $sleep(longestCheck)])
  const latest = (await whileWaiting(check, !isAlarmOpen.value)) ?? []
  const unseen = newAmong(latest, listed).filter(({ IsNormal }) => !IsNormal)
  if (unseen.length) {
    const text = textAbout(household, ...linesOf(unseen), t('CloudMachine.NotClosedYet'))
    if (!(await wantsToClose(t('CloudMachine.NewAlarm'), text))) return
  } else if (open.length && open.every((alarm) => findAlarm(latest, alarm)?.IsNormal)) {
    // Somebody else was faster, and may have armed the home again.
    reloadPages()
    return $showToast(t('CloudMachine.AlreadyClosed'))
  }
  await closeNow(household, [...listed, ...latest])
}
