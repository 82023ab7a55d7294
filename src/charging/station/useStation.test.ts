/*
 * Runs the whole station page without a component, against mocked endpoints, dialogs and
 * navigation, and checks the charge status, the alerts and the pages opened. Each test sets the
 * answers of the back end, enters the page through the handlers it gave to usePageEvents, and then
 * moves a fake clock so that the repeated readings happen. A later visit is played by stopping the
 * scope, clearing the usePageEvents mock and entering again, while local storage stays as it was.
 * The defaults in beforeEach describe an online, signed-in member with one household and no
 * charge.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref, type EffectScope } from 'vue'
import * as endpoints from '@/backend/endpoints/charging'
import { getCommunityService } from '@/backend/endpoints/communities'
import { responseWith } from '@/backend/fakeBackEnd'
import { ApiFailure, LostWrite } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { clearMemberState } from '@/backend/store/state'
import { formatPhoneTime } from '@/base/dates'
import { $setLocalStorage } from '@/base/storage'
import { $errorAlert, $loadingShow, alertAndWait, $confirm } from '@/shell/dialogs/dialogs'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { useStation } from './useStation'

/**
 * Hoisted because vi.mock is moved above the imports, and its factory needs this object by then.
 */
const page = vi.hoisted(() => ({ open: vi.fn(), backIfOffline: () => false }))
vi.mock('@/shell/page/usePageNavigation', () => ({ usePageNavigation: () => page }))
vi.mock('@/shell/page/usePageEvents')
vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/shell/router/views')
vi.mock('@/shell/router/screens')
vi.mock('@/backend/endpoints/charging')
vi.mock('@/backend/endpoints/communities')

const api = vi.mocked(endpoints)
/**
 * The cast to never lets one helper answer for endpoints with different response types.
 */
const answer = (Data: unknown) => responseWith(Data) as never
/**
 * The tests vary only the code in the body; the HTTP status stays 400.
 */
const refusal = (Code: number) =>
  new ApiFailure(400, new Headers(), { Status: 0, Data: null, ErrorMessage: { Code, Description: '' } })

/**
 * The household is 2 here but 1 in the stored communityInfo, so a start that sends 2 must have
 * taken it from the schedule. The year 2999 keeps the start time ahead of any clock used below.
 */
const schedule = { ScheduleId: 5, ConnectorSn: 'OWN', TabletId: 2, StartTime: '2999-01-01 08:00:00', StopTime: '' }
const info = { ComId: 'c', ComName: '晴川苑', ChargerType: 1, ContractModes: [1], IsAvailableOrPreparing: true }
/**
 * The tests expect status 3 to read as charging and 4 as stopping.
 */
const orderWith = (OrderStatus: number) => answer({ Order: { OrderId: 9, OrderStatus } })

let scope: EffectScope
/**
 * One ref serves every page that a test builds: the mocked usePageEvents hands it out, and comeIn
 * and leave switch it.
 */
const isInFront = ref(false)

function create(query = {}) {
  // The scope owns the watchers and computed values of the page, as a component would, so stopping
  // it ends them.
  scope = effectScope()
  const station = scope.run(() => useStation(query))
  if (!station) throw new Error('The page was not created')
  return station
}

async function enter(query = {}) {
  const station = create(query)
  await comeIn()
  return station
}

async function comeIn() {
  // Takes the handlers of the first recorded call. A test that builds a second page must clear
  // this mock before, or the handlers of the old page would run again.
  const handlers = vi.mocked(usePageEvents).mock.calls.at(0)?.[0]
  handlers?.pageBeforeIn?.({ direction: 'forward' })
  isInFront.value = true
  await handlers?.pageAfterIn?.({ direction: 'forward' })
  await flushPromises()
}

async function leave() {
  // Follows the order of a real departure: the page hears of it first and then loses the front.
  vi.mocked(usePageEvents).mock.calls.at(0)?.[0]?.pageBeforeOut?.({ direction: 'forward' })
  isInFront.value = false
  await flushPromises()
}

beforeEach(() => {
  // Forgets the calls but keeps answers set by an earlier test, which is why the defaults below
  // are set again each time.
  vi.clearAllMocks()
  clearMemberState()
  // Promises stay real, so flushPromises works as usual, while timers fire only when a test
  // advances the clock.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
  vi.mocked(usePageEvents).mockReturnValue({ isInFront, view: ref('main') } as never)
  vi.mocked($confirm).mockResolvedValue(true)
  vi.mocked(getCommunityService).mockResolvedValue(answer({ CommunityServices: [{ comId: 'c', isCheck: true }] }))
  // With a single household the connection goes ahead without asking which one pays. Its Id
  // matches the ComId in info, so the member belongs to the community of the charger.
  $setLocalStorage('communityInfo', JSON.stringify([{ Id: 'c', TabletId: 1, TabletNote: '8 樓' }]))
  useAppStore().onLineType = 1
  useAppStore().loginStatus = true
  api.evChargingActiveObjects.mockResolvedValue(answer({}))
  api.evChargingConnectorsSummary.mockResolvedValue(answer({ PublicConnectorSummary: null }))
  api.evChargingConnectors.mockResolvedValue(answer({}))
  api.evChargingDeviceTabletsPaymentStatus.mockResolvedValue(answer({ DevicesTabletsPaymentStatuses: null }))
  api.evChargingConnectorsInfo.mockResolvedValue(answer(info))
  // IsPreparing false leads to the status connected, and the tests that need plugged answer true.
  api.evChargingConnectorsReady.mockResolvedValue(answer({ IsPreparing: false, Pricing: {} }))
  api.postEvChargingOrders.mockResolvedValue(answer({ OrderId: 9 }))
  api.getEvChargingOrders.mockResolvedValue(answer([]))
  api.getEvChargingOrdersById.mockResolvedValue(answer({ Status: 1 }))
})
afterEach(() => {
  // Reaches only the latest page, since create overwrites the variable. Tests that build two pages
  // stop the first one themselves.
  scope.stop()
  vi.useRealTimers()
})

it.each([
  [2, 'half open', false],
  [1, 'lowered under a charge', true],
])('keeps the list of stations at step %i, %s, while the page loads', async (step, _, isCharging) => {
  // Set before the page is created, so the first expectation checks the step chosen before any
  // answer, and the second that loading does not move the sheet.
  useAppStore().setChargingCard(isCharging)
  api.evChargingActiveObjects.mockResolvedValue(isCharging ? orderWith(3) : answer({}))
  const { sheetStep } = create()
  expect(sheetStep.value).toBe(step)
  await comeIn()
  expect(sheetStep.value).toBe(step)
})

it('starts the scheduled charger, also after a link to another one was refused', async () => {
  api.evChargingActiveObjects.mockResolvedValue(answer({ Schedule: schedule, Charge: { ChargerType: 2 } }))
  // Refuses the connector from the link, whose connection must not stay behind in place of the
  // scheduled one.
  api.evChargingConnectorsReady.mockRejectedValue(refusal(400033))
  const { charge, controls } = await enter({ connectorSn: 'OTHER' })
  expect(alertAndWait).toHaveBeenCalledOnce()
  expect(charge.status.value).toBe('scheduled')
  api.evChargingConnectorsInfo.mockResolvedValue(answer({ ...info, ContractModes: [2] }))
  await controls.handleClickStartCharge()
  // The first 2 is the household of the schedule, and the second is the contract mode from the
  // info that was changed just above.
  expect(api.postEvChargingOrders).toHaveBeenCalledExactlyOnceWith('OWN', 2, 2)
})

it('drops an answer of the connector that comes after the connection was cancelled', async () => {
  const { charge, connecting } = await enter({ connectorSn: 'A1' })
  expect(charge.status.value).toBe('connected')
  // The empty function only satisfies TypeScript, which cannot see that the promise callback
  // assigns the variable at once.
  let reply: (value: never) => void = () => {}
  api.evChargingConnectorsReady.mockReturnValue(new Promise((resolve) => (reply = resolve)))
  // Five seconds is the pause between two questions to the connector, so the second one is now on
  // its way and unanswered.
  await vi.advanceTimersByTimeAsync(5000)
  connecting.handleClickStopContinueCharge()
  // The cancellation has raised the count that the question remembers, so this answer is dropped
  // before it touches the connection.
  reply(answer({ IsPreparing: true, Pricing: {} }))
  await flushPromises()
  expect(charge.status.value).toBe('idle')
})

it('tells only the reason of the charger when it refuses to start, as it charges another car', async () => {
  api.evChargingConnectorsReady.mockResolvedValue(answer({ IsPreparing: true, Pricing: {} }))
  const { charge, controls } = await enter({ connectorSn: 'A1' })
  // Only the order is refused at first. The connector still answers that it is preparing, so no
  // reason has been given and the general error alert has to appear.
  api.postEvChargingOrders.mockRejectedValue(refusal(400029))
  await controls.handleClickStartCharge()
  expect([charge.status.value, vi.mocked($errorAlert).mock.calls.length]).toEqual(['plugged', 1])
  // Now the connector refuses as well, and its own message replaces the general one.
  api.evChargingConnectorsReady.mockRejectedValue(refusal(400029))
  await controls.handleClickStartCharge()
  expect(alertAndWait).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ alertTitle: '這個充電樁正在充電中囉！' }),
  )
  // The count of general alerts is still the 1 from the first attempt. The status is idle because
  // a refusal ends the connection and the charge is read afresh.
  expect([charge.status.value, vi.mocked($errorAlert).mock.calls.length]).toEqual(['idle', 1])
})

it('offers no start once the server has accepted one, though nothing more can be read', async () => {
  api.evChargingConnectorsReady.mockResolvedValue(answer({ IsPreparing: true, Pricing: {} }))
  const { charge, controls } = await enter({ connectorSn: 'A1' })
  // The order itself is still accepted; only the reading that follows it fails.
  api.evChargingActiveObjects.mockRejectedValue(new TypeError('Failed to fetch'))
  await controls.handleClickStartCharge()
  // The acceptance is applied before that reading, so its failure cannot bring back plugged, from
  // which the member could start again.
  expect(charge.status.value).toBe('unconfirmed')
})

it('keeps a charge that the server lists late and drops early, until it has finished', async () => {
  api.evChargingConnectorsReady.mockResolvedValue(answer({ IsPreparing: true, Pricing: {} }))
  // The list of active objects stays empty throughout this test, so the page can know of the
  // charge only by reading order 9 by its id.
  api.getEvChargingOrdersById.mockResolvedValue(answer({ Status: 3 }))
  const { controls } = await enter({ connectorSn: 'A1' })
  await controls.handleClickStartCharge()
  await leave()
  scope.stop()

  // Makes the new page's call the first one again, which is where comeIn looks for the handlers.
  vi.mocked(usePageEvents).mockClear()
  const rebuilt = await enter()
  expect(rebuilt.charge.status.value).toBe('charging')
  await vi.advanceTimersByTimeAsync(3000)
  expect(rebuilt.charge.status.value).toBe('charging')
  api.evChargingOrdersStop.mockResolvedValue(answer(null))
  await rebuilt.controls.handleClickStopCharge()
  expect(api.evChargingOrdersStop).toHaveBeenCalledExactlyOnceWith(9)
  expect(rebuilt.charge.status.value).toBe('stopping')
  // Clears the spinners of the stop itself, so that only those shown during the following minute
  // count.
  vi.mocked($loadingShow).mockClear()
  await vi.advanceTimersByTimeAsync(60_000)
  expect([page.open.mock.calls, vi.mocked($loadingShow).mock.calls]).toEqual([[], []]) // a stuck charger blocks nothing
  // The record opens only now, when the order reports status 6, and not when the stop was
  // accepted.
  api.getEvChargingOrdersById.mockResolvedValue(answer({ Status: 6 }))
  await vi.advanceTimersByTimeAsync(3000)
  expect(page.open).toHaveBeenCalledExactlyOnceWith('chargingRecordInfo', { id: 9 })
})

it('claims nothing about a charge whose start the server accepts and that it never begins', async () => {
  api.evChargingConnectorsReady.mockResolvedValue(answer({ IsPreparing: true, Pricing: {} }))
  const { charge, controls } = await enter({ connectorSn: 'A1' })
  await controls.handleClickStartCharge()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(charge.status.value).toBe('unconfirmed')
  await leave()
  scope.stop()

  // Moves the clock without firing timers, as if the app had been closed for 40 minutes.
  vi.setSystemTime(Date.now() + 40 * 60_000)
  vi.mocked(usePageEvents).mockClear()
  const later = await enter()
  // Even after that time the page claims neither a charge nor a failure, and the card is still
  // remembered.
  expect([later.charge.status.value, localStorage.getItem('chargeCard')]).toEqual(['unconfirmed', 'true'])
  await later.connecting.connect('A2', 'typed')
  // Covers one more question to the connector, to show that the old start does not displace the
  // new connection.
  await vi.advanceTimersByTimeAsync(6000)
  expect(later.charge.status.value).toBe('plugged')
  expect($errorAlert).not.toHaveBeenCalled()
})

// The number is how many minutes the page must stay silent: none can be asked of an order that
// gives up, while an unknown order may still appear and gets at least four.
it.each([
  ['gives up', 0, () => api.getEvChargingOrdersById.mockResolvedValue(answer({ Status: 7 }))],
  ['does not know', 4, () => api.getEvChargingOrdersById.mockRejectedValue(refusal(404000))],
])('tells once of a charge whose start the server accepts and that it %s', async (_, doubt, giveUp) => {
  api.evChargingConnectorsReady.mockResolvedValue(answer({ IsPreparing: true, Pricing: {} }))
  const { charge, connecting, controls } = await enter({ connectorSn: 'A1' })
  await controls.handleClickStartCharge()
  giveUp()
  await vi.advanceTimersByTimeAsync(doubt * 60_000)
  expect([charge.status.value, vi.mocked(alertAndWait).mock.calls]).toEqual(['unconfirmed', []])
  // For the unknown order this makes six minutes in all, so the alert has to come between the
  // fourth and the sixth.
  await vi.advanceTimersByTimeAsync(2 * 60_000)
  expect(alertAndWait).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ alertTitle: '充電沒有開始' }))
  // Once the member has been told, nothing of the start is left, so the next charger can be
  // connected.
  expect([charge.status.value, localStorage.getItem('chargeCard')]).toEqual(['idle', null])
  await connecting.connect('A2', 'typed')
  expect(charge.status.value).toBe('plugged')
})

it.each([
  ['does not know', () => api.getEvChargingOrdersById.mockRejectedValue(refusal(404000))],
  ['has ended early', () => api.getEvChargingOrdersById.mockResolvedValue(answer({ Status: 7 }))],
])('lets go of a charge that the server has listed and now %s', async (_, giveUp) => {
  api.evChargingActiveObjects.mockResolvedValue(orderWith(3))
  const { charge, connecting } = await enter()
  expect(charge.status.value).toBe('charging')
  // From here the order can be judged only by its id, which is answered with an unknown order in
  // one case and status 7 in the other.
  api.evChargingActiveObjects.mockResolvedValue(answer({}))
  giveUp()
  // The page must have let go by then; the exact moment is left open.
  await vi.advanceTimersByTimeAsync(70_000)
  expect(charge.status.value).toBe('idle')
  api.evChargingConnectorsReady.mockResolvedValue(answer({ IsPreparing: true, Pricing: {} }))
  await connecting.connect('A1', 'typed')
  // One more round of questions shows that the charge it let go does not come back over the new
  // connection.
  await vi.advanceTimersByTimeAsync(5000)
  expect(charge.status.value).toBe('plugged')
})

it('finds a charge that has started or stopped although the response was lost, and never says that it failed', async () => {
  const lost = new LostWrite('lost')
  api.evChargingConnectorsReady.mockResolvedValue(answer({ IsPreparing: true, Pricing: {} }))
  const { charge, controls } = await enter({ connectorSn: 'A1' })
  api.postEvChargingOrders.mockRejectedValue(lost)
  // Neither the answer nor a reading tells what happened, so the member must hear that the charge
  // may have started.
  api.evChargingActiveObjects.mockRejectedValue(new TypeError('Failed to fetch'))
  await controls.handleClickStartCharge()
  expect(charge.status.value).toBe('plugged')
  expect(alertAndWait).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ alertText: expect.stringContaining('充電可能已經開始') }),
  )

  // The next start loses its answer too, but the reading finds a running order, so the error is
  // swallowed.
  api.evChargingActiveObjects.mockResolvedValue(orderWith(3))
  await controls.handleClickStartCharge()
  expect(charge.status.value).toBe('charging')
  api.evChargingOrdersStop.mockRejectedValue(lost)
  // Status 4 is no longer charging, which is enough for stop() to treat the lost answer as a
  // success.
  api.evChargingActiveObjects.mockResolvedValue(orderWith(4))
  await controls.handleClickStopCharge()
  expect(charge.status.value).toBe('stopping')
  // This is still the alert of the first start; reading the charge settled both later losses
  // quietly.
  expect(alertAndWait).toHaveBeenCalledOnce()
  expect($errorAlert).not.toHaveBeenCalled()
})

it.each(['the answer is lost', 'the app ends before the answer'])(
  'finds a charge that the server lists late, when %s',
  async (end) => {
    api.evChargingConnectorsReady.mockResolvedValue(answer({ IsPreparing: true, Pricing: {} }))
    const { controls } = await enter({ connectorSn: 'A1' })
    if (end === 'the answer is lost') {
      api.postEvChargingOrders.mockRejectedValue(new LostWrite('lost'))
      // The connector refuses with the code for a charger in use, so the connection ends while the
      // start remains in doubt.
      api.evChargingConnectorsReady.mockRejectedValue(refusal(400029))
      await controls.handleClickStartCharge()
      await vi.advanceTimersByTimeAsync(6000)
    } else {
      // A promise that never settles stands for an app that ends first. The click is therefore not
      // awaited, as the test would hang.
      api.postEvChargingOrders.mockReturnValue(new Promise(() => {}))
      void controls.handleClickStartCharge()
      await flushPromises()
    }
    // The card is remembered even when no answer came at all, because start() registers the
    // expected start before it sends the order.
    expect(localStorage.getItem('chargeCard')).toBe('true')
    scope.stop()

    vi.mocked(usePageEvents).mockClear()
    const later = await enter()
    expect(later.charge.status.value).toBe('unconfirmed')
    // The order turns up in the list only now, and the next reading within three seconds has to
    // pick it up.
    api.evChargingActiveObjects.mockResolvedValue(orderWith(3))
    await vi.advanceTimersByTimeAsync(3000)
    expect(later.charge.status.value).toBe('charging')
    // Once the charge has been seen, its early end clears it without any record to open.
    api.evChargingActiveObjects.mockResolvedValue(answer({}))
    api.getEvChargingOrdersById.mockResolvedValue(answer({ Status: 7 }))
    await vi.advanceTimersByTimeAsync(60_000)
    expect([later.charge.status.value, localStorage.getItem('chargeCard')]).toEqual(['idle', null])
  },
)

// The columns after the name are the query of the second visit, the pages it must open, and the
// status it must end with.
it.each([
  ['opens the record of', {}, [['chargingRecordInfo', { id: 9 }]], 'idle'],
  ['connects the next charger after', { connectorSn: 'A2' }, [], 'plugged'],
])('%s a charge that has ended, though its start had no answer', async (_, query, opened, status) => {
  api.evChargingConnectorsReady.mockResolvedValue(answer({ IsPreparing: true, Pricing: {} }))
  api.postEvChargingOrders.mockReturnValue(new Promise(() => {}))
  const { controls } = await enter({ connectorSn: 'A1' })
  void controls.handleClickStartCharge()
  await flushPromises()
  scope.stop()

  vi.setSystemTime(Date.now() + 40 * 60_000)
  // Taken after the clock was moved, so the charge finishes at the time of the second visit.
  const FinishTime = formatPhoneTime(Date.now(), 'YYYY-MM-DD HH:mm:ss')
  // No order id ever reached the app, so order 9 can be found only through this list, by its
  // connector.
  api.getEvChargingOrders.mockResolvedValue(answer([{ OrderId: 9, ConnectorSn: 'A1' }]))
  api.getEvChargingOrdersById.mockResolvedValue(answer({ Status: 6, FinishTime }))
  vi.mocked(usePageEvents).mockClear()
  const { charge } = await enter(query)
  // With a link to another charger the record stays closed, since it would take the member away
  // from the connection they asked for.
  expect(page.open.mock.calls).toEqual(opened)
  expect([charge.status.value, localStorage.getItem('chargeCard')]).toEqual([status, null])
})

it('reads the charge before it refuses to scan, and refuses nothing during an outage', async () => {
  api.evChargingActiveObjects.mockResolvedValue(orderWith(3))
  const { connecting, handleClickOpenScan } = await enter()
  // Fails once only: the first tap meets the outage and gets the general alert, and the second
  // reads the running charge and is refused.
  api.evChargingActiveObjects.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  await handleClickOpenScan()
  expect([alertAndWait, $errorAlert].map((alert) => vi.mocked(alert).mock.calls.length)).toEqual([0, 1])
  await handleClickOpenScan()
  expect([vi.mocked(alertAndWait).mock.calls.length, connecting.isScannerOpen.value]).toEqual([1, false])

  api.evChargingActiveObjects.mockResolvedValue(answer({}))
  api.getEvChargingOrdersById.mockResolvedValue(answer({ Status: 6 }))
  await handleClickOpenScan()
  // The charge has ended, but the member asked to scan, so the scanner opens instead of the
  // record.
  expect([page.open.mock.calls, connecting.isScannerOpen.value]).toEqual([[], true])
})

it('finds a charge that began during an outage', async () => {
  const { charge } = await enter()
  useAppStore().onLineType = 0
  // Lets the watchers see the outage. Vue's batched watchers would notice no change if the value
  // went to 0 and back within one tick.
  await flushPromises()
  api.evChargingActiveObjects.mockResolvedValue(orderWith(3))
  useAppStore().onLineType = 1
  await flushPromises()
  expect(charge.status.value).toBe('charging')
})

it('shows one alert while the connector cannot be reached, and goes on asking', async () => {
  const { charge } = await enter({ connectorSn: 'A1' })
  api.evChargingConnectorsReady.mockRejectedValue(new TypeError('Failed to fetch'))
  // Three questions fail, at 5, 10 and 15 seconds, and only the first of them raises an alert.
  await vi.advanceTimersByTimeAsync(15_000)
  expect($errorAlert).toHaveBeenCalledOnce()
  api.evChargingConnectorsReady.mockResolvedValue(answer({ IsPreparing: true, Pricing: {} }))
  await vi.advanceTimersByTimeAsync(5000)
  expect(charge.status.value).toBe('plugged')
})

it('reads the charge only while the page is in front, and opens its record once', async () => {
  api.evChargingActiveObjects.mockResolvedValue(orderWith(5))
  await enter()
  await leave()
  api.evChargingActiveObjects.mockClear()
  await vi.advanceTimersByTimeAsync(30_000)
  expect(api.evChargingActiveObjects).not.toHaveBeenCalled()

  await comeIn()
  api.evChargingActiveObjects.mockResolvedValue(answer({}))
  // Each answer takes ten seconds, which gives further readings the time to overlap. The record
  // must still open only once.
  api.getEvChargingOrdersById.mockImplementation(
    () => new Promise((resolve) => setTimeout(resolve, 10_000, answer({ Status: 6 }))) as never,
  )
  await vi.advanceTimersByTimeAsync(30_000)
  expect(page.open).toHaveBeenCalledExactlyOnceWith('chargingRecordInfo', { id: 9 })
})

it('keeps the record of a charge for the next visit if the page is left before it can open', async () => {
  api.evChargingActiveObjects.mockResolvedValue(orderWith(5))
  await enter()
  await leave()
  api.evChargingActiveObjects.mockResolvedValue(answer({}))
  let reply: (value: never) => void = () => {}
  // Held back for one call, so that the page can be left between the question and the answer.
  api.getEvChargingOrdersById.mockReturnValueOnce(new Promise((resolve) => (reply = resolve)))
  await comeIn()
  await leave()
  reply(answer({ Status: 6 }))
  await flushPromises()
  // The answer says that the charge has finished, but another page is in front now, so opening has
  // to wait for the next visit.
  expect(page.open).not.toHaveBeenCalled()
  api.getEvChargingOrdersById.mockResolvedValue(answer({ Status: 6 }))
  await comeIn()
  expect(page.open).toHaveBeenCalledExactlyOnceWith('chargingRecordInfo', { id: 9 })
})

it('connects a charger that was chosen while the page still loads', async () => {
  const { connecting, charge } = await enter()
  await leave()
  let reply: (value: never) => void = () => {}
  api.evChargingActiveObjects.mockReturnValueOnce(new Promise((resolve) => (reply = resolve)))
  await comeIn()
  // Not awaited, because connect waits for the page to load, and loading hangs until reply is
  // called below.
  void connecting.connect('A1', 'typed')
  await flushPromises()
  reply(answer({}))
  await flushPromises()
  expect(charge.status.value).toBe('connected')
})

it('knows a household that was added on another phone, and calls nobody a stranger during an outage', async () => {
  // The stored household is in another community, so the charger looks foreign until the
  // households are fetched again.
  $setLocalStorage('communityInfo', JSON.stringify([{ Id: 'other', TabletId: 3, TabletNote: '' }]))
  const { connecting, charge } = await enter()
  const backEnd = vi.fn().mockRejectedValueOnce(new TypeError('Failed to fetch'))
  // Households are not read through the mocked endpoints, so this request is caught at fetch
  // itself.
  vi.stubGlobal('fetch', backEnd)
  await connecting.connect('A1', 'typed')
  expect([alertAndWait, $errorAlert].map((alert) => vi.mocked(alert).mock.calls.length)).toEqual([0, 1])
  const rows = { Status: 1, Data: [{ Id: 'c', TabletId: 1, TabletNote: '8 樓' }], ErrorMessage: null }
  // Builds a new Response for every call, since a body can be read only once.
  backEnd.mockImplementation(() => Promise.resolve(new Response(JSON.stringify(rows))))
  await connecting.connect('A1', 'typed')
  // connect resolves without waiting for the connection that follows its checks, so that part is
  // flushed here.
  await flushPromises()
  expect(charge.status.value).toBe('connected')
  vi.unstubAllGlobals()
})

it('asks for the household again on every connect', async () => {
  const rows = [1, 2].map((TabletId) => ({ Id: 'c', TabletId, TabletNote: `${TabletId} 樓` }))
  $setLocalStorage('communityInfo', JSON.stringify(rows))
  api.evChargingConnectorsReady.mockRejectedValue(refusal(400029))
  const { connecting, charge } = await enter({ connectorSn: 'A1' })
  // With two households the link only opens the choice, so this is the first question to the
  // connector.
  await connecting.chooseConnectTablet(2)
  expect(api.evChargingConnectorsReady).toHaveBeenCalledExactlyOnceWith('A1', { TabletId: 2 })
  expect(charge.status.value).toBe('idle')
  await connecting.connect('A2', 'typed')
  await flushPromises()
  expect(connecting.tabletSelectedSheet.value).toBe(true)
  // The household chosen before is not reused: the second connector is asked nothing until the
  // member chooses again.
  expect(api.evChargingConnectorsReady).toHaveBeenCalledOnce()
})

// Only an explicit false lets the connection go on. A question that closes without an answer gives
// undefined, which must not count as consent.
it.each([
  ['connects after the reminder of a bill', false, 1],
  ['connects nothing if a push takes the user away from the reminder', undefined, 0],
])('%s', async (_, reply, connections) => {
  const Payments = [{ ContractMode: 2, PaymentState: 2 }]
  const due = answer({ DevicesTabletsPaymentStatuses: [{ TabletId: 1, Payments }] })
  api.evChargingDeviceTabletsPaymentStatus.mockResolvedValue(due)
  // The reminder is given only under contract mode 2, so the charger has to offer that one.
  api.evChargingConnectorsInfo.mockResolvedValue(answer({ ...info, ContractModes: [2] }))
  vi.mocked($confirm).mockResolvedValue(reply)
  await enter({ connectorSn: 'A1' })
  // One question shows that the bill is merely due; an overdue one would bring a second question.
  expect($confirm).toHaveBeenCalledOnce()
  expect(api.evChargingConnectorsReady).toHaveBeenCalledTimes(connections)
})

it('shows that a charger in the list has become free', async () => {
  const connectorsWith = (AvailableStatus: number) =>
    answer({ c: { Connectors: [{ ConnectorSn: 'OWN', AvailableStatus }] } })
  api.evChargingConnectors.mockResolvedValue(connectorsWith(2))
  api.evChargingConnectorsSummary.mockResolvedValue(answer({ HasPrivateConnectors: true }))
  const { lists } = await enter()
  api.evChargingConnectors.mockResolvedValue(connectorsWith(1))
  // The new status has to arrive by itself, without a visit or a tap.
  await vi.advanceTimersByTimeAsync(15_000)
  expect(lists.privateConnectors.data.value).toEqual([expect.objectContaining({ AvailableStatus: 1 })])
})

it('drops a schedule that was cancelled on another phone', async () => {
  api.evChargingActiveObjects.mockResolvedValue(answer({ Schedule: schedule, Charge: { ChargerType: 2 } }))
  const { charge, controls } = await enter()
  expect(charge.status.value).toBe('scheduled')
  api.evChargingActiveObjects.mockResolvedValue(answer({}))
  // A refusal is no lost write, so the charge is read again. Schedule 5 is gone from that reading,
  // and the failure is swallowed.
  api.patchEvChargingSchedules.mockRejectedValue(refusal(400000))
  await controls.handleCancelSchedule()
  expect([charge.status.value, vi.mocked($errorAlert).mock.calls]).toEqual(['idle', []])
})

it('forgets the charge of a member who signs out', async () => {
  api.evChargingActiveObjects.mockResolvedValue(orderWith(3))
  const { charge } = await enter()
  expect([charge.status.value, localStorage.getItem('chargeCard')]).toEqual(['charging', 'true'])
  // The back end would still answer with a running charge, so idle must come from signing out and
  // not from a reading.
  useAppStore().loginStatus = false
  await flushPromises()
  expect([charge.status.value, localStorage.getItem('chargeCard')]).toEqual(['idle', null])
})
