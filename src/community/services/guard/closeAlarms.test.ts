/*
 * Checks what a resident is asked and told when a household's alarms are closed, and again after a
 * restart. Each test sets the answers of a fake host, starts closeAlarms or tellAgain, gives the
 * pending steps a moment and then reads the titles given to the mocked dialogs. Homes whose
 * message is still unanswered are expected under 'disarmedHomes' in the local storage. beforeEach
 * empties that, so the tests about a restart write the entry themselves.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { $sleep } from '@/base/data'
import { $setLocalStorage, readStored } from '@/base/storage'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { clearMemberState } from '@/backend/store/state'
import { deviceAlert, deviceConfirm } from '@/device/dialogs/dialogs'
import { announcedAlarm } from './alarms'
import { closeAlarms, tellAgain } from './closeAlarms'

// Vitest moves these calls above the imports, so the modules under test get the mocks, too.
vi.mock('@/device/dialogs/dialogs')
vi.mock('@/device/dialogs/spinner')
vi.mock('@/shell/router/screens')

/**
 * Community '1' and tablet 3 match the household that the fake host lists, which the tests after a
 * restart depend on.
 */
const household = { comId: '1', tabletId: 3, tabletNote: '', name: 'A 棟 3 樓' }
/**
 * IsNormal comes after the spread, since announcedAlarm sets it to false. A level of 0 would
 * become 4 there, so the levels used here start at 1.
 */
const alarm = (id: number, level: number, IsNormal = false) => {
  return { ...announcedAlarm({ key: '', comId: '1', id, what: String(id), level, time: '', heardAt: 0 }), IsNormal }
}
/**
 * The door has a level that warningStatus counts. The battery's level 1 is below 3 and doesn't
 * count.
 */
const [door, battery] = [alarm(1, 3), alarm(2, 1)]

/** At the unit of that household, which has no open alarms. */
const setMode = (Mode?: number) =>
  fakeBackEnd({
    // No alarm is open on the home page, so what is told depends on the guard mode and on the
    // households of this phone.
    HotUnfinished: () => success(null),
    GetCommunityInfo: () => success([{ Id: '1', TabletId: 3 }]),
    'GuardStatus/1/3': () => success({ Mode }),
  })

/** The button that cancels a question. */
const later = 2

const titlesOf = (dialog: typeof deviceAlert | typeof deviceConfirm) =>
  vi.mocked(dialog).mock.calls.map(([{ title }]) => title)

beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  // The first question is answered with button 1 and later ones are cancelled. The reset is needed
  // because clearing the mocks forgets their calls but not the answers still queued.
  vi.mocked(deviceConfirm).mockReset().mockResolvedValueOnce(1).mockResolvedValue(later)
})

// Each row has the list that the host now gives and the title expected after the first question. A
// new open alarm of level 4 brings another question, while one of level 1 or one that is over does
// not.
it.each([
  ['the same', [door, battery], '已關閉警報'],
  ['another empty battery', [alarm(3, 1), door, battery], '已關閉警報'],
  ['gas, too', [alarm(3, 4), door, battery], '又有新的告警'],
  ['gas that is over, too', [alarm(3, 4, true), door, battery], '已關閉警報'],
  ['only the battery, as somebody has closed the other', [battery, alarm(1, 3, true)], undefined],
])('asks or tells what fits when the home now lists %s', async (_, EventList, next) => {
  fakeBackEnd({ 'PrivateBAAlert/Event': () => success({ EventList }), 'Event/Close': () => success(null) })
  void closeAlarms(household, [door, battery])
  await $sleep(50)
  // The first title belongs to the question about closing, so the comparison starts with the
  // second.
  expect(titlesOf(deviceConfirm).slice(1)).toEqual(next ? [next] : [])
})

it.each([
  ['still cannot be read', refused(400000, 200)],
  ['can be read by now', success({ EventList: [door] })],
])('closes the alarms at the first word although their list could not be read, and %s', async (_, list) => {
  fakeBackEnd({ 'PrivateBAAlert/Event': () => list, 'Event/Close': () => success(null) })
  // The empty list stands for one that could not be read. In the second row the door appears in it
  // later and still brings no further question.
  void closeAlarms(household, [])
  await $sleep(50)
  expect(titlesOf(deviceConfirm).slice(1)).toEqual(['已關閉警報'])
})

it.each([
  [400021, '無法關閉警報'],
  [400000, '遠端關閉失敗'],
])('says that a refused closing (%i) has failed, and nothing more after a restart', async (code, title) => {
  fakeBackEnd({ 'PrivateBAAlert/Event': () => success({ EventList: [door] }), 'Event/Close': () => refused(code, 200) })
  // Awaited in full, as a refused closing ends with an alert and leaves no question open.
  await closeAlarms(household, [door])
  expect(titlesOf(deviceAlert)).toEqual([title])
  // A home whose closing was refused must not be remembered as disarmed.
  expect(localStorage.getItem('disarmedHomes')).toBeNull()

  // The second half starts with a home remembered from an earlier closing, which a refusal now
  // must not remove.
  const earlier = JSON.stringify([household])
  $setLocalStorage('disarmedHomes', earlier)
  // Questions after the first are never answered, so a message about the earlier home can't be
  // settled, and its entry removed, before the check.
  vi.mocked(deviceConfirm)
    .mockReset()
    .mockResolvedValueOnce(1)
    .mockReturnValue(new Promise(() => {}))
  await closeAlarms(household, [door])
  expect(readStored('disarmedHomes')).toContainEqual(household)
})

it.each([
  ['closed with the others', [door], true, ['又有新的告警']],
  ['still open', [door], false, []],
  ['closed at the second word', [alarm(3, 4), door], true, []],
])('tells of a new alarm that is %s', async (_, before, isClosed, alerts) => {
  // Queued behind the answer from beforeEach, so the first two questions both get button 1 and a
  // third is cancelled.
  vi.mocked(deviceConfirm).mockResolvedValueOnce(1)
  // The list changes at the closing: from then on it holds the gas alarm, open or over, and the
  // door as closed. In the last row the gas is listed beforehand, so it is asked about and not
  // told of afterwards.
  let EventList = before
  fakeBackEnd({
    'PrivateBAAlert/Event': () => success({ EventList }),
    'Event/Close': () => ((EventList = [alarm(3, 4, isClosed), alarm(1, 3, true)]), success(null)),
  })
  void closeAlarms(household, [door])
  await $sleep(50)
  expect(titlesOf(deviceAlert)).toEqual(alerts)
})

it.each([
  [
    'without a response',
    () => {
      throw new TypeError('Failed to fetch')
    },
  ],
  ['after which the host has failed', () => refused(500000, 500)],
])('remembers a closing %s until the message about it is answered', async (_, answerClosing) => {
  fakeBackEnd({ 'PrivateBAAlert/Event': () => success({ EventList: [door] }), 'Event/Close': answerClosing })
  // Takes over the promise's resolve function once the promise is created, so the test decides
  // when the message is answered.
  let answer: (button: number) => void = () => {}
  vi.mocked(deviceConfirm).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  void closeAlarms(household, [door])
  await $sleep(50)
  // The entry has to last while the message is open, as the app could be closed before anyone has
  // read it.
  expect(localStorage.getItem('disarmedHomes')).not.toBeNull()
  answer(0)
  // Lets the steps waiting for the answer run before the storage is checked.
  await $sleep(0)
  expect(localStorage.getItem('disarmedHomes')).toBeNull()
})

it('tells again after a sign-out, which closes all messages', async () => {
  $setLocalStorage('disarmedHomes', JSON.stringify([household]))
  setMode(0)
  let answer: (button: null) => void = () => {}
  vi.mocked(deviceConfirm)
    .mockReset()
    .mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  void tellAgain()
  await $sleep(50)
  clearMemberState()
  // Null stands for a dialog that was closed without a button. It doesn't count as read, so the
  // same title is expected twice.
  answer(null)
  await $sleep(50)
  expect(titlesOf(deviceConfirm)).toEqual(['已關閉警報', '已關閉警報'])
})

// Tablet 4 in the last row is not among the households the host lists. The entry is gone
// afterwards in each row, even where nothing is told.
it.each([
  ['is disarmed', 0, household, '已關閉警報'],
  ['cannot be asked', undefined, household, '無法確認是否成功'],
  ['has been armed again', 2, household, undefined],
  ['is no longer on this phone', 0, { ...household, tabletId: 4 }, undefined],
])('after a restart, tells what holds if the home %s', async (_, Mode, closed, title) => {
  $setLocalStorage('disarmedHomes', JSON.stringify([closed]))
  setMode(Mode)
  // Drops the queued button 1, as no question about closing comes first here.
  vi.mocked(deviceConfirm).mockReset().mockResolvedValue(later)
  void tellAgain()
  await $sleep(50)
  expect(titlesOf(deviceConfirm)).toEqual(title ? [title] : [])
  expect(localStorage.getItem('disarmedHomes')).toBeNull()
})

it('tells once that a home is disarmed if its alarms are closed again after a restart', async () => {
  $setLocalStorage('disarmedHomes', JSON.stringify([household]))
  // The alarm stays open until the closing sets this to null, so both requests tell the same
  // story.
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
  // The home is remembered as disarmed but still has an open alarm, so nothing may be told yet.
  expect(deviceConfirm).not.toHaveBeenCalled()
  void closeAlarms(household, [door])
  await $sleep(50)
  // This read finds no open alarm any more, which must not bring the remembered message a second
  // time.
  await useOpenAlarms().read()
  await $sleep(50)
  // One question about closing and one message that it is done.
  expect(deviceConfirm).toHaveBeenCalledTimes(2)
})

it('tells nothing of a home that has an alarm, even if the home page leaves that to other pages', async () => {
  $setLocalStorage('disarmedHomes', JSON.stringify([household]))
  const entry = (TagName: string, minute: number) => ({ TagName, TagLevel: 3, CreatedTime: `2026-06-10 12:0${minute}` })
  // These get the times 12:09, 12:08 and 12:07 and belong to tablet 5, all later than the window
  // of tablet 3 at 12:01.
  const elsewhere = ['大門', '陽台', '後門'].map((name, index) => entry(name, 9 - index))
  fakeBackEnd({
    HotUnfinished: () =>
      success({
        PrivateBAAlert: { Event: { ...elsewhere[0], CommunityId: '1', TabletId: 5 }, HasMoreThanOneEvent: true },
      }),
    GetCommunityInfo: () => success([3, 5].map((TabletId) => ({ Id: '1', TabletId }))),
    'PrivateBAAlert/Event': ({ url }) =>
      success({ EventList: url.includes('TabletIds=3') ? [entry('窗戶', 1)] : elsewhere }),
    'GuardStatus/1/3': () => success({ Mode: 0 }),
  })
  useAppStore().comInfo = [{ id: '1', community: '晴川苑', default_community: true }]
  void tellAgain()
  await $sleep(50)
  // Three alarms of tablet 5 and the window of tablet 3. The count shows that the window was found
  // before the silence is checked.
  expect(useOpenAlarms().all).toHaveLength(4)
  expect(deviceConfirm).not.toHaveBeenCalled()
})
