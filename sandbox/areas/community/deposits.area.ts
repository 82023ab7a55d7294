/*
 * Keeps the items that households leave for one another, lists them by state and offers actions
 * for leaving and handing over. A deposit waits as long as pickedUp is unset and is finished once
 * it is set. The three lists, the badge and the hand-over all read one array, whose order also
 * gives each record its serial number, so new deposits go at the end. Both actions change the
 * array first and notify households afterwards.
 */
import { defineData, type Area } from '../../area.ts'
import type { Request, Route } from '../../endpoint.ts'
import { picture } from '../../files.ts'
import { householdInput } from '../../inputs.ts'
import { badgeCountersIn } from '../../world/badges.ts'
import { inDays, onDay } from '../../world/time.ts'
import { findPerson, minuteText, type World } from '../../world/world.ts'
import { findHousehold, notifyHousehold, ownHouseholds } from './office.ts'

/**
 * The key under which seed registers the badge counter.
 */
const toolId = 48
/**
 * Shared by the sample deposit and the files entry, which must agree for the picture to load.
 */
const photo = '/deposits/oranges.jpg'

/** `from` and `to` are households. */
interface Deposit {
  from: number
  to: number
  item: string
  /**
   * A timestamp in milliseconds, like pickedUp.
   */
  time: number
  /**
   * Set for cash. Left out, it is listed as 0.
   */
  money?: number
  /** 1 refrigerated, 2 frozen */
  storage?: number
  note?: string
  photo?: string
  /**
   * The time of the hand-over. Its absence is the only sign that a deposit still waits.
   */
  pickedUp?: number
  pickUpNote?: string
}

/**
 * All nine go to household 1203, a day apart. Index 0 comes from 1204 twelve days ago at 9:35, and
 * index 8, also from 1204, four days ago at 17:35.
 */
const waiting = ['保溫便當袋', '童書三本', '羽球拍', '喜餅', '雨傘', '團購衛生紙', '電鑽', '文件', '兒童外套']

/** Oldest first. */
const depositsIn = defineData((): Deposit[] => [
  { from: 1203, to: 502, item: '露營椅', time: onDay(-20, '18:40'), pickedUp: onDay(-19, '20:15') },
  {
    from: 1204,
    to: 1203,
    item: '備用鑰匙',
    time: onDay(-16, '09:25'),
    pickedUp: onDay(-16, '19:10'),
    pickUpNote: '由家人代領',
  },
  ...waiting.map((item, index) => ({
    from: index % 2 ? 502 : 1204,
    to: 1203,
    item,
    time: onDay(index - 12, `${9 + index}:35`),
  })),
  { from: 1203, to: 1204, item: '現金', money: 500, time: onDay(-3, '20:05'), note: '團購的錢' },
  { from: 1203, to: 502, item: '生日蛋糕', storage: 1, time: onDay(-2, '16:50') },
  { from: 1204, to: 1203, item: '現金', money: 1200, time: onDay(-2, '18:30'), note: '上個月的共乘油資' },
  { from: 502, to: 1203, item: '手工水餃', storage: 2, time: onDay(-1, '19:45') },
  { from: 502, to: 1203, item: '一箱橘子', time: inDays(-0.1), note: '老家種的，請你們吃', photo },
])

/**
 * The serial number is 2301 plus the position in the whole array, so the first record is 2301.
 * indexOf compares by identity, so deposit must be the stored object and not a copy. Each side is
 * named after its first resident, or left empty if there is none. Mode is added only after
 * pick-up: 'A' when the giver is one of the own households, also if the receiver is too, otherwise
 * 'B'.
 */
function rowOf({ world, fileUrl }: Request, deposit: Deposit, own: number[]) {
  const from = findHousehold(world, deposit.from)
  const to = findHousehold(world, deposit.to)
  return {
    SerialNum: 2301 + depositsIn(world).indexOf(deposit),
    Date: minuteText(deposit.time),
    FromName: findPerson(world, from.household.residents[0])?.name ?? '',
    FromTablet: from.household.note,
    ToName: findPerson(world, to.household.residents[0])?.name ?? '',
    ToTablet: to.household.note,
    C_Dtype: deposit.item,
    C_Money: deposit.money ?? 0,
    C_Type: deposit.storage ?? 0,
    Community: to.community.name,
    Note: deposit.note ?? '',
    CollectionImage: deposit.photo ? fileUrl(deposit.photo) : '',
    ...(deposit.pickedUp && {
      Mode: own.includes(deposit.from) ? 'A' : 'B',
      Sdate: minuteText(deposit.time),
      Ddate: minuteText(deposit.pickedUp),
      ReceiveNote: deposit.pickUpNote ?? '',
    }),
  }
}

/**
 * The three lists differ only in their path and in belongs, which decides by state and by the side
 * that the own households are on.
 */
const listRoute = (name: string, belongs: (deposit: Deposit, own: number[]) => boolean): Route => ({
  method: 'GET',
  path: `/v4/Collection/${name}CollectionPaymentsV2`,
  scheme: 'CommunityUser',
  query: { ComId: 'text', MaxCount: 'number', PageToken: 'text?' },
  answer(request) {
    const own = ownHouseholds(request)
    // filter makes a new array, so reversing it to newest first leaves the stored order, and with
    // it the serial numbers, untouched.
    const all = depositsIn(request.world)
      .filter((deposit) => belongs(deposit, own))
      .reverse()
    // The token holds the offset of the next page, and an empty one becomes 0. With 14 deposits
    // and a MaxCount of 10, the first page gives 'after-10', and the second ends at 20, past the
    // total, so its token is empty.
    const start = Number(request.text('PageToken').replace('after-', ''))
    const end = start + request.number('MaxCount')
    return {
      CollectionPayments: all.slice(start, end).map((deposit) => rowOf(request, deposit, own)),
      TotalCount: all.length,
      NextPageToken: end < all.length ? `after-${end}` : '',
    }
  },
})

/**
 * Gives the stored objects, not copies, so handOverDeposits can mark them directly.
 */
const waitingFor = (world: World, households: number[]) =>
  depositsIn(world).filter(({ to, pickedUp }) => households.includes(to) && !pickedUp)

/**
 * x and y are the centre. The leaf starts 44 above it, still inside the radius of 52.
 */
const orange = (x: number, y: number) =>
  `<circle cx="${x}" cy="${y}" r="52" fill="#ff773d"/><path d="M${x} ${y - 44}q8-30 40-26q-8 28-40 26z" fill="#46b49a"/>`

export default {
  title: '寄放物品',
  seed(world) {
    // Registers a function and not a number, so the count follows each new deposit and hand-over.
    badgeCountersIn(world).set(toolId, (households) => waitingFor(world, households).length)
  },
  files: {
    [photo]: picture(
      800,
      600,
      `<rect width="800" height="600" fill="#e1f4f0"/><rect y="480" width="800" height="120" fill="#8fb6e2"/>
      ${orange(345, 215)}${orange(455, 215)}${orange(290, 290)}${orange(400, 290)}${orange(510, 290)}
      <rect x="210" y="300" width="380" height="210" rx="16" fill="#fcbb5d"/>
      <rect x="340" y="350" width="120" height="32" rx="16" fill="#faf9f0"/>`,
    ),
  },
  routes: {
    core: [
      listRoute('Deposited', ({ from, pickedUp }, own) => !pickedUp && own.includes(from)),
      listRoute('PendingPickup', ({ to, pickedUp }, own) => !pickedUp && own.includes(to)),
      listRoute('Received', ({ from, to, pickedUp }, own) => !!pickedUp && (own.includes(from) || own.includes(to))),
    ],
  },
  actions: {
    depositItem: {
      title: '鄰居寄放物品給這一戶',
      inputs: { household: householdInput, item: { label: '物品', initial: '一袋地瓜' } },
      run({ world, pushes, text, number }) {
        const { household } = findHousehold(world, number('household'))
        // The last other household of the same community plays the giver. If there is none, the
        // household leaves the item for itself.
        const neighbour = world.households.findLast(
          (other) => other.community === household.community && other !== household,
        )
        // Appended with the current time, which keeps the array oldest first and the earlier
        // serial numbers unchanged.
        depositsIn(world).push({
          from: (neighbour ?? household).id,
          to: household.id,
          item: text('item'),
          time: Date.now(),
        })
        const push = { message: `有人寄放了${text('item')}給您。`, FeatureName: 'Col', Details: { tab: 'B' } }
        notifyHousehold({ world, pushes }, household.id, push)
        return `${household.note} 有新的寄放物品。`
      },
    },
    handOverDeposits: {
      title: '管理室掃描條碼，交付寄放物品',
      inputs: { household: householdInput },
      run({ world, pushes, number }) {
        // The list is fixed before any deposit is marked, so it still holds them all for the
        // notices and the final count.
        const deposits = waitingFor(world, [number('household')])
        for (const deposit of deposits) deposit.pickedUp = Date.now()
        const push = { FeatureName: 'Col', Details: { tab: 'C' } }
        // The set tells each household once: three deposits from 502 to 1203 make two notices, not
        // six. With nothing waiting, nobody is told and the result reports 0 items.
        for (const id of new Set(deposits.flatMap(({ from, to }) => [from, to])))
          notifyHousehold({ world, pushes }, id, { ...push, message: '管理室已交付寄放物品。' })
        return `交付了 ${deposits.length} 件物品。`
      },
    },
  },
  samples: [
    { title: '寄放物品', address: '/collectionPayment', as: 'yijun' },
    { title: '寄放物品，等待領取', address: '/collectionPayment/1', as: 'yijun' },
    { title: '寄放物品，已完成', address: '/collectionPayment/2', as: 'yijun' },
    { title: '寄放物品，沒有資料', address: '/collectionPayment?comId=21090302', as: 'yijun' },
  ],
} satisfies Area
