/*
 * Runs the form for the start and stop of a scheduled charge, from reading the connector and its
 * schedule to saving and leaving. A read fills in `times` and keeps the same values in `opened`;
 * comparing the two tells whether the member has changed anything, which decides if a later read
 * may overwrite the form and if leaving needs a question. Until a start is picked, that of a new
 * schedule follows the clock. Saving checks the start first, then posts a new schedule, or patches
 * the one that was read after merging the edits with what the server has by then.
 */
import { computed, ref, watch } from 'vue'
import { formatPhoneTime } from '@/base/dates'
import { listOf } from '@/base/data'
import type { PageRoute } from '@/base/pagePaths'
import { storePlain } from '@/base/storage'
import {
  evChargingActiveObjects,
  evChargingConnectors,
  patchEvChargingSchedules,
  postEvChargingSchedules,
  type ChargingSchedule,
} from '@/backend/endpoints/charging'
import { dataOf, LostWrite } from '@/backend/http'
import { pickDate } from '@/device/dialogs/pickers'
import { alertAndWait, $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { askToCheck } from '@/shell/dialogs/lostResponse'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { formSubmit, useAction } from '@/shell/page/useAction'
import { useAgreement } from '@/shell/page/useAgreement'
import { useLoad } from '@/shell/page/useLoad'
import { useNow } from '@/shell/page/useNow'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useBackKey } from '@/shell/router/backKey'
import { chargingTime } from '../amounts'
import { t } from '../texts'
import { pickableTimes, timeProblem, type ScheduleTimes } from './scheduleTimes'

/** Somebody has set a schedule on this charger already, perhaps the member on another phone. */
const alreadyScheduled = 400034

/** Local time without seconds or zone: "2024-05-01T08:30". */
const formatDateTime = (time?: number) => (time === undefined ? null : formatPhoneTime(time, 'YYYY-MM-DD[T]HH:mm'))

/**
 * A falsy result of `chargingTime`, such as 0 or NaN, counts as no time, so it isn't shown or sent
 * as a date.
 */
const timesOf = ({ StartTime, StopTime }: ChargingSchedule) => ({
  start: chargingTime(StartTime) || undefined,
  stop: chargingTime(StopTime) || undefined,
})

export const shownTime = (time?: number) => (time === undefined ? '' : formatPhoneTime(time, 'YYYY/MM/DD HH:mm'))

/**
 * When a charge on a private charger starts and stops. `type` is "Add" for a new schedule, "Edit" for a waiting one, and
 * "Setting" for the stop time of a charge that a schedule has started.
 */
export function useScheduleSetting({ params }: PageRoute<'chargingSettingSchedule'>) {
  const { type, chargerType, tabletId, contractMode, connectorSn = '' } = params
  const navigation = usePageNavigation()
  const times = ref<ScheduleTimes>({})
  /** A new schedule starts at once until another start is picked. */
  const startsNow = ref(type === 'Add')
  /** As they were when the page filled them in. */
  let opened: ScheduleTimes = {}
  // While the start follows the clock it drifts away from `opened.start`, which isn't an edit.
  // Comparing it then would keep a later read from filling in the form.
  const isEdited = () => times.value.stop !== opened.stop || (!startsNow.value && times.value.start !== opened.start)

  async function getConnectors() {
    const communities = dataOf(
      await evChargingConnectors({ ChargerType: Number(chargerType), ConnectorSn: connectorSn }),
    )
    // Takes the last community and its first connector; if either is absent, the whole read fails.
    const station = Object.values(communities).at(-1)
    const [connector] = listOf(station?.Connectors)
    if (!station || !connector) throw new Error('The connector is missing')
    return { communityName: station.CommunityName, connectorName: connector.Name, pricing: station.Pricing }
  }

  async function getActiveObjects(): Promise<ChargingSchedule | undefined> {
    if (type === 'Add') return undefined
    const schedule = dataOf(await evChargingActiveObjects()).Schedule
    // Failing here keeps a missing schedule apart from a new one: `handleSchedule` posts a new
    // schedule when the read gave none.
    if (!schedule) throw new Error('There is no schedule to change')
    return schedule
  }

  const { data, waiting, failure, load } = useLoad(
    async () => {
      const connector = await getConnectors()
      const schedule = await getActiveObjects()
      // Checked after both requests, so a time that was picked while they were under way is kept,
      // too.
      if (!isEdited()) {
        opened = schedule ? timesOf(schedule) : { start: Date.now() }
        times.value = { ...opened }
      }
      return { ...connector, schedule }
    },
    undefined,
    { immediate: false, reloads: false }, // reading fills in the times
  )
  usePageEvents({ pageAfterIn: () => navigation.backIfOffline() || void load() })

  async function showTimeSelect(field: keyof ScheduleTimes) {
    const picked = await pickDate({
      mode: 'datetime',
      clock: 'phone',
      date: new Date(times.value[field] ?? Date.now()),
      ...pickableTimes(field, times.value, Date.now()),
      minuteStep: 5,
      title: t(field === 'start' ? 'ChargingSettingSchedule.StartTime' : 'ChargingSettingSchedule.EndTime'),
      done: t('General.Finish'),
    })
    if (!picked) return
    // The picker's limits date from when it opened. A start that was 2 minutes ahead is refused if
    // the member took 5 minutes to confirm it.
    const problem = timeProblem(field, picked.getTime(), times.value, Date.now())
    if (problem) return $showToast(t(problem))
    times.value = { ...times.value, [field]: picked.getTime() }
    if (field === 'start') startsNow.value = false
  }

  function followClock() {
    if (startsNow.value && data.value) times.value = { ...times.value, start: Date.now() }
  }
  watch(useNow(), followClock)

  /** The page may have been open for long. */
  function startProblem() {
    // Brings a start that follows the clock up to date first, or the form could send the time of
    // the last tick.
    followClock()
    const { start } = times.value
    // A start left as it was isn't checked, since that of a running charge lies in the past and
    // would block a change of its stop.
    if (start === undefined || start === opened.start) return undefined
    // A start that follows the clock is checked as well: with a stop at 09:00, saving at 08:57
    // leaves 3 minutes and is refused.
    return timeProblem('start', start, times.value, Date.now())
  }

  async function handleAddSchedule() {
    const { start, stop } = times.value
    const { ScheduleId } = dataOf(
      await whileWaiting(
        postEvChargingSchedules({
          ConnectorSn: connectorSn,
          SelectedTabletId: tabletId,
          StartTime: formatDateTime(start),
          StopTime: formatDateTime(stop),
          ContractMode: contractMode,
        }),
      ),
    )
    // Without an id nothing shows that the schedule was stored, so the answer counts as a lost
    // write, not as success.
    if (!ScheduleId) throw new LostWrite('The schedule has no id')
    return async () => {
      const isClosed = await alertAndWait({
        alertTitle: t('ChargingSettingSchedule.ScheduleSetupComplete'),
        alertText: t('ChargingSettingSchedule.ScheduleSetupDetail', {
          time: formatPhoneTime(start, 'YYYY-MM-DD HH:mm'),
        }),
      })
      if (!isClosed) return
      storePlain('fromSchedulePage', true)
      navigation.back()
    }
  }

  const { withChanges } = useAgreement<ScheduleTimes>({
    async read() {
      const now = (await evChargingActiveObjects()).Data?.Schedule
      // Compares the id as well, because a schedule that was set in place of this one must not get
      // its times.
      const isSame = now && now.ScheduleId === data.value?.schedule?.ScheduleId
      return isSame ? timesOf(now) : t('ChargingSettingSchedule.NoLongerThere')
    },
    facts: ({ start, stop }) => [
      { label: t('ChargingSettingSchedule.StartTime'), value: shownTime(start) },
      { label: t('ChargingSettingSchedule.EndTime'), value: shownTime(stop) },
    ],
  })

  async function handleEditSchedule({ ScheduleId }: ChargingSchedule) {
    // Takes the edited time from the form and the other from the server's present schedule, so the
    // pair may never have been checked together.
    const { start, stop } = await withChanges(opened, times.value)
    if (start !== undefined && stop !== undefined && stop <= start) {
      // Has to come before `load`, which fills in the form only when nothing is edited.
      times.value = { ...opened }
      await load() // another phone has moved the other time
      return () => $showToast(t('ChargingSettingSchedule.EndBeforeStartAlert'))
    }
    const Changes = {
      StartTime: formatDateTime(start),
      StopTime: formatDateTime(stop),
      IsCanceled: null,
      ContractMode: contractMode,
    }
    await whileWaiting(patchEvChargingSchedules(ScheduleId, { Changes }))
    // Handed over uncalled, so that the page is left only once the patch has succeeded.
    return navigation.back
  }

  const { run: handleSchedule } = useAction(
    async () => {
      if (!data.value) return undefined
      const problem = startProblem()
      if (problem) return () => $showToast(t(problem))
      return data.value.schedule ? handleEditSchedule(data.value.schedule) : handleAddSchedule()
    },
    {
      cooldown: formSubmit.cooldown,
      errors: {
        unknown: leadToStation,
        [alreadyScheduled]: () => alertAndWait(t('ChargingStation.ScheduleAlreadyExists')),
      },
    },
  )

  /** The station keeps its connection, and shows whether there is a schedule. */
  function backToStation() {
    storePlain('fromSchedulePageUnSetting', true)
    navigation.back()
  }

  async function leadToStation() {
    if (await askToCheck(t('ChargingSettingSchedule.Unconfirmed'))) backToStation()
  }

  async function handleBack() {
    const confirmTitle = t('ChargingSettingSchedule.UnsavedScheduleExitConfirmation')
    const isSaved = data.value?.schedule && !isEdited() // a new schedule shows a start time, too
    // Asks last: a form that has no data yet, or a schedule without changes, is left at once. A
    // new schedule always needs the answer.
    if (!data.value || isSaved || (await $confirm({ confirmTitle }))) backToStation()
  }
  useBackKey(handleBack)

  return {
    connector: data,
    waiting,
    failure,
    load,
    times,
    picksStart: computed(() => type !== 'Setting'),
    showTimeSelect,
    handleSchedule,
    handleBack,
  }
}
