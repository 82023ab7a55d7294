/*
 * Serves the list of event names and accepts a batch of events, counting them but keeping nothing.
 * One incomplete event refuses the whole batch.
 */
import { Refusal, type Host, type Request } from '../endpoint.ts'
import { isRecord } from '../fields.ts'

const enabled = ['PageView', 'pageReviewDeep', 'addedToCart', 'paymentSuccess', 'receiveGift', 'registerAccount']

function log({ value }: Request) {
  // A single event sent without an array is wrapped, so both shapes pass through the same check.
  const events = [value('events')].flat()
  // Time and app need only be truthy: an event_time of 0 or an empty string counts as lacking.
  const isComplete = (event: unknown) =>
    isRecord(event) && enabled.includes(String(event.event_name)) && event.event_time && event.app_info
  if (!events.every(isComplete)) throw new Refusal(400000, 'An event is not enabled, or lacks its time or app')
  return { event_count: events.length }
}

/** Collects what the app is used for. */
export const events: Host = {
  base: '/api',
  key: 'events',
  versionless: true,
  routes: [
    {
      method: 'GET',
      path: '/event/enabled',
      scheme: 'Bearer',
      bare: true,
      answer: () => ({ event_names: enabled }),
    },
    { method: 'POST', path: '/event/log', scheme: 'Bearer', bare: true, body: { events: 'list' }, answer: log },
  ],
}
