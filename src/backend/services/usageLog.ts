import { $getLocalStorageControl } from '@/base/deviceRecord'
import { eventEnabled, eventLog, type UsageEvent } from '../endpoints/eventLog'
import { memberId } from '../session/membership'
import { useAppStore } from '../store/appStore'

let enabled: string[] | null = null

/** Fetches the names of the events that the service accepts. Until that succeeds, none are sent. */
export async function getEnabledEvents() {
  const answer = enabled ? null : await eventEnabled().catch(() => null)
  const names = answer?.Data?.event_names
  if (names !== undefined) enabled = [names ?? []].flat()
  return enabled ?? []
}

/** Sends those of the events that are enabled, each with its time, page and user. */
export async function postUrecEventLog(events: UsageEvent[]) {
  const wanted = events.filter(({ event_name }) => enabled?.includes(event_name))
  if (!wanted.length) return { event_count: 0 }
  const about = {
    installation_id: $getLocalStorageControl('code') || undefined,
    user_id: memberId()?.toString(),
    app_info: { id: 'dovrin_android', version: useAppStore().version },
    platform: 'APP',
  }
  const event_time = new Date().toISOString()
  return (await eventLog(wanted.map((event) => ({ ...about, ...event, event_time })))).Data
}
