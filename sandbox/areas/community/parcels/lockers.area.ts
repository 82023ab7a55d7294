/*
 * Simulates a community's smart locker, from the request to store a parcel to its collection. A
 * parcel's progress is a list of steps, and stepOf decides what may happen next: a request can be
 * cancelled, declined or stored, and a stored parcel can be collected, opened by the office or
 * taken out. Phone routes find their parcels through householdsIn, so they touch only those of the
 * phone's own households in the named community. The office action moves a household's parcels
 * along the same steps and pushes a message about it.
 */
import { randomUUID } from 'node:crypto'
import type { Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { householdInput } from '../../../inputs.ts'
import { householdsOf } from '../../../world/devices.ts'
import { zonedText } from '../../../world/time.ts'
import { dateText, type World } from '../../../world/world.ts'
import { findHousehold, notifyHousehold } from '../office.ts'
import {
  addStep,
  compartmentName,
  lockersIn,
  parcelsIn,
  serialOf,
  Step,
  stepOf,
  storedOf,
  unclaimedOf,
  type Parcel,
} from './parcels.ts'

const scheme = 'CommunityUser'
const path = '/v3.46/SmartLocker'
const query = { CommunityId: 'text' } as const
/**
 * Names the parcel for ownParcel, which reads PostalDetailId and CommunityId. TabletId is asked
 * for but plays no part in finding the parcel.
 */
const ofParcel = { ...query, PostalDetailId: 'id', TabletId: 'id' } as const

/**
 * The menu answers with all of these names in this order, each enabled only if the locker's
 * features include it.
 */
const featureNames = [
  'ApplyStorageRequest',
  'DisplayPickupResult',
  'GenerateQrPermanent',
  'ScanLockerQrToOpen',
  'GenerateQrWithExpiry',
  'ConfirmPickupComplete',
]

/**
 * Gives an empty list instead of a refusal when the phone has no household in the community, so
 * callers must handle that themselves.
 */
const householdsIn = ({ world, device, text }: Request) =>
  householdsOf(world, device)
    .filter(({ community }) => community === text('CommunityId'))
    .map(({ id }) => id)

function lockerOf({ world, text }: Request) {
  const locker = lockersIn(world)[text('CommunityId')]
  if (!locker) throw new Refusal(404000, '社區沒有智慧櫃')
  return locker
}

/**
 * A parcel of another household and one that doesn't exist get the same refusal.
 */
function ownParcel(request: Request) {
  const parcel = parcelsIn(request.world).find(({ id }) => id === request.number('PostalDetailId'))
  if (!parcel || !householdsIn(request).includes(parcel.household)) throw new Refusal(404000, '找不到這件包裹')
  return parcel
}

/**
 * Sets both the step and the time. The parcel lists go by the time, while the step tells a locker
 * pick-up from one at the office, so setting only one would make them disagree.
 */
function collect(parcel: Parcel) {
  addStep(parcel, Step.collected)
  parcel.collected = Date.now()
}

function storageInfo(request: Request) {
  // Every own household gets a count, even zero, but only parcels that are requested or stored
  // appear in the status dictionary.
  const own = householdsIn(request)
  const requested = unclaimedOf(request.world, own).filter((parcel) =>
    [Step.requested, Step.stored].includes(stepOf(parcel) ?? 0),
  )
  return {
    SupplierName: '安心智慧櫃',
    TabletStorageCountDictionary: Object.fromEntries(own.map((id) => [id, storedOf(request.world, id).length])),
    PostalStorageStatusDictionary: Object.fromEntries(requested.map((parcel) => [parcel.id, stepOf(parcel)])),
  }
}

function storageRecords(request: Request) {
  const { world, text } = request
  const parcel = ownParcel(request)
  // The total covers the whole community rather than the phone's households, so it tells how many
  // requests are waiting for the locker altogether.
  const neighbours = world.households.filter(({ community }) => community === text('CommunityId')).map(({ id }) => id)
  // Puts an entry with the parcel's arrival time before its steps: two steps give three records,
  // and a parcel without steps gives none. The spread builds a new array, so the parcel itself is
  // unchanged.
  const steps: Parcel['steps'] = parcel.steps.length ? [{ status: 6, time: parcel.time }, ...parcel.steps] : []
  return {
    ApplyStorageRecordList: steps.map(({ status, time, note = '' }) => ({
      StatusId: status,
      CreatedAt: dateText(time),
      Note: note,
    })),
    TotalApplyStorage: unclaimedOf(world, neighbours).filter((other) => stepOf(other) === Step.requested).length,
  }
}

function requestStorage(request: Request) {
  const parcel = ownParcel(request)
  if (lockerOf(request).contractEnd < Date.now()) throw new Refusal(403000, '智慧櫃合約已到期')
  // A parcel without steps, or one whose last request was cancelled, declined or undone by taking
  // it out, may be requested again. One that is waiting or stored may not.
  const isOpen = [undefined, Step.cancelled, Step.takenOut, Step.declined].includes(stepOf(parcel))
  if (!isOpen || parcel.privateTo || parcel.collected) throw new Refusal(400000, '此包裹無法申請入櫃')
  addStep(parcel, Step.requested)
}

function cancelStorage(request: Request) {
  const parcel = ownParcel(request)
  if (stepOf(parcel) !== Step.requested) throw new Refusal(400000, '此包裹沒有等待中的申請')
  // Cancelling adds a step instead of removing the request, so both stay in the record.
  addStep(parcel, Step.cancelled)
}

function openByCode(request: Request) {
  const locker = lockerOf(request)
  // Only the typed code is put in upper case, so locker.code has to be kept in upper case to
  // match.
  if (request.text('DeviceNo').toUpperCase() !== locker.code) throw new Refusal(400000, '代碼錯誤')
  if (!householdsIn(request).includes(request.number('TabletId'))) throw new Refusal(404001, '此裝置沒有開通這個戶別')
  const groupOf = (parcel: Parcel) => ({
    Name: `${locker.name} - ${compartmentName(parcel)}`,
    PostalCount: 1,
    PostalNumberList: [serialOf(parcel)],
  })
  const stored = storedOf(request.world, request.number('TabletId'))
  // Both groups are fixed before anything changes. Of three stored parcels with one jammed, two
  // are collected and one is reported in Fail; its jam is then cleared, so the next attempt can
  // open it.
  const jammed = stored.filter(({ isJammed }) => isJammed)
  const opened = stored.filter(({ isJammed }) => !isJammed)
  opened.forEach(collect)
  for (const parcel of jammed) parcel.isJammed = false
  return { Success: opened.map(groupOf), Fail: jammed.length ? jammed.map(groupOf) : null }
}

function pickUpCode(request: Request) {
  // Only a stored parcel gets a code. The code is random and is not kept here, so asking again
  // gives a different one.
  if (stepOf(ownParcel(request)) !== Step.stored) throw new Refusal(400000, '此包裹不在智慧櫃')
  // The life is in seconds: 10 adds 10,000 milliseconds to the current time. Zero gives no expiry
  // at all, not a code that has already expired.
  const { codeLife } = lockerOf(request)
  // UTC, without a zone.
  const QRCodeExpireAt = codeLife ? zonedText(Date.now() + codeLife * 1000).slice(0, 19) : null
  return { QRCode: randomUUID(), QRCodeExpireAt }
}

function confirmPickUp(request: Request) {
  // Searches all of the phone's households in the community, since the route names a compartment
  // but no household.
  const parcel = householdsIn(request)
    .flatMap((id) => storedOf(request.world, id))
    .find(({ compartment }) => compartment === request.number('counterId'))
  if (!parcel || lockerOf(request).id !== request.number('lockerId')) throw new Refusal(404000, '櫃位裡沒有您的包裹')
  collect(parcel)
}

/**
 * Finds the lowest number from 1 that no stored parcel uses: with 1, 2 and 4 taken it gives 3.
 * There is no upper limit.
 */
function freeCompartment(world: World) {
  const used = parcelsIn(world).flatMap((parcel) => (stepOf(parcel) === Step.stored ? [parcel.compartment] : []))
  let compartment = 1
  while (used.includes(compartment)) compartment++
  return compartment
}

/**
 * The action finds an entry by its `to`, so no two entries may share one. `news` completes a
 * sentence that begins with the parcel numbers.
 */
const officeSteps = [
  { label: '把申請中的包裹放入智慧櫃', from: Step.requested, to: Step.stored, news: '已放入智慧櫃' },
  { label: '退回申請', from: Step.requested, to: Step.declined, news: '的入櫃申請被退回', note: '櫃位已滿' },
  { label: '把包裹下架', from: Step.stored, to: Step.takenOut, news: '已移回管理室' },
  { label: '開櫃', from: Step.stored, to: Step.opened, news: '已由管理員開櫃' },
  { label: '智慧櫃讀到取貨碼', from: Step.stored, to: Step.collected, news: '已從智慧櫃領取' },
]

const sample = (title: string, address: string, prepare: string, as = 'yijun') => ({ title, address, prepare, as })

export default {
  title: '智慧櫃',
  routes: {
    core: [
      {
        method: 'GET',
        path: `${path}/{CommunityId}/ContractInfo`,
        scheme,
        answer: (request) => ({ CurrentContract: { EndTime: zonedText(lockerOf(request).contractEnd) } }),
      },
      {
        method: 'GET',
        path: `${path}/GetCommunityFunctionMenu`,
        scheme,
        query,
        answer({ world, text }) {
          // A community without a locker answers with a null list here, so this reads the locker
          // directly instead of through lockerOf, which would refuse.
          const features = lockersIn(world)[text('CommunityId')]?.features
          const menu = features && featureNames.map((MenuName) => ({ MenuName, Enable: features.includes(MenuName) }))
          return { CommunityFunctionMenuList: menu ?? null }
        },
      },
      { method: 'GET', path: `${path}/GetTabletStorageInfo`, scheme, query, answer: storageInfo },
      {
        method: 'GET',
        path: `${path}/GetApplyStorageRecord`,
        scheme,
        query: { ...query, PostalDetailId: 'id' },
        answer: storageRecords,
      },
      { method: 'POST', path: `${path}/CreateApplyStorage`, scheme, body: ofParcel, answer: requestStorage },
      { method: 'PUT', path: `${path}/CancelApplyStorage`, scheme, body: ofParcel, answer: cancelStorage },
      {
        method: 'POST',
        path: `${path}/PostalReceived`,
        scheme,
        body: { ...query, TabletId: 'id', DeviceNo: 'text' },
        answer: openByCode,
      },
      { method: 'GET', path: `${path}/GetPickUpQRCode`, scheme, query: ofParcel, answer: pickUpCode },
      {
        method: 'POST',
        path: '/v3.40/SmartLocker/{lockerId}/Counter/{counterId}/Receive',
        scheme,
        body: { ...query, Name: 'text?' },
        answer: confirmPickUp,
      },
    ],
  },
  codes: (world) => [{ code: lockersIn(world)['18030501']?.code ?? '', about: '晴川苑智慧櫃上的代碼' }],
  actions: {
    moveLockerParcels: {
      title: '管理室或智慧櫃處理這一戶的包裹',
      inputs: {
        household: householdInput,
        step: {
          label: '動作',
          initial: String(Step.stored),
          options: () => officeSteps.map(({ label, to }) => ({ value: String(to), label })),
        },
      },
      run({ world, pushes, number }) {
        const { household } = findHousehold(world, number('household'))
        const step = officeSteps.find(({ to }) => to === number('step'))
        const parcels = unclaimedOf(world, [household.id]).filter((parcel) => stepOf(parcel) === step?.from)
        // The check for step is needed besides the one for parcels: with an unknown step,
        // step?.from is undefined and would match parcels that have no steps.
        if (!step || !parcels.length) throw new Refusal(400000, '這一戶沒有可以這樣處理的包裹')
        for (const parcel of parcels) {
          // The compartment must be chosen before the step is added, and each parcel finished
          // before the next. Only stored parcels occupy a compartment, so with 1 in use, two
          // parcels get 2 and 3; choosing for both first would give them the same one.
          if (step.to === Step.stored) parcel.compartment = freeCompartment(world)
          // collect adds its own step, so calling addStep as well would record it twice.
          if (step.to === Step.collected) collect(parcel)
          else addStep(parcel, step.to, step.note)
        }
        const message = `包裹 ${parcels.map((parcel) => `#${serialOf(parcel)}`).join('、')} ${step.news}。`
        const Details = { tab: step.to === Step.collected ? 'B' : 'A' }
        notifyHousehold({ world, pushes }, household.id, { message, FeatureName: 'postal', Details })
        return message
      },
    },
    setPickUpCodeLife: {
      title: '設定限時取貨碼的效期',
      inputs: { seconds: { label: '秒數（0 表示不告知）', initial: '10' } },
      run({ world, number }) {
        // Applies to the lockers of all communities, and to codes requested from now on.
        for (const locker of Object.values(lockersIn(world))) if (locker) locker.codeLife = number('seconds')
        return '下一個取貨碼會使用這個效期。'
      },
    },
  },
  samples: [
    sample('入櫃申請', '/smartLockerSchedule/7001', 'parcelAtOffice'),
    sample('入櫃申請，完成入櫃', '/smartLockerSchedule/7003', 'parcelInLocker'),
    sample('入櫃申請，被退回', '/smartLockerSchedule/7007', 'parcelWithDeclinedRequest'),
    sample('限時取貨碼', '/smartLockerBarcodeV2/7011', 'parcelWithExpiringCode'),
    sample('固定取貨碼', '/smartLockerBarcode/LK13-08', 'parcelWithFixedCode', 'zhiming'),
    sample('已開啟的櫃位', '/smartLockerPostalList/18030501', 'openedLockers'),
    { title: '入櫃申請，沒有指定包裹', address: '/smartLockerSchedule/7002', as: 'yijun', leavesPage: true },
  ],
} satisfies Area
