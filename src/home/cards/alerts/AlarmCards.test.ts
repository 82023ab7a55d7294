/*
 * Mounts the alarm cards with one alarm at a time, and checks which page a tap opens and which
 * details are left out. The router's module is mocked, so its recorded calls show the navigation
 * without any page opening.
 */
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { OpenAlarm } from '@/backend/live/alarmRecords'
import { openPage } from '@/shell/router/views'
import AlarmCards from './AlarmCards.vue'

vi.mock('@/shell/page/usePageEvents', () => ({ usePageEvents: () => ({ isInFront: { value: true } }) }))
vi.mock('@/shell/router/views')
enableAutoUnmount(afterEach)

/**
 * Has neither `tabletId` nor `id`, which makes it the pushed alarm below. The next two add one of
 * these each, and that decides the page.
 */
const alarm = { key: '1', comId: 'c1', community: '晴川苑', level: 4, time: '', heardAt: 0, hasOthers: true }
const household = { ...alarm, tabletId: 3 }
const community = { ...alarm, id: 7 }
const show = (alarm: OpenAlarm) => mount(AlarmCards, { props: { alarms: [alarm] } })

// Clears the recorded calls, as the cases compare the whole list.
beforeEach(() => vi.resetAllMocks())

/**
 * These are the complete arguments of one openPage call.
 */
const householdList = ['cloudMachineAlarmList', {}, { query: { tabletId: 3, comId: 'c1' } }]
const communityList = ['BAalertList', { comId: 'c1' }, { query: { tagLevel: 4 } }]
it.each([
  ['household', '.alarm-card', household, householdList],
  ['household', '.more', household, householdList],
  ['community', '.alarm-card', community, ['BAalertDetail', { comId: 'c1', id: 7 }]],
  ['community', '.more', community, communityList],
  ['pushed', '.alarm-card', alarm, communityList],
])("a double tap on a %s alarm's %s opens the right page once", async (_, target, shown, opened) => {
  const button = show(shown).get(target)
  await button.trigger('click')
  await button.trigger('click')
  // Comparing all calls also fails if the second tap opens a page.
  expect(vi.mocked(openPage).mock.calls).toEqual([opened])
})

it('leaves out a place, a level and a time that are missing', () => {
  expect(show(household).get('.head').text()).toBe('晴川苑')
  expect(show(household).find('.text-caption').exists()).toBe(false)
  // Level 0 counts as missing.
  expect(
    show({ ...alarm, level: 0 })
      .find('.level')
      .exists(),
  ).toBe(false)
})
