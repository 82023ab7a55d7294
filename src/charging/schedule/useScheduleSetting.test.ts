/*
 * Runs the schedule form against mocked endpoints, pickers and dialogs, and checks what it sends,
 * shows and asks. The form is opened in an effect scope that lasts for one test, and its handlers
 * are called as the page would. Answers of the picker and the server are set between the steps; a
 * second answer stands for what has changed on the server since the form was opened.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import * as endpoints from '@/backend/endpoints/charging'
import { responseWith } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { pickDate } from '@/device/dialogs/pickers'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { useScheduleSetting } from './useScheduleSetting'

vi.mock('@/backend/endpoints/charging')
vi.mock('@/device/dialogs/pickers')
vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/shell/page/usePageEvents')
vi.mock('@/shell/page/usePageNavigation', () => ({
  usePageNavigation: () => ({ backIfOffline: () => false, back: () => {} }),
}))

const api = vi.mocked(endpoints)
const answer = (Data: unknown) => responseWith(Data) as never

let scope = effectScope()

async function open(type: 'Add' | 'Edit') {
  const params = { type, chargerType: '2', tabletId: '2', contractMode: '1', connectorSn: 'OWN' }
  const setting = scope.run(() => useScheduleSetting({ params } as never))
  // The mocked page events never call `pageAfterIn`, which starts the read on the real page, so it
  // is done by hand.
  await setting?.load()
  return setting
}

beforeEach(() => {
  scope = effectScope()
  useAppStore().onLineType = 1
  vi.mocked(usePageEvents).mockReturnValue({ isInFront: ref(true) } as never)
  api.evChargingConnectors.mockResolvedValue(answer({ c: { Connectors: [{ Name: 'B1' }] } }))
})

afterEach(() => {
  // Ends the form's watchers, so the clock can't go on changing its times during the next test.
  scope.stop()
  vi.useRealTimers()
})

it('starts a new schedule now, not when the page was opened, and no picked time that has passed', async () => {
  // Only `Date` is faked: timers stay real, so waits in the form go on as usual.
  vi.useFakeTimers({ now: new Date('2026-01-01T08:00:00'), toFake: ['Date'] })
  api.postEvChargingSchedules.mockResolvedValue(answer({ ScheduleId: 6 }))
  const setting = await open('Add')
  vi.setSystemTime(new Date('2026-01-01T09:00:00'))
  await setting?.handleSchedule()
  expect(api.postEvChargingSchedules).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ StartTime: '2026-01-01T09:00' }),
  )

  const late = await open('Add')
  vi.mocked(pickDate).mockResolvedValue(new Date('2026-01-01T10:00:00'))
  await late?.showTimeSelect('start')
  vi.setSystemTime(new Date('2026-01-01T11:00:00'))
  await late?.handleSchedule()
  expect($showToast).toHaveBeenCalledWith('開始時間需晚於當前時間')
  // Still the one call from the first half, so the late form sent nothing.
  expect(api.postEvChargingSchedules).toHaveBeenCalledOnce()
})

it.each(['Add', 'Edit'] as const)(
  'keeps a picked time when the page is read again, as after a push: %s',
  async (type) => {
    // For "Edit" the server's 08:00 differs from the picked 22:30, so the second read leaves the
    // times alone. For "Add" the schedule isn't requested, and picking a start stops it from
    // following the clock.
    const schedule = { ScheduleId: 5, StartTime: '2999-01-01T08:00:00', StopTime: null }
    api.evChargingActiveObjects.mockResolvedValue(answer({ Schedule: schedule }))
    const setting = await open(type)
    const picked = new Date('2999-01-01T22:30:00')
    vi.mocked(pickDate).mockResolvedValue(picked)
    await setting?.showTimeSelect('start')
    await setting?.load()
    expect(setting?.times.value.start).toBe(picked.getTime())
  },
)

it('asks before it drops a form, but not when there is none yet', async () => {
  // Only the first read fails. The form then has no data and is left without a question; the
  // second read gets the answer from `beforeEach`.
  api.evChargingConnectors.mockRejectedValueOnce(new Error('failed'))
  const setting = await open('Add')
  await setting?.handleBack()
  expect($confirm).not.toHaveBeenCalled()
  await setting?.load()
  await setting?.handleBack()
  expect($confirm).toHaveBeenCalledOnce()
})

it('changes only the time that was edited, and keeps what another phone has changed', async () => {
  const schedule = { ScheduleId: 5, StartTime: '2999-01-01T08:00:00', StopTime: '2999-01-01T10:00:00' }
  api.evChargingActiveObjects.mockResolvedValueOnce(answer({ Schedule: schedule }))
  api.patchEvChargingSchedules.mockResolvedValue(answer(null))
  const setting = await open('Edit')

  vi.mocked(pickDate).mockResolvedValue(new Date('2999-01-01T12:00:00'))
  await setting?.showTimeSelect('stop')
  // The picked stop of 12:00 has to be sent with the new start of 09:00, not with the 08:00 that
  // the form was opened with.
  const moved = { ...schedule, StartTime: '2999-01-01T09:00:00' }
  api.evChargingActiveObjects.mockResolvedValue(answer({ Schedule: moved }))
  await setting?.handleSchedule()
  await flushPromises()
  expect(api.patchEvChargingSchedules).toHaveBeenCalledExactlyOnceWith(5, {
    Changes: expect.objectContaining({ StartTime: '2999-01-01T09:00', StopTime: '2999-01-01T12:00' }),
  })
})

it('shows the times of another phone if the edited one does not fit them', async () => {
  const schedule = { ScheduleId: 5, StartTime: '2999-01-01T08:00:00', StopTime: '2999-01-01T20:00:00' }
  api.evChargingActiveObjects.mockResolvedValueOnce(answer({ Schedule: schedule }))
  // Drops calls recorded by earlier tests, which the last expectation would count.
  api.patchEvChargingSchedules.mockClear()
  const setting = await open('Edit')
  vi.mocked(pickDate).mockResolvedValue(new Date('2999-01-01T12:00:00'))
  await setting?.showTimeSelect('stop')
  // A start at 18:00 can't go with the picked stop of 12:00, so the form gives up the edit and
  // reads the times again.
  const moved = { ...schedule, StartTime: '2999-01-01T18:00:00' }
  api.evChargingActiveObjects.mockResolvedValue(answer({ Schedule: moved }))
  await setting?.handleSchedule()
  expect($showToast).toHaveBeenCalledWith('結束時間不能早於開始時間')
  expect(setting?.times.value.start).toBe(new Date('2999-01-01T18:00:00').getTime())
  expect(api.patchEvChargingSchedules).not.toHaveBeenCalled()
})
