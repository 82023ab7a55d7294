import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import { $setLocalStorage, readStored } from '@/base/storage'
import { onResume } from '@/device/lifeCycle'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { communityStatus } from '../community/communityList'
import { baAlertHomePageEventHotUnfinished } from '../endpoints/alerts'
import { memberId } from '../session/membership'
import { useAppStore } from '../store/appStore'
import {
  byUrgency,
  forHomePage,
  homeOf,
  isLatestOfSource,
  isListedIn,
  isRecent,
  readOthers,
  settled,
  withKnown,
  withOthers,
  withPush,
  worstAlarms,
  type OpenAlarm,
} from './alarmRecords'

interface Known {
  /** What the host lists. */
  alarms: OpenAlarm[]
  /** What pushes have said within a day, the latest first. */
  pushes: OpenAlarm[]
  /** When the host answered last. */
  time?: number
  /** Who has answered their notices, and whose household's they are. */
  member?: ReturnType<typeof memberId>
}

const storageKey = 'openAlarms'

/** How long to wait for an answer before the host is asked again; from then on, every minute. */
const pauses = [3000, 10_000, 30_000]
const lastPause = 60_000

/** For how long the host may not list what a push tells of. */
const timeToList = 10_000

/** What came in later can't have been read when somebody answers a notice. A new one ignores taps for as long. */
const timeToRead = 400

/**
 * The open alarms of this phone's homes. Whatever covers the screen, or says that all is well, asks `isCalm`. Only a newer
 * answer replaces the last one: neither a failed request nor a restart does.
 */
export const useOpenAlarms = defineStore('openAlarms', () => {
  const store = useAppStore()
  /** While nobody knows, the host may list alarms, and pushes may come. */
  const mayHaveHomes = () => communityStatus.value !== 'none'
  const known = shallowRef<Known>({ alarms: [], pushes: [], ...readStored<Known>(storageKey) })
  const startedAt = Date.now()
  /** Since the start, and since the last push about an alarm. */
  const isAnswered = ref(false)
  const isUnreachable = ref(false)
  /** Whether the host has answered since the start, or is late. Until then, what is stored may be over. */
  const isChecked = ref(false)

  /** Told of by a push, while the host may not know of them yet. */
  const unlisted = computed(() => {
    const { alarms, pushes, time } = known.value
    const isListed = isListedIn(alarms)
    const isLate = ({ heardAt }: OpenAlarm) => !!time && time - heardAt > timeToList
    return pushes
      .filter((push) => push.time && !push.saysMore && !push.isListed && !isListed(push) && !isLate(push))
      .filter(isLatestOfSource)
  })
  const list = computed(() => [...forHomePage(known.value.alarms), ...unlisted.value])
  /** Also those that the home page leaves to other pages. */
  const all = computed(() => [...unlisted.value, ...known.value.alarms])
  /** What has a notice until somebody answers it: what pushes have said, and alarms that no push has told of. */
  const news = computed(() =>
    [...known.value.pushes, ...known.value.alarms]
      .filter((alarm) => !alarm.isAnswered && isRecent(alarm))
      .filter(({ heardAt }) => heardAt >= startedAt || isChecked.value)
      .sort(byUrgency),
  )
  const isKnown = computed(() => !mayHaveHomes() || isAnswered.value)
  const isCalm = computed(() => isKnown.value && !list.value.length)
  const readAt = computed(() => known.value.time)
  /** The same, if the host can't be reached now. */
  const outdatedSince = computed(() => (isUnreachable.value ? readAt.value : undefined))

  function keep(change: Partial<Known>) {
    const now = { ...known.value, ...change }
    const isPersonal = [...now.alarms, ...now.pushes].some((alarm) => alarm.tabletId || alarm.isAnswered)
    known.value = { ...now, member: isPersonal ? (memberId() ?? now.member) : undefined }
    $setLocalStorage(storageKey, JSON.stringify(known.value))
  }

  const answer = (isMeant: (alarm: OpenAlarm) => boolean) => {
    const mark = (alarm: OpenAlarm) => (isMeant(alarm) ? { ...alarm, isAnswered: true } : alarm)
    keep({ alarms: known.value.alarms.map(mark), pushes: known.value.pushes.map(mark) })
  }

  /** Somebody has closed the notice of a home, or tapped it to see the list of its alarms. */
  function answerNotice(home: string, isTapped: boolean) {
    const isNew = ({ heardAt }: OpenAlarm) => Math.abs(Date.now() - heardAt) < timeToRead
    answer((alarm) => homeOf(alarm) === home && !isNew(alarm) && !(isTapped && alarm.saysMore))
  }

  /** A page has shown these alarms. It doesn't say what people have added. */
  const acknowledge = (isShown: (alarm: OpenAlarm) => boolean) => answer((alarm) => !alarm.saysMore && isShown(alarm))

  let timer: ReturnType<typeof setTimeout>
  let asked = 0
  let newestAnswer = 0
  /** The first request whose answer can tell about the last push. */
  let awaited = 1
  let running = 0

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
    running++
    try {
      const { Data: answer } = await baAlertHomePageEventHotUnfinished()
      if (number <= newestAnswer) return
      newestAnswer = number
      isUnreachable.value = false
      const worst = worstAlarms(answer)
      const before = known.value.alarms
      const pushes = known.value.pushes.filter(isRecent)
      keep({ alarms: withKnown(withOthers(worst, before), before, pushes), pushes, time: Date.now() })
      const others = await readOthers(worst, store.comInfo ?? [], before)
      if (number !== newestAnswer) return
      const alarms = withKnown(withOthers(worst, others), known.value.alarms, known.value.pushes)
      keep({ alarms, pushes: number < awaited ? known.value.pushes : settled(known.value.pushes, alarms) })
      if (number < awaited) return
      isAnswered.value = isChecked.value = true
      if (number !== asked || unlisted.value.length) return
      clearTimeout(timer)
      // Somebody else may close the alarms that are shown.
      if (list.value.length) timer = setTimeout(() => document.hidden || void read(), lastPause)
    } catch {
      noteDelay()
    } finally {
      if (!--running && asked < awaited) void read()
    }
  }
  const read = () => request(pauses)

  /** After a push about an alarm: nothing is calm until the host has answered. In a fire, many come at once. */
  async function expectAlarm(push?: OpenAlarm, isTapped = false) {
    const { alarms } = known.value
    const pushes = push ? withPush(push, known.value.pushes, alarms, isTapped) : known.value.pushes
    keep({ alarms: withKnown(alarms, alarms, pushes), pushes })
    awaited = asked + 1
    isAnswered.value = false
    if (!running) await read()
  }

  /**
   * Alarms leave this phone with their home, and those of a household also with its member. To anybody else, the others are
   * news.
   */
  function forgetOthersAlarms() {
    const homes = communityStatus.value === 'some' ? store.comInfo?.map(({ id }) => id) : undefined
    const { alarms, pushes, member } = known.value
    const isSamePerson = !member || [null, member].includes(memberId())
    const isOurs = ({ comId, tabletId }: OpenAlarm) =>
      (!comId || (homes?.includes(comId) ?? mayHaveHomes())) && (isSamePerson || !tabletId)
    keep({
      alarms: alarms.filter(isOurs).map((alarm) => ({ ...alarm, isAnswered: isSamePerson && alarm.isAnswered })),
      pushes: pushes.filter((push) => isOurs(push) && (isSamePerson || !push.isAnswered)),
    })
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
    answerNotice,
    follow,
  }
})
