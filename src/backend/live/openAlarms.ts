import { computed, ref, shallowRef, watch } from 'vue'
import { $setLocalStorage, readStored } from '@/base/storage'
import { onResume } from '@/device/lifeCycle'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { communityStatus } from '../community/communityList'
import { baAlertHomePageEventHotUnfinished } from '../endpoints/alerts'
import { memberId } from '../session/membership'
import { useAppStore } from '../store/appStore'
import { shared } from '../store/state'
import {
  byUrgency,
  forHomePage,
  identifyAll,
  isLatestOfSource,
  isRecent,
  isStillMissing,
  readOthers,
  withKnown,
  withOthers,
  worstAlarms,
  type OpenAlarm,
} from './alarmRecords'

interface Known {
  /** The latest of each source. */
  alarms: OpenAlarm[]
  /** Announced by pushes, and not listed by the host yet. The newest first. */
  pushed: OpenAlarm[]
  /** When the host answered last. */
  time?: number
  /** Who has acknowledged them, and whose household's they are. */
  member?: ReturnType<typeof memberId>
}

const storageKey = 'openAlarms'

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
  const known = shallowRef<Known>({ alarms: [], pushed: [], ...readStored<Known>(storageKey) })
  /** Since the start, and since the last push about an alarm. */
  const isAnswered = ref(false)
  const isUnreachable = ref(false)
  /** Whether the host has answered since the start, or is late. Until then, what is stored may be over. */
  const isChecked = ref(false)

  const list = computed(() => [...forHomePage(known.value.alarms), ...known.value.pushed])
  /** Also those that the home page leaves to other pages. */
  const all = computed(() => [...known.value.pushed, ...known.value.alarms])
  /** Those that have a notice, the worst first. */
  const news = computed(() =>
    all.value
      .filter((alarm) => !alarm.isAcknowledged && isRecent(alarm) && (alarm.push || isChecked.value))
      .sort(byUrgency),
  )
  /** Told of by a push, while the host may not know of them yet. */
  const unlisted = computed(() => known.value.pushed)
  const isKnown = computed(() => !mayHaveHomes() || isAnswered.value)
  const isCalm = computed(() => isKnown.value && !list.value.length)
  const readAt = computed(() => known.value.time)
  /** The same, if the host can't be reached now. */
  const outdatedSince = computed(() => (isUnreachable.value ? readAt.value : undefined))

  function keep(change: Partial<Known>) {
    const now = { ...known.value, ...change }
    const isPersonal = [...now.alarms, ...now.pushed].some((alarm) => alarm.tabletId || alarm.isAcknowledged)
    known.value = { ...now, member: isPersonal ? (memberId() ?? now.member) : undefined }
    const withoutPush = (name: string, value: unknown) => (name === 'push' ? undefined : value)
    $setLocalStorage(storageKey, JSON.stringify(known.value, withoutPush))
  }

  /** Only for what a person does: being on the screen is no sign that somebody has seen an alarm. */
  function acknowledge(isMeant: (alarm: OpenAlarm) => boolean) {
    const mark = (alarm: OpenAlarm) => (isMeant(alarm) ? { ...alarm, isAcknowledged: true } : alarm)
    keep({ alarms: known.value.alarms.map(mark), pushed: known.value.pushed.map(mark) })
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
      isChecked.value = true
      if (isRetry && newestAnswer < number) isUnreachable.value = true // a single failure isn't worth a line
    }
    timer = setTimeout(() => {
      noteDelay()
      if (!document.hidden) void request(laterPauses) // a return reads them anyway
    }, pause)
    try {
      const [{ Data: answer }, identities] = await Promise.all([
        baAlertHomePageEventHotUnfinished(),
        identifyAll(known.value.pushed),
      ])
      if (number <= newestAnswer) return
      newestAnswer = number
      isUnreachable.value = false
      const worst = worstAlarms(answer)
      const before = known.value.alarms
      const pushed = known.value.pushed
        .map((push) => ({ ...push, ...identities.get(push.key) }))
        .filter(({ isOver }) => !isOver)
      const missing = pushed.filter(({ key }) => !worst.some((alarm) => alarm.key === key))
      keep({ alarms: withKnown(withOthers(worst, before), [...pushed, ...before]), pushed: missing, time: Date.now() })
      const others = await readOthers(worst, store.comInfo ?? [], before)
      if (number !== newestAnswer) return
      keep({
        alarms: withKnown(withOthers(worst, others), all.value),
        pushed: known.value.pushed.filter((push) => isStillMissing(push, [...worst, ...others])),
      })
      if (number < awaited) return
      isAnswered.value = isChecked.value = true
      if (number !== asked || known.value.pushed.length) return
      clearTimeout(timer)
      // Somebody else may close the alarms that are shown.
      if (list.value.length) timer = setTimeout(() => document.hidden || void read(), lastPause)
    } catch {
      noteDelay()
    }
  }
  const read = () => request(pauses)

  /** Whatever was known of an alarm, its push is news. */
  function hear(alarm: OpenAlarm) {
    const { alarms, pushed } = known.value
    const isOther = ({ key }: OpenAlarm) => key !== alarm.key
    keep({
      alarms: withKnown(alarms, [alarm, ...alarms]),
      pushed: [...(alarms.every(isOther) ? [alarm] : []), ...pushed.filter(isOther)].filter(isLatestOfSource),
    })
  }

  /** After a push about an alarm: nothing is calm until the host has answered. */
  function expectAlarm(alarm?: OpenAlarm) {
    if (alarm) hear(alarm)
    awaited = asked + 1
    isAnswered.value = false
    return read()
  }

  /**
   * Alarms leave this phone with their home, and those of a household also with its member. To anybody else, the others are
   * news.
   */
  function forgetOthersAlarms() {
    const homes = communityStatus.value === 'some' ? store.comInfo?.map(({ id }) => id) : undefined
    const { alarms, pushed, member } = known.value
    const isSamePerson = !member || [null, member].includes(memberId())
    const isOurs = ({ comId, tabletId }: OpenAlarm) =>
      (homes?.includes(comId) ?? mayHaveHomes()) && (isSamePerson || !tabletId)
    const ours = (all: OpenAlarm[]) =>
      all.filter(isOurs).map((alarm) => ({ ...alarm, isAcknowledged: isSamePerson && alarm.isAcknowledged }))
    keep({ alarms: ours(alarms), pushed: ours(pushed) })
    newestAnswer = ++asked // ignores what was asked before
  }

  /** Reads the alarms whenever they may have changed without a push. */
  function follow() {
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
    all,
    unlisted,
    news,
    readAt,
    isKnown,
    isCalm,
    isUnreachable,
    outdatedSince,
    read,
    expectAlarm,
    acknowledge,
    follow,
  }
})
