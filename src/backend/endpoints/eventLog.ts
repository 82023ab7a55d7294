/*
 * Reads which event names are wanted and posts batches of usage events; both calls share one set
 * of options.
 */
import { eventLogRequest } from '../hosts'

const { app } = eventLogRequest

/** This service answers without an envelope. */
const options = { bare: true, retryable: true }

export interface UsageEvent {
  event_name: string
  event_params: Record<string, string | number>
  installation_id?: string
  user_id?: string
  app_info?: { id: string; version: string }
  platform?: string
}

/** Which events to log. */
export const eventEnabled = () => app.get<{ event_names?: string[] | null }>('/event/enabled', undefined, options)
/**
 * `UsageEvent` has no time of its own, so each event in the batch must bring an `event_time`.
 */
export const eventLog = (events: (UsageEvent & { event_time: string })[]) =>
  app.post<{ event_count: number }>('/event/log', { events }, options)
