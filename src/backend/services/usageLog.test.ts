/*
 * Covers the usage log from fetching the enabled names to the body that is sent. The names stay
 * cached in the module and nothing resets them, so the order matters: the first test leaves
 * PageView enabled, and the later ones rely on it.
 */
import { expect, it } from 'vitest'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { fakeBackEnd, refused } from '../fakeBackEnd'
import { storeMembership } from '../session/membership'
import { useAppStore } from '../store/appStore'
import { getEnabledEvents, postUrecEventLog } from './usageLog'

const event = { event_name: 'PageView', event_params: { page: 'adDetail' } }

it('asks for the wanted events until there is an answer, and sends nothing before', async () => {
  fakeBackEnd({ '/event/enabled': () => refused(500000, 500) })
  expect(await getEnabledEvents()).toEqual([])
  // An answer without event_names isn't cached either, so the next call asks again.
  fakeBackEnd({ '/event/enabled': () => ({ body: { message: 'Service unavailable' } }) })
  expect(await getEnabledEvents()).toEqual([])
  const { sent } = fakeBackEnd({ '/event/enabled': () => ({ body: { event_names: ['PageView'] } }) })
  // No names are known yet, so the event is filtered out and no request is made.
  expect(await postUrecEventLog([event])).toEqual({ event_count: 0 })
  await getEnabledEvents()
  expect([await getEnabledEvents(), sent.length]).toEqual([['PageView'], 1])
})

// A visitor's empty code and missing id become undefined, which JSON leaves out. The numeric id
// 5178 is sent as text.
it.each([
  ['a visitor on a new phone', {}, {}],
  ['a member', { code: 'ABCDEFGH23456789', member: 5178 }, { installation_id: 'ABCDEFGH23456789', user_id: '5178' }],
])('tells the wanted events of %s', async (_, { code = '', member }: { code?: string; member?: number }, known) => {
  updateDeviceRecord({ code })
  if (member) {
    const claims = btoa(JSON.stringify({ ServiceAccountAId: member }))
    storeMembership({ loginType: 3, AccessToken: `head.${claims}.signature` })
  }
  const { sent } = fakeBackEnd({ '/event/log': () => ({ body: { event_count: 2 } }) })
  // The second event's own platform overrides the default APP, and the third is dropped because
  // its name isn't enabled.
  const events = [event, { ...event, platform: 'WIDGET' }, { ...event, event_name: 'unwanted' }]
  expect(await postUrecEventLog(events)).toEqual({ event_count: 2 })
  const about = { ...known, app_info: { id: 'dovrin_android', version: useAppStore().version } }
  const event_time = expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/) as string
  expect(JSON.parse(sent[0]?.body ?? '')).toEqual({
    events: [
      { ...event, ...about, platform: 'APP', event_time },
      { ...event, ...about, platform: 'WIDGET', event_time },
    ],
  })
})
