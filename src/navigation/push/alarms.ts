import { $sleep, joinTexts } from '@/base/data'
import { $setLocalStorage, readStored } from '@/base/storage'
import type { OpenAlarm } from '@/backend/live/alarmRecords'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { useMemberUpgradeStore } from '@/backend/store/memberUpgrade'
import { showAlarmNotice } from '@/device/dialogs/notice'
import type { PushNotification } from '@/device/push/push'
import { putOffInvitation } from '@/shell/memberUpgrade/memberUpgrade'
import { frontView } from '@/shell/router/frontView'
import { activePage, frontRouter, transitionEnded } from '@/shell/router/views'
import { textsOf } from '../browser/pageMessages'
import { pushAction } from './routing'

/** States in which a push must not navigate. */
export const isBusy = () => useAppStore().systemMaintenance.open || useMemberUpgradeStore().isUpgrading

export const isAlarm = ({ additionalData }: PushNotification) => additionalData.FeatureName === 'BA-alert'

const valuesOf = ({ additionalData, message = '' }: PushNotification) => {
  const { ComId = '', TabletId = '', TagLevel = '' } = textsOf(additionalData.Details)
  return { ComId, TabletId, TagLevel, Id: textsOf(additionalData).Id || message }
}

const hasHome = (comId: string) => useAppStore().comInfo?.some(({ id }) => id === comId) ?? false

const isCovered = () => document.querySelector('dialog[open], :is(.popup, .sheet-modal).modal-in') !== null

/** Whether the user sees the home page, which has the open alarms at its top. */
const isHome = () => activePage() === 'index' && !isCovered()

/** Whether the user sees the alarm's own page, or a list with the alarm. */
function isOnItsPage(push: PushNotification) {
  if (isCovered()) return false
  const { ComId, TabletId, TagLevel, Id } = valuesOf(push)
  const { name, params, query } = frontRouter().currentRoute
  if (name === 'cloudMachineAlarmList') return query.tabletId === TabletId
  if (name === 'BAalertDetail') return !TabletId && params.id === Id
  if (name !== 'BAalertList') return false // also while the login screen opens, whose route has no query yet
  // An urgent alarm's level has its own tab in the list.
  const isInTab = Number(TagLevel) < 3 || query.tagLevel === TagLevel
  return !ComId || (!TabletId && params.comId === ComId && isInTab)
}

/** In seconds. */
const timeToSee = 5
/** For a lesser alarm, which the host doesn't list. */
const timeOfLesser = 30

/**
 * Ends a notice when its home has left this phone, when a page has shown the alarm for a while, or when the host doesn't
 * list it any more.
 */
function endWhenSeen(push: PushNotification, end: AbortController) {
  const { isListed } = useOpenAlarms()
  const { ComId, TabletId } = valuesOf(push)
  const alarm = { tabletId: TabletId, id: textsOf(push.additionalData).Id }
  const hadHome = hasHome(ComId)
  let wasListed = false
  let seen = 0
  let unlisted = 0
  const timer = setInterval(() => {
    if (document.hidden) return
    const isOpen = isListed(alarm)
    wasListed ||= isOpen === true
    if (isOnItsPage(push) || (isOpen !== false && isHome())) seen++
    if (isOpen === false) unlisted++
    const isOver = isOpen === false && (wasListed || unlisted > timeOfLesser)
    if (isOver || seen >= timeToSee || (hadHome && !hasHome(ComId))) end.abort()
  }, 1000)
  end.signal.addEventListener('abort', () => clearInterval(timer))
}

/** The alarms whose notices are on the screen. Kept over a restart, for when the host can't be asked about them. */
const shown = new Map<string, { push: PushNotification; end: AbortController }>()
const storageKey = 'alarmNotices'
const keepShown = () => $setLocalStorage(storageKey, JSON.stringify([...shown.values()].map(({ push }) => push)))

const iconOf = (level: string) => {
  const levels = level === '3' || level === '4' ? `L${level}` : 'L1L2'
  return `/static/img/BA-alert/ba_${levels}_icon.png`
}

/** Shows an alarm above everything. When its push comes again, that takes the place of the first. */
async function showAlarm(push: PushNotification) {
  const { title = '', subtitle, message = '' } = push
  const { TabletId, TagLevel, Id } = valuesOf(push)
  const key = `${TabletId} ${Id}`
  shown.get(key)?.end.abort()
  const end = new AbortController()
  shown.set(key, { push, end })
  keepShown()
  endWhenSeen(push, end)
  const isTapped = await showAlarmNotice({ title, subtitle, message, icon: iconOf(TagLevel) }, end.signal)
  end.abort()
  if (shown.get(key)?.end === end) shown.delete(key)
  keepShown()
  if (isTapped) await openAlarm(push, 'tipClick')
}

let lastTapped: PushNotification | undefined

/** Opens a tapped alarm. Where its page can't open, or something covers it, the notice stays. */
async function openAlarm(push: PushNotification, trigger: 'enter' | 'tipClick') {
  lastTapped = push
  putOffInvitation()
  if (!isBusy()) {
    await pushAction(push, trigger)
    await transitionEnded(frontView())
  }
  if (!isOnItsPage(push)) await showAlarm(push)
}

/** Shows the notice again that has led to an alarm's page, which could not be loaded and closes. */
export function returnToNotice(id: string) {
  if (lastTapped && valuesOf(lastTapped).Id === id) void showAlarm(lastTapped)
}

/** Alarms that the user has been told of. */
const told = new Set<string>()
/** When a push has last told of an alarm in this household: the host lists those without their ids. */
const lastPushes = new Map<string, number>()
const timeToRead = 60_000

function isJustTold({ TabletId, Id }: ReturnType<typeof valuesOf>) {
  const notices = [...shown.values()].map(({ push }) => valuesOf(push))
  if (!TabletId) return notices.some((notice) => notice.Id === Id)
  return (
    notices.some((notice) => notice.TabletId === TabletId) || Date.now() - (lastPushes.get(TabletId) ?? 0) < timeToRead
  )
}

function rememberPush(push: PushNotification) {
  const { TabletId, Id } = valuesOf(push)
  if (TabletId) lastPushes.set(TabletId, Date.now())
  else told.add(Id)
}

export function receiveAlarm(push: PushNotification) {
  rememberPush(push)
  void useOpenAlarms().expectAlarm(push)
  void (push.additionalData.foreground ? showAlarm(push) : openAlarm(push, 'enter'))
}

/** The push of an alarm, which may never have come. */
const pushOf = ({ key, id, community, where, what, comId, tabletId, level }: OpenAlarm): PushNotification => ({
  title: community,
  message: joinTexts([where, what], ' · '),
  additionalData: {
    FeatureName: 'BA-alert',
    foreground: true,
    Id: id ?? key,
    Details: { ComId: comId, TabletId: tabletId, TagLevel: level },
  },
})

let isRestored = false

/** Shows the notices that a restart has cut off, unless no alarm is open any more. */
function restoreShown() {
  if (isRestored) return
  isRestored = true
  if (useOpenAlarms().isCalm) return keepShown()
  for (const push of readStored<PushNotification[]>(storageKey) ?? []) {
    if (!hasHome(valuesOf(push).ComId)) continue
    rememberPush(push)
    void showAlarm(push)
  }
}

/** In seconds. A page that a tapped push or a link opens may take the place of the home page at once. */
const timeAtHome = 2

/** Shows an alarm unless the home page, which has it at its top, stays open long enough. */
async function showUnlessAtHome(alarm: OpenAlarm) {
  const isAtHome = isHome()
  for (let seconds = 0; isHome(); seconds += document.hidden ? 0 : 1) {
    if (seconds === timeAtHome) return
    await $sleep(1000)
  }
  const push = pushOf(alarm)
  const isOpen = useOpenAlarms().list.some(({ key }) => key === alarm.key)
  const isOpened = isAtHome && isOnItsPage(push) // by a tap on its card
  if (isOpen && !isOpened) await showAlarm(push)
}

/** Shows the open alarms of which neither a push nor the home page has told. */
export function showUntoldAlarms() {
  restoreShown()
  for (const alarm of useOpenAlarms().list) {
    const values = valuesOf(pushOf(alarm))
    const key = joinTexts([values.TabletId, values.Id])
    if (told.has(key)) continue
    told.add(key)
    if (!isJustTold(values)) void showUnlessAtHome(alarm)
  }
}

/** For a screen that has covered the app by itself, and with it the alarms that the user has seen. */
export function showAlarmsAgain() {
  told.clear()
  showUntoldAlarms()
}
