import { computed, ref, shallowRef, watch } from 'vue'
import { recordsOf } from '@/base/data'
import { $setLocalStorage, readStored } from '@/base/storage'
import { onResume } from '@/device/lifeCycle'
import type { PushNotification } from '@/device/push/push'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { communityStatus } from '../community/communityList'
import { baAlertHomePageEventHotUnfinished } from '../endpoints/alerts'
import { type Id } from '../http'
import { memberId } from '../session/membership'
import { useAppStore } from '../store/appStore'
import { shared } from '../store/state'
import {
  closedAmong,
  isStillMissing,
  pushedAlarm,
  readOthers,
  withOthers,
  worstAlarms,
  type OpenAlarm,
} from './alarmRecords'

interface Known {
  alarms: OpenAlarm[]
  /** Announced by pushes, and not listed by the host yet. */
  pushed: OpenAlarm[]
  /** When the host answered last. */
  time?: number
  /** Whose household's alarms these are. */
  member?: ReturnType<typeof memberId>
}

const storageKey = 'openAlarms'

function readKnown(): Known {
  const stored = readStored<Known>(storageKey)
  return { ...stored, alarms: recordsOf(stored?.alarms), pushed: recordsOf(stored?.pushed) }
}

/** How long to wait for an answer before the host is asked again; from then on, every minute. */
const pauses = [3000, 10_000, 30_000]
const lastPause = 60_000

/**
 * The open alarms of this phone's homes. Whatever covers the screen, or says that all is well, asks `isCalm`. Only a newer
 * answer replaces the last one: neither a failed request nor a restart does.
 */
export const useOpenAlarms = shared(() => {
  const store = useAppStore()
  /** While nobody knows, the host may list alarms, and pushes may come. */
  const mayHaveHomes = () => communityStatus.value !== 'none'
  const known = shallowRef(readKnown())
  /** Since the start, and since the last push about an alarm. */
  const isAnswered = ref(false)
  /** The host doesn't answer, or doesn't know of a pushed alarm yet. Usually it does at once, and tells more than the push. */
  const isLate = ref(false)
  const isUnreachable = ref(false)

  const list = computed(() => {
    const { alarms, pushed } = known.value
    const isNew = (push: OpenAlarm) => !alarms.some(({ key }) => key === push.key)
    return mayHaveHomes() ? [...alarms, ...(isLate.value ? pushed.filter(isNew) : [])] : []
  })
  /** Told of by a push, while the host may not know of them yet. */
  const unlisted = computed(() => (mayHaveHomes() ? known.value.pushed : []))
  const isKnown = computed(() => !mayHaveHomes() || isAnswered.value)
  const isCalm = computed(() => isKnown.value && !list.value.length)
  const readAt = computed(() => known.value.time)
  /** The same, if the host can't be reached now. */
  const outdatedSince = computed(() => (isUnreachable.value ? readAt.value : undefined))

  function keep(change: Partial<Known>) {
    const now = { ...known.value, ...change }
    const hasHouseholdAlarm = [...now.alarms, ...now.pushed].some(({ tabletId }) => tabletId)
    known.value = { ...now, member: hasHouseholdAlarm ? (memberId() ?? now.member) : undefined }
    $setLocalStorage(storageKey, JSON.stringify(known.value))
  }

  let timer: ReturnType<typeof setTimeout>
  let asked = 0
  let newestAnswer = 0
  /** The first request whose answer can tell about the last push. */
  let awaited = 1

  async function request([pause = lastPause, ...laterPauses]: number[]) {
    clearTimeout(timer)
    if (!mayHaveHomes()) return
    const number = ++asked
    const isRetry = pause !== pauses[0]
    const noteDelay = () => {
      isLate.value = true
      if (isRetry && newestAnswer < number) isUnreachable.value = true // a single failure isn't worth a line
    }
    timer = setTimeout(() => {
      noteDelay()
      if (!document.hidden) void request(laterPauses) // a return reads them anyway
    }, pause)
    try {
      const answer = (await baAlertHomePageEventHotUnfinished()).Data
      if (number <= newestAnswer) return
      newestAnswer = number
      isUnreachable.value = false
      const worst = worstAlarms(answer)
      const before = known.value.alarms
      keep({ alarms: withOthers(worst, before), time: Date.now() })
      const others = await readOthers(worst, store.comInfo ?? [], before)
      if (number !== newestAnswer) return
      keep({ alarms: withOthers(worst, others) })
      const missing = () => known.value.pushed.filter((push) => isStillMissing(push, [...worst, ...others]))
      const closed = await closedAmong(missing())
      if (number !== newestAnswer || number < awaited) return
      keep({ pushed: missing().filter((push) => !closed.includes(push)) })
      isAnswered.value = true
      isLate.value = known.value.pushed.length > 0
      if (number === asked && !isLate.value) clearTimeout(timer)
    } catch {
      if (number >= newestAnswer) noteDelay()
    }
  }
  const read = () => request(pauses)

  /** After a push about an alarm: nothing is calm until the host has answered. */
  function expectAlarm(push?: PushNotification) {
    const alarm = push && pushedAlarm(push)
    const others = known.value.pushed.filter(({ key }) => key !== alarm?.key)
    if (alarm) keep({ pushed: [...others, { ...alarm, heardAt: Date.now() }] })
    if (alarm !== null) {
      awaited = asked + 1
      isAnswered.value = false
    }
    return read()
  }

  /** After this phone has closed a household's alarms. */
  function forgetHousehold(tabletId: Id) {
    keep({ pushed: known.value.pushed.filter((push) => String(push.tabletId) !== String(tabletId)) })
    return read()
  }

  /** Alarms leave this phone with their home, and those of a household also with its member. */
  function forgetOthersAlarms() {
    const homes = communityStatus.value === 'some' ? store.comInfo?.map(({ id }) => id) : undefined
    const { alarms, pushed, member } = known.value
    const isSamePerson = !member || [null, member].includes(memberId())
    const isOurs = ({ comId, tabletId }: OpenAlarm) =>
      (homes?.includes(comId) ?? mayHaveHomes()) && (isSamePerson || !tabletId)
    keep({ alarms: alarms.filter(isOurs), pushed: pushed.filter(isOurs) })
    newestAnswer = ++asked // ignores what was asked before
  }

  /**
   * Whether the host lists the alarm as open, or may not have heard of it yet. Undefined if that isn't known: it lists only
   * some, and may not have answered.
   */
  function isListed({ tabletId, id }: Pick<OpenAlarm, 'tabletId' | 'id'>) {
    const { alarms, pushed } = known.value
    const alike = [...alarms, ...pushed].filter((alarm) => !alarm.tabletId === !tabletId)
    const isIt = (alarm: OpenAlarm) =>
      tabletId ? String(alarm.tabletId) === String(tabletId) : String(alarm.id) === String(id)
    if (alike.some(isIt)) return true
    const isComplete = !alike.some(({ hasOthers }) => hasOthers) && (tabletId || id || !alike.length)
    return isAnswered.value && isComplete ? false : undefined
  }

  /** Reads the alarms whenever they may have changed without a push. */
  function follow() {
    watch(
      () => list.value.length > 0,
      (isOpen) => (store.hasOpenAlarm = isOpen),
      { immediate: true },
    )
    watch(
      [() => store.comInfo?.map(({ id }) => id).join(), () => store.loginStatus],
      () => {
        forgetOthersAlarms()
        void read()
      },
      { immediate: true },
    )
    watch(reconnections, read)
    onResume(() => void read())
  }

  return {
    list,
    unlisted,
    readAt,
    isKnown,
    isCalm,
    isListed,
    outdatedSince,
    read,
    expectAlarm,
    forgetHousehold,
    follow,
  }
})
