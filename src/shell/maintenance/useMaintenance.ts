/*
 * Turns what is known of a maintenance into the content of its page: a live message comes first,
 * with its time span, and otherwise the maintenance kept in the store; null means that there is
 * nothing to show. The live connection is replaced whenever it may be out of date. `end` holds
 * whatever stops the present state, be it the open connection or the timer for the next one.
 */
import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { formatPhoneTime, phoneTimeOf } from '@/base/dates'
import type { MaintenanceMessage } from '@/backend/endpoints/maintenance'
import { startMqMessageCheck } from '@/backend/live/maintenanceMessages'
import { useAppStore } from '@/backend/store/appStore'
import { onPause, onResume } from '@/device/lifeCycle'

const restartPause = 5000

/** The live maintenance message. Its connection is paused while the app is in the background. */
function useMqMessage() {
  const store = useAppStore()
  const mqMessageData = shallowRef<MaintenanceMessage[]>([])
  let end = () => {}

  function start() {
    end = startMqMessageCheck(store.defaultCommunity?.id, (messages) => (mqMessageData.value = messages))
  }
  function restart() {
    // During the pause this clears the earlier timer, so two events two seconds apart lead to one
    // connection, seven seconds after the first. Messages already received stay on display
    // meanwhile.
    end()
    const timer = setTimeout(start, restartPause)
    end = () => clearTimeout(timer)
  }

  start()
  watch(() => store.defaultCommunity?.id, restart)
  watch(
    () => mqMessageData.value.length,
    (length) => length || restart(),
  )
  watch(
    () => store.onLineType,
    (isOnline) => isOnline && restart(),
  )
  onScopeDispose(onResume(restart))
  onScopeDispose(onPause(() => end()))
  onScopeDispose(() => end())

  return computed(() => mqMessageData.value.find(({ topic }) => topic === 'System') ?? mqMessageData.value[0])
}

/**
 * A missing or unreadable time drops out together with the dash, which leaves one time or an empty
 * string.
 */
const timeSpan = ({ startAtUtc, endAtUtc }: MaintenanceMessage) =>
  [startAtUtc, endAtUtc]
    .map((time) => formatPhoneTime(phoneTimeOf(time), 'YYYY/MM/DD HH:mm'))
    .filter(Boolean)
    .join(' - ')

/** The content of the maintenance page. */
export function useMaintenance() {
  const store = useAppStore()
  const message = useMqMessage()

  return computed(() => {
    if (message.value) {
      const { title, message: text } = message.value
      return { picture: 'mascot', title: title ?? '', text: text ?? '', time: timeSpan(message.value) } as const
    }
    const { info } = store.systemMaintenance
    const text = info?.Content?.replace(/\r\n?|\n/g, '<br>') ?? ''
    return info && ({ picture: 'scene', title: info.Title ?? '', text } as const)
  })
}
