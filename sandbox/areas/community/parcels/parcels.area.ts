/*
 * Serves a household's parcels at the management office: those waiting, those collected and those
 * being returned. The list routes share listRoute, which selects what the phone may see, sorts and
 * pages it, and lets rowOf turn each parcel into a row. Parcels are shared with the locker, whose
 * steps decide part of a row and keep stored parcels out of an office hand-over. Delivering and
 * handing over change the same list that the routes and the badge counter read, so their effect
 * shows at the next request.
 */
import type { Area } from '../../../area.ts'
import type { Request, Route } from '../../../endpoint.ts'
import { picture } from '../../../files.ts'
import { householdInput } from '../../../inputs.ts'
import { badgeCountersIn } from '../../../world/badges.ts'
import { householdsOf } from '../../../world/devices.ts'
import { inDays } from '../../../world/time.ts'
import { dateText, findDevice, findPerson, minuteText } from '../../../world/world.ts'
import { findHousehold, notifyHousehold, ownHouseholds } from '../office.ts'
import {
  boxPhoto,
  compartmentName,
  lockersIn,
  parcelsIn,
  serialOf,
  shipment,
  Step,
  stepOf,
  storedOf,
  unclaimedOf,
  type Parcel,
} from './parcels.ts'

const toolId = 49
const scheme = 'CommunityUser'

/**
 * PostalId is the parcel's id plus 50,000, so 7001 becomes 57001, and removePrivacy relies on the
 * same offset. ReceiveType is '4' for a parcel collected from the locker, '1' for one with only a
 * collection time, and empty while it waits.
 */
function rowOf({ world, fileUrl }: Request, parcel: Parcel) {
  const { household } = findHousehold(world, parcel.household)
  const step = stepOf(parcel)
  // Locker details belong to parcels that are in the locker or were collected from it. For any
  // other step, such as a waiting request, SmartLocker is null even if the community has a locker.
  const locker = step === Step.stored || step === Step.collected ? lockersIn(world)[household.community] : undefined
  return {
    SerialNum: serialOf(parcel),
    PdId: parcel.id,
    PostalId: parcel.id + 50_000,
    TabletId: household.id,
    TabletNote: household.note,
    P_Name: parcel.to,
    P_Note: parcel.note ?? '',
    Privacy: parcel.privateTo ? 'privacy' : '',
    PrivacyUserId: parcel.privateTo ?? '',
    PostalImg: parcel.photo ? fileUrl(parcel.photo) : '',
    IsRefrigerated: parcel.cold ?? 0,
    PostalTypeText: parcel.kind,
    PostalLogisticsText: parcel.carrier ?? '',
    PostalCompanyText: parcel.sender ?? '',
    TransportCode: String(902_600_000_000 + parcel.id * 7919),
    CreateDate: minuteText(parcel.time),
    OriginCreateDate: dateText(parcel.time),
    ReceiveDate: parcel.collected ? minuteText(parcel.collected) : '',
    ReceviceNote: parcel.pickUpNote ?? '',
    ReceiveType: step === Step.collected ? '4' : parcel.collected ? '1' : '',
    SmartLocker: locker
      ? {
          Id: locker.id,
          Name: locker.name,
          Counter: {
            Id: parcel.compartment,
            Name: compartmentName(parcel),
            ReceiveQrCode: { Code: `LK${locker.id}-${compartmentName(parcel)}` },
          },
        }
      : null,
    SmartLockerStoreCount: step === Step.stored ? storedOf(world, household.id).length : 0,
    ...(parcel.returnStatus !== undefined && { Status: parcel.returnStatus, LogisticsName: parcel.carrier ?? '' }),
  }
}

/** `answer` gets the requested page as rows, and all parcels of the list. */
const listRoute = (
  name: string,
  belongs: (parcel: Parcel) => boolean,
  answer: (rows: object[], all: Parcel[]) => object,
): Route => ({
  method: 'GET',
  path: `/v4/Postal/${name}Postals`,
  scheme,
  query: { ComId: 'text', Offset: 'number', MaxCount: 'number' },
  answer(request) {
    // Refuses a phone without a household in ComId, so an empty list always means that there are
    // no matching parcels.
    const own = ownHouseholds(request)
    // A private parcel shows only on phones of the member it is private to, not to the rest of the
    // household. Sorting puts the latest first, by collection time or else by arrival; it works on
    // the filtered copy and leaves the world's order alone.
    const all = parcelsIn(request.world)
      .filter(
        ({ household, privateTo }) => own.includes(household) && (!privateTo || privateTo === request.device.member),
      )
      .filter(belongs)
      .sort((a, b) => (b.collected ?? b.time) - (a.collected ?? a.time))
    // Offset 20 with MaxCount 10 gives the rows at index 20 to 29. The totals are computed from
    // `all`, so they don't depend on the page.
    const page = all.slice(request.number('Offset')).slice(0, request.number('MaxCount'))
    return answer(
      page.map((parcel) => rowOf(request, parcel)),
      all,
    )
  },
})

/**
 * Compares with undefined because 0 is a valid status, which a plain truth test would miss.
 */
const isReturn = ({ returnStatus }: Parcel) => returnStatus !== undefined
const countWaitingReturns = (parcels: Parcel[]) => parcels.filter(({ returnStatus }) => returnStatus === 0).length

/**
 * Covers all of the phone's communities, with one entry for each however many households it has
 * there. Communities without waiting returns are left out, so two in one community and none in
 * another give a single entry.
 */
function returnTotals({ world, device }: Request) {
  const households = householdsOf(world, device)
  return [...new Set(households.map(({ community }) => community))].flatMap((com_id) => {
    const own = households.filter(({ community }) => community === com_id).map(({ id }) => id)
    const total = countWaitingReturns(parcelsIn(world).filter(({ household }) => own.includes(household)))
    return total ? [{ com_id, total }] : []
  })
}

function removePrivacy({ world, text }: Request) {
  const device = findDevice(world, text('code'))
  // Undoes the offset that rowOf adds: 57001 finds parcel 7001. Text that isn't a number becomes
  // NaN and matches nothing.
  const parcel = parcelsIn(world).find(({ id }) => id + 50_000 === Number(text('PostalId')))
  // The parcel must be private to the given user, and the phone with the given code must belong to
  // that same member. An unknown parcel fails the first comparison.
  const isOwner = parcel?.privateTo === text('user_id') && device?.member === parcel.privateTo
  if (!isOwner) return { Status: 'fail' }
  // From here on the whole household sees the parcel, the office can hand it over, and
  // requestStorage no longer refuses it for being private.
  parcel.privateTo = undefined
  return { Status: 'success' }
}

/**
 * The Received list goes back 30 days. A parcel that isn't collected counts as 0 there and so
 * falls outside that period.
 */
export default {
  title: '包裹',
  // Registers a function rather than a number, so the count can follow later deliveries and
  // collections. `void` drops the value that set returns.
  seed: (world) => void badgeCountersIn(world).set(toolId, (households) => unclaimedOf(world, households).length),
  files: {
    [boxPhoto]: picture(
      800,
      600,
      `<rect width="800" height="600" fill="#e1f4f0"/><rect y="470" width="800" height="130" fill="#8fb6e2"/>
      <rect x="210" y="200" width="380" height="300" rx="16" fill="#fcbb5d"/>
      <rect x="190" y="160" width="420" height="70" rx="16" fill="#ff773d"/>
      <path d="M365 160h70v150l-35-24l-35 24z" fill="#faf9f0"/>
      <rect x="450" y="390" width="110" height="80" rx="8" fill="#faf9f0"/>
      <path d="M470 408v44M484 408v44M504 408v44M516 408v44M540 408v44" stroke="#2f3433" stroke-width="6"/>`,
    ),
  },
  routes: {
    core: [
      listRoute(
        'Unclaimed',
        (parcel) => !parcel.collected && !isReturn(parcel),
        (Postals, all) => ({ Postals, TotalCount: all.length }),
      ),
      listRoute(
        'Received',
        ({ collected = 0 }) => collected > inDays(-30),
        (Postals) => ({ Postals }),
      ),
      listRoute('Return', isReturn, (ReturnPostals, all) => ({
        ReturnPostals,
        UnReturnedCount: countWaitingReturns(all),
      })),
      {
        method: 'POST',
        path: '/v4/Postal/MarkPostalAsRead',
        scheme,
        body: { ComId: 'text' },
        answer: () => {}, // the badge counts the parcels until they are collected
      },
      { method: 'GET', path: '/Postal/getPostalReturnTotal', scheme, query: { code: 'text' }, answer: returnTotals },
      {
        method: 'POST',
        path: '/App/cancelPrivacyPostalTag',
        form: true,
        bare: true,
        body: { code: 'text', com_id: 'text', PostalId: 'text', user_id: 'text' },
        answer: removePrivacy,
      },
    ],
  },
  actions: {
    deliverParcel: {
      title: '包裹送到管理室',
      inputs: { household: householdInput },
      run({ world, pushes, number }) {
        const { household } = findHousehold(world, number('household'))
        // Ids follow from the length of the list, so ten parcels give 7011. They stay unique only
        // as long as parcels are never removed from it.
        const id = 7001 + parcelsIn(world).length
        const residents = household.residents.map((resident) => findPerson(world, resident))
        // The whole household is told of it, which others have switched off for their parcels.
        const to = residents.find((person) => person?.postalPrivate === false)?.postalName || '住戶'
        // The empty steps mark a parcel that was never requested for the locker, which is a state
        // that requestStorage accepts.
        const parcel = { id, household: household.id, to, time: Date.now(), ...shipment(id), steps: [] }
        parcelsIn(world).push(parcel)
        const push = { message: '管理室有 1 件您的包裹。', FeatureName: 'postal', Details: { tab: 'A' } }
        notifyHousehold({ world, pushes }, household.id, push)
        return `${household.note} 的包裹 #${serialOf(parcel)} 到了。`
      },
    },
    handOverParcels: {
      title: '管理室掃描條碼，交付包裹',
      inputs: { household: householdInput },
      run({ world, pushes, number }) {
        // Parcels in the locker are not at the office, and private ones are not handed to just
        // anyone in the household, so both are left waiting.
        const parcels = unclaimedOf(world, [number('household')]).filter(
          (parcel) => stepOf(parcel) !== Step.stored && !parcel.privateTo,
        )
        // Sets only the time and adds no locker step, which is why rowOf reports these as '1'
        // rather than '4'.
        for (const parcel of parcels) parcel.collected = Date.now()
        const push = { message: `您已領取 ${parcels.length} 件包裹。`, FeatureName: 'postal', Details: { tab: 'B' } }
        // With nothing to hand over no push goes out, though the returned text still reports 0
        // parcels.
        if (parcels.length) notifyHousehold({ world, pushes }, number('household'), push)
        return `交付了 ${parcels.length} 件包裹。`
      },
    },
  },
  samples: [
    { title: '我的包裹', address: '/postal/18030501', as: 'yijun' },
    { title: '我的包裹，已領取', address: '/postal/18030501/1', as: 'yijun' },
    { title: '我的包裹，退貨', address: '/postal/18030501/2', as: 'yijun' },
    { title: '我的包裹，限時取貨碼與到期的合約', address: '/postal/21090302', as: 'yijun' },
    { title: '我的包裹，固定取貨碼', address: '/postal/21021003', as: 'zhiming' },
    { title: '我的包裹，沒有資料', address: '/postal/18030501', as: 'jiahao' },
  ],
} satisfies Area
