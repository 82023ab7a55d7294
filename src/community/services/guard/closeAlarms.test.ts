import { beforeEach, expect, it, vi } from 'vitest'
import { $sleep } from '@/base/data'
import { $setLocalStorage } from '@/base/storage'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { deviceConfirm } from '@/device/dialogs/dialogs'
import { announcedAlarm } from './alarms'
import { closeAlarms, tellAgain } from './closeAlarms'

vi.mock('@/device/dialogs/dialogs')
vi.mock('@/device/dialogs/spinner')
vi.mock('@/shell/router/screens')

const household = { comId: '1', tabletId: 3, tabletNote: '', name: 'A 棟 3 樓' }
const alarm = (id: number, level: number, IsNormal = false) => {
  return { ...announcedAlarm({ key: '', comId: '1', id, level, time: '' }), IsNormal }
}
const [door, battery] = [alarm(1, 3), alarm(2, 1)]

beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  vi.mocked(deviceConfirm).mockResolvedValueOnce(1) // later questions stay unanswered
})

it.each([
  ['the same', [door, battery], '已關閉警報'],
  ['another empty battery', [alarm(3, 1), door, battery], '已關閉警報'],
  ['gas, too', [alarm(3, 4), door, battery], '又有新的告警'],
  ['only the battery, as somebody has closed the other', [battery, alarm(1, 3, true)], undefined],
])('asks or tells what fits when the home now lists %s', async (_, EventList, next) => {
  fakeBackEnd({ 'PrivateBAAlert/Event': () => success({ EventList }), 'Event/Close': () => success(null) })
  void closeAlarms(household, [door, battery])
  await $sleep(50)
  const titles = vi.mocked(deviceConfirm).mock.calls.map(([{ title }]) => title)
  expect(titles.slice(1)).toEqual(next ? [next] : [])
})

it('tells once that a home is disarmed if its alarms are closed again after a restart', async () => {
  $setLocalStorage('disarmedHomes', JSON.stringify([{ ...household, time: Date.now() - 1000 }]))
  let Event: object | null = { CommunityId: '1', TabletId: 3, TagLevel: 4, TagName: '瓦斯', CreatedTime: '' }
  fakeBackEnd({
    HotUnfinished: () => success({ PrivateBAAlert: { Event } }),
    GetCommunityInfo: () => success([{ Id: '1', TabletId: 3 }]),
    'PrivateBAAlert/Event': () => success({ EventList: [door] }),
    'Event/Close': () => ((Event = null), success(null)),
  })
  useAppStore().comInfo = [{ id: '1', community: '晴川苑', default_community: true }]
  void tellAgain()
  await $sleep(50)
  expect(deviceConfirm).not.toHaveBeenCalled()
  await closeAlarms(household, [door])
  await $sleep(50)
  expect(deviceConfirm).toHaveBeenCalledTimes(2)
})
