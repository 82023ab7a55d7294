/*
 * Holds the parcels of a sandbox world and the parcel lockers of its communities, along with the
 * small queries that other areas can build on. The parcels come from one hand-written list that
 * covers many states, from just arrived to collected or sent back. A parcel has no field for its
 * locker state: the last entry of `steps` is the state, which `stepOf` reads and `addStep` moves
 * on. Whether it still waits for its household is a separate matter of `collected` and
 * `returnStatus`, and `storedOf` combines the two.
 */
import { defineData } from '../../../area.ts'
import { inDays } from '../../../world/time.ts'
import type { World } from '../../../world/world.ts'

/** The steps of a locker request, by the hosts' `StatusId`. */
export const Step = { requested: 1, stored: 2, cancelled: 3, collected: 4, takenOut: 5, declined: 7, opened: 8 }

export interface Parcel {
  id: number
  household: number
  to: string
  kind: string
  /**
   * Arrival in milliseconds; the seeded steps count from here.
   */
  time: number
  carrier?: string
  sender?: string
  note?: string
  photo?: string
  /** 1 chilled, 2 frozen */
  cold?: number
  /** The person who alone may see and collect it. */
  privateTo?: string
  /**
   * Oldest first, so the last entry is the current state. Empty for a parcel that never had a
   * locker request.
   */
  steps: { status: number; time: number; note?: string }[]
  compartment?: number
  /** Its compartment fails to open at the next try. */
  isJammed?: boolean
  /**
   * Time of the pick-up in milliseconds. While it is unset the parcel counts as unclaimed,
   * whatever its steps say.
   */
  collected?: number
  pickUpNote?: string
  /** Only for a parcel to be sent back: 0 waiting, 1 returned, 2 cancelled. */
  returnStatus?: number
}

export const boxPhoto = '/parcels/box.jpg'

const carriers = ['信風快遞', '島嶼物流', '小巷宅配']
const senders = ['青鳥書店', '好日子生活館', '山田農場', '毛孩補給站', '棉花田寢具']

/**
 * Varies the seeds without listing both for each parcel: 7001 leaves 2 when divided by 3 and 1
 * when divided by 5, so that parcel gets the third carrier and the second sender.
 */
export const shipment = (index: number) => ({
  kind: '包裹',
  carrier: carriers[index % carriers.length],
  sender: senders[index % senders.length],
})

function createParcels() {
  const parcels: Parcel[] = []
  /** Each of `steps` is a status, or a status with its note; they follow the arrival an hour apart. */
  function add(household: number, days: number, rest: Partial<Parcel>, ...steps: (number | [number, string])[]) {
    // Ids follow the position in the list. A row inserted in the middle shifts the ids after it,
    // and with them the carriers, senders and serials.
    const id = 7001 + parcels.length
    const time = inDays(-days)
    const history = steps.map((step, index) => {
      const [status, note] = typeof step === 'number' ? [step] : step
      return { status, note, time: time + (index + 1) * 3_600_000 }
    })
    // `rest` comes last so that it can replace any default. An explicit `carrier: undefined`
    // therefore clears the carrier that `shipment` picked.
    parcels.push({ id, household, to: '林怡君', time, ...shipment(id), steps: history, ...rest })
  }
  const { requested, stored, cancelled, collected, takenOut, declined, opened } = Step

  add(1203, 0.05, { photo: boxPhoto, note: '易碎品，請小心【位置】B 架第 2 層' })
  add(1203, 0.2, { privateTo: 'yijun', kind: '掛號信', carrier: undefined, sender: undefined })
  add(1203, 0.4, { compartment: 3 }, requested, stored)
  add(1203, 0.6, { cold: 1, sender: '山田農場', note: '【位置】冷藏櫃上層' })
  add(801, 0.9, { to: '陳美玲' }, requested)
  add(1203, 1.1, { compartment: 11, isJammed: true }, requested, stored)
  add(1203, 1.3, { kind: '大型包裹', sender: '棉花田寢具' }, requested, [declined, '包裹超過櫃位尺寸'])
  add(801, 1.5, { cold: 2, sender: '山田農場', note: '【位置】冷凍櫃' }, requested, cancelled)
  add(1203, 3.2, {}, requested, stored, [takenOut, '櫃位清潔，已移回管理室'])
  add(1203, 3.4, {}, requested, stored, [opened, '櫃門感應異常，由管理員開櫃檢查'])
  add(307, 0.3, { compartment: 5 }, requested, stored)
  add(307, 0.8, { compartment: 6 }, requested, stored)
  add(307, 1.2, { photo: boxPhoto })
  add(601, 0.3, { to: '住戶', compartment: 8 }, requested, stored)
  // Thirteen plain parcels from 3.6 to 7.2 days ago: indexes 0, 3, 6, 9 and 12 go to 801, the
  // other eight to 1203.
  for (let index = 0; index < 13; index++) add(index % 3 ? 1203 : 801, 3.6 + index * 0.3, {})

  // Three hours after the arrival, to agree with `collected` as the third hourly step.
  add(1203, 8, { compartment: 2, collected: inDays(-8 + 3 / 24) }, requested, stored, collected)
  add(1203, 9, { privateTo: 'yijun', collected: inDays(-8.6) })
  add(801, 10, { photo: boxPhoto, collected: inDays(-9.2), pickUpNote: '由家人代領' })
  for (let index = 0; index < 9; index++) add(1203, 12 + index * 2, { collected: inDays(-11.5 - index * 2) })

  add(1203, 1, { returnStatus: 0, photo: boxPhoto })
  add(1203, 6, { returnStatus: 1, cold: 1 })
  add(801, 14, { returnStatus: 2, carrier: undefined })
  add(307, 2, { returnStatus: 0 })
  return parcels
}

export const parcelsIn = defineData(createParcels)

export const stepOf = ({ steps }: Parcel) => steps.at(-1)?.status
export const addStep = (parcel: Parcel, status: number, note?: string) =>
  parcel.steps.push({ status, note, time: Date.now() })
/**
 * Parcel 7001 has serial 401.
 */
export const serialOf = ({ id }: Parcel) => id - 6600

/**
 * `returnStatus` is compared with undefined because 0 already means a return that is waiting.
 */
export const unclaimedOf = (world: World, households: number[]) =>
  parcelsIn(world).filter(
    ({ household, collected, returnStatus }) =>
      households.includes(household) && !collected && returnStatus === undefined,
  )

/**
 * A jammed parcel still counts, as its last step is `stored`. One that was taken out or opened by
 * the office doesn't.
 */
export const storedOf = (world: World, household: number) =>
  unclaimedOf(world, [household]).filter((parcel) => stepOf(parcel) === Step.stored)

interface Locker {
  id: number
  name: string
  features: string[]
  /** What its QR code says, for a locker that is opened by scanning it. */
  code?: string
  /**
   * In milliseconds, unlike `codeLife`. The seeds include one contract that has just ended.
   */
  contractEnd: number
  /** In seconds. With 0, the host doesn't say when a pick-up code expires. */
  codeLife: number
}

const requests = ['ApplyStorageRequest', 'DisplayPickupResult']

/** By community. */
export const lockersIn = defineData((): Partial<Record<string, Locker>> => ({
  18030501: {
    id: 11,
    name: '大廳 A',
    features: [...requests, 'ScanLockerQrToOpen', 'ConfirmPickupComplete'],
    code: 'QC8801',
    contractEnd: inDays(200),
    codeLife: 0,
  },
  21090302: {
    id: 12,
    name: '中庭',
    features: [...requests, 'GenerateQrWithExpiry'],
    contractEnd: inDays(-0.1),
    codeLife: 90,
  },
  21021003: { id: 13, name: '一樓 B', features: ['GenerateQrPermanent'], contractEnd: inDays(60), codeLife: 0 },
}))

/**
 * Compartment 3 becomes '03' and 11 stays '11'. Call it only for a parcel that has a compartment.
 */
export const compartmentName = ({ compartment }: Parcel) => String(compartment).padStart(2, '0')
