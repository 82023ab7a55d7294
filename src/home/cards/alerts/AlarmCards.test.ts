import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openPage } from '@/shell/router/views'
import AlarmCards from './AlarmCards.vue'

vi.mock('@/shell/page/usePageEvents', () => ({ usePageEvents: () => ({ isInFront: { value: true } }) }))
vi.mock('@/shell/router/views')
enableAutoUnmount(afterEach)

const event = { CommunityId: 'c1', CommunityName: '晴川苑', TagLevel: 4, Id: 7, TabletId: 3, CreatedTime: '' }
const show = (name: string, Event: object = event) =>
  mount(AlarmCards, { props: { alarms: { [name]: { Event, HasMoreThanOneEvent: true } } as never } })

beforeEach(() => vi.resetAllMocks())

const householdList = ['cloudMachineAlarmList', {}, { query: { tabletId: 3, comId: 'c1' } }]
it.each([
  ['PrivateBAAlert', '.alarm-card', householdList],
  ['PrivateBAAlert', '.more', householdList],
  ['PublicBAAlert', '.alarm-card', ['BAalertDetail', { comId: 'c1', id: 7 }]],
  ['PublicBAAlert', '.more', ['BAalertList', { comId: 'c1' }, { query: { tagLevel: 4 } }]],
])("a double tap on %s %s opens the alarm's own page once", async (name, target, opened) => {
  const button = show(name).get(target)
  await button.trigger('click')
  await button.trigger('click')
  expect(vi.mocked(openPage).mock.calls).toEqual([opened])
})

it.each(['PrivateBAAlert', 'PublicBAAlert'])('%s leaves out a missing place, and an empty event', (name) => {
  expect(show(name).get('.head').text()).toBe('晴川苑')
  expect(show(name, {}).text()).toBe('')
})
