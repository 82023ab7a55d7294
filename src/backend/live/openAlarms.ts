import { computed, ref, shallowRef, watch } from 'vue'
import { $setLocalStorage, readStored } from '@/base/storage'
import { onResume } from '@/device/lifeCycle'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { baAlertHomePageEventHotUnfinished, type HotAlarms } from '../endpoints/alerts'
import { requireSuccess } from '../http'
import { useAppStore } from '../store/appStore'
import { shared } from '../store/state'

const storageKey = 'openAlarms'
const pauses = [3000, 10_000, 30_000]

/** The worst alarm of the households, and of their communities. `key` tells a new alarm from one that has been seen. */
function listAlarms({ PrivateBAAlert, PublicBAAlert }: HotAlarms) {
  const [household, community] = [PrivateBAAlert?.Event, PublicBAAlert?.Event]
  const list: { key: string; what?: string; where: string }[] = []
  if (household?.CommunityId) {
    const { TabletId, CreatedTime, TagName, TabletNote } = household
    list.push({ key: `${TabletId} ${CreatedTime}`, what: TagName, where: TabletNote })
  }
  if (community?.CommunityId) {
    const { Id, TagMean, AssetPosition } = community
    list.push({ key: String(Id), what: TagMean, where: AssetPosition })
  }
  return list
}

/**
 * The open alarms of this phone's homes. Whatever covers the screen, or says that all is well, asks `isCalm`. Only a newer
 * answer replaces the last one: neither a failed request nor a restart does.
 */
export const useOpenAlarms = shared(() => {
  const store = useAppStore()
  const hasHomes = () => Boolean(store.comInfo?.length)
  const answer = shallowRef(readStored<{ alarms: HotAlarms | null; time: number }>(storageKey))
  /** Since the start, or since the last push about an alarm. */
  const isAnswered = ref(false)
  const hasFailed = ref(false)

  const newest = computed(() => answer.value?.alarms ?? null)
  const list = computed(() => (newest.value ? listAlarms(newest.value) : []))
  const isCalm = computed(() => !hasHomes() || (isAnswered.value && !list.value.length))
  /** When the alarms were read, if that has failed since. */
  const outdatedSince = computed(() => (hasFailed.value ? answer.value?.time : undefined))

  let timer: ReturnType<typeof setTimeout>
  let asked = 0
  let newestAnswer = 0

  async function request([pause, ...laterPauses]: number[]) {
    clearTimeout(timer)
    const number = ++asked
    try {
      const alarms = hasHomes() ? requireSuccess(await baAlertHomePageEventHotUnfinished()) : null
      if (number < newestAnswer) return
      newestAnswer = number
      answer.value = { alarms, time: Date.now() }
      isAnswered.value = true
      hasFailed.value = false
      $setLocalStorage(storageKey, JSON.stringify(answer.value))
    } catch {
      if (number < asked) return
      hasFailed.value = true
      if (pause) timer = setTimeout(() => void request(laterPauses), pause)
    }
  }
  const read = () => request(pauses)

  /** After a push about an alarm: nothing is calm until the host has answered. */
  function expectAlarm() {
    isAnswered.value = false
    return read()
  }

  /** Reads the alarms whenever they may have changed without a push. */
  function follow() {
    watch(() => store.comInfo?.map(({ id }) => id).join(), read, { immediate: true })
    watch(reconnections, read)
    onResume(() => void read())
  }

  return { newest, list, isCalm, outdatedSince, read, expectAlarm, follow }
})
