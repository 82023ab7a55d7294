import { joinTexts } from '@/base/data'
import { $setLocalStorage, readStored } from '@/base/storage'
import { privateBAAlertEventClose, type PrivateAlarmEvent } from '@/backend/endpoints/alerts'
import { LostWrite, requireSuccess } from '@/backend/http'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { offerToCheck } from '@/shell/dialogs/lostResponse'
import { useAction } from '@/shell/page/useAction'
import { reloadPages } from '@/shell/page/useLoad'
import { frontView } from '@/shell/router/frontView'
import { openPage, transitionEnded } from '@/shell/router/views'
import { readAlarms } from './alarms'
import { findHousehold, readHouseholds, type GuardHousehold } from './guardHouseholds'
import { readGuardMode } from './modes'
import { t } from './texts'

// Closing the alarms also disarms the home. Whoever believes that it is still armed would leave it open, so they are told
// wherever they are by then, also after a restart.

const storageKey = 'disarmedHome'

const remember = (household: GuardHousehold, isClosed: boolean) =>
  $setLocalStorage(storageKey, JSON.stringify({ ...household, isClosed }))
const forget = () => localStorage.removeItem(storageKey)

async function openGuard({ comId, tabletId }: GuardHousehold) {
  const view = frontView()
  await transitionEnded(view)
  void openPage('guard', {}, { view, query: { comId, tabletId } })
}

const textAbout = ({ name }: GuardHousehold, text: string) => joinTexts([name, text], '\n')

async function tellDisarmed(household: GuardHousehold) {
  const question = {
    confirmTitle: t('CloudMachine.ClosedAlarm'),
    confirmText: textAbout(household, t('CloudMachine.PleaseResetSecurity')),
    confirmButton: t('CloudMachine.GoToSetting'),
    cancelButton: t('CloudMachine.Later'),
    staysOpen: true,
  }
  if (await $confirm(question, forget, forget)) await openGuard(household)
}

async function tellMaybeDisarmed(household: GuardHousehold) {
  const text = textAbout(household, t('CloudMachine.MayBeDisarmed'))
  const wantsToLook = await offerToCheck(t('CloudMachine.GoToSetting'), text, true)
  forget()
  if (wantsToLook) await openGuard(household)
}

/** For when the app has ended before the outcome was read. */
export async function tellAfterRestart() {
  const household = readStored<GuardHousehold & { isClosed: boolean }>(storageKey)
  if (!household) return
  const isOurs = findHousehold(await readHouseholds(), household.tabletId)
  const mode = isOurs && (await readGuardMode(household).catch(() => null))
  if (!isOurs || mode) return forget()
  await (household.isClosed && mode === 0 ? tellDisarmed : tellMaybeDisarmed)(household)
}

/** New alarms are always among the latest. */
async function alarmsSince(known: PrivateAlarmEvent[], { tabletId }: GuardHousehold) {
  const { items } = await readAlarms(tabletId)
  return items.filter(({ Id }) => !known.some((alarm) => String(alarm.Id) === String(Id)))
}

function tellNewAlarms(alarms: PrivateAlarmEvent[], text: string) {
  const names = alarms.map(({ TagName, TagMean }) => joinTexts([TagName, TagMean], t('General.Colon')))
  if (alarms.length) $alert({ alertTitle: t('CloudMachine.NewAlarm'), alertText: [...names, text].join('\n') })
}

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
  remember(household, false)
  try {
    requireSuccess(await privateBAAlertEventClose({ TabletId: household.tabletId }))
    remember(household, true)
  } catch (error) {
    if (!(error instanceof LostWrite)) forget()
    throw error
  }
}

/** Closes the household's alarms, unless one has come in that isn't among those that the resident has `seen`. */
export function closeAlarms(household: GuardHousehold, seen: PrivateAlarmEvent[]) {
  const { run } = useAction(
    async () => {
      const latest = await alarmsSince(seen, household)
      const unseen = latest.filter(({ IsNormal }) => !IsNormal)
      if (unseen.length) return () => tellNewAlarms(unseen, t('CloudMachine.NotClosedYet'))

      await sendClosing(household)
      void useOpenAlarms().forgetHousehold(household.tabletId)
      reloadPages()
      // The unit takes seconds to close them, and what comes in meanwhile is closed too.
      void alarmsSince([...seen, ...latest], household).then(
        (later) =>
          tellNewAlarms(
            later.filter(({ IsNormal }) => IsNormal),
            t('CloudMachine.ClosedToo'),
          ),
        () => undefined, // the list shows them
      )
      return () => tellDisarmed(household)
    },
    { spinner: true, errors: { ...closeErrors, unknown: () => tellMaybeDisarmed(household) } },
  )
  return run()
}
