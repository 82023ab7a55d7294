/*
 * Answers the requests of a points area: balances with their expiry dates, histories of points and
 * enterprise coins, and a list of services with discounts. The three histories share one route
 * builder, which adds a TimeInterval and a Records route under a given path and leaves reading and
 * shaping the entries to the callbacks it is given. Balances and records come from the request's
 * world, so points given through the area's action show up in the next balance that is read.
 */
import type { BonusRecord, CoinRecord, DiscountedService } from '../../../src/backend/endpoints/bonus.ts'
import type { Area } from '../../area.ts'
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { memberInput, requirePositive } from '../../inputs.ts'
import { coinRecords, coinsOf } from '../../world/enterpriseCoins.ts'
import { addPoints, pointBatches, pointRecords, pointsOf } from '../../world/memberLedger.ts'
import { picturePath } from '../../world/servicePictures.ts'
import { findService } from '../../world/services.ts'
import { dateText } from '../../world/world.ts'

const scheme = 'CommunityUserToken'

/** A list of past bookings: the app asks for its first and last time, and then for one period after another. */
function historyRoutes<Entry extends { time: number }>(
  path: string,
  [start, end]: [start: string, end: string],
  read: (request: Request) => Entry[],
  answer: (entries: Entry[]) => object,
): Route[] {
  // Without this refusal an unreadable time would become NaN, every comparison with it would be
  // false, and the app would see an empty history instead of an error.
  const timeIn = (text: string) => {
    const time = new Date(text).getTime()
    if (Number.isNaN(time)) throw new Refusal(400000, `${text} is not a time`)
    return time
  }
  return [
    {
      method: 'GET',
      path: `${path}/TimeInterval`,
      scheme,
      answer(request) {
        const entries = read(request)
        // Relies on read returning the newest entry first. With one entry both times are the same;
        // with none both are undefined and go out as null.
        const [latest, oldest] = [entries[0], entries.at(-1)]
        return {
          LatestBonusTime: latest ? dateText(latest.time) : null,
          OldestBonusTime: oldest ? dateText(oldest.time) : null,
        }
      },
    },
    {
      method: 'GET',
      path: `${path}/Records`,
      scheme,
      query: { [start]: 'text', [end]: 'text' },
      answer(request) {
        // The end gets 1000 ms more and is compared with <, so an end of 10:00:05 still includes
        // an entry booked at 10:00:05.900.
        const [from, to] = [timeIn(request.text(start)), timeIn(request.text(end)) + 1000]
        return answer(read(request).filter(({ time }) => time >= from && time < to))
      },
    },
  ]
}

/**
 * The kind does two jobs: it selects the records and decides the sign, since spent amounts are
 * negated and gained ones go out as stored. A withdrawn record is marked by Disable, a cancelled
 * one by ContractGroupClosed; as both come from the same state, a record never carries both marks.
 */
const pointHistory = (path: string, kind: 'gained' | 'spent') =>
  historyRoutes(
    path,
    ['startTime', 'endTime'],
    ({ world, member }) => pointRecords(world, member.id, kind),
    (entries) => ({
      Bonuses: entries.map(({ amount, title, note = '', time, state }): BonusRecord => ({
        CreateDate: dateText(time),
        Value: kind === 'spent' ? -amount : amount,
        JsonData: { Title: title, SubTitle: note, Disable: state === 'withdrawn' },
        ContractGroupClosed: state === 'cancelled' ? { ContractGroupClosedTypeId: 2 } : null,
      })),
    }),
  )

/**
 * The sort number is only passed on to the app; the list itself keeps the order in which the
 * offers are written. A discount of 0 means there is no reduced price to show.
 */
const offer = (id: number, sort: number, line: string, discount: number, isSoon = false) => ({
  id,
  sort,
  line,
  discount,
  isSoon,
})

/** The last one can't be booked yet. */
const discountedServices = [
  offer(101, 2, 'Mobbo幣折抵後', 200),
  offer(201, 1, '換季限定', 400),
  offer(202, 3, '可用 Mobbo幣折抵', 0),
  offer(301, 4, '管理室收件，可用 Mobbo幣折抵', 0),
  offer(402, 5, '即將開放預約', 60, true),
]

function listDiscounts({ fileUrl, text, world }: Request): { Items: DiscountedService[] } {
  // Stays undefined when no community has the given id, which shortens the list at the end.
  const community = world.communities.find(({ id }) => id === text('CommunityId'))
  // A price of 1200 with a discount of 200 gives a DiscountedPrice of 1000; a discount of 0 gives
  // null, not the full price. An offer that is coming soon loses its picture and its link, so it
  // can be shown but not opened.
  const Items = discountedServices.map(({ id, sort, line, discount, isSoon }) => {
    const service = findService(id)
    const price = Number(service.price)
    return {
      Id: id,
      Sort: sort,
      ImageUrl: isSoon ? '' : fileUrl(picturePath(service.drawing)),
      ServiceName: service.title,
      Subtitle: line,
      OriginalPrice: price,
      DiscountedPrice: discount ? price - discount : null,
      JumpUrl: isSoon ? null : `app://LS_A_Intro?s_id=${id}`,
      GaCgy: 'Mobbo幣頁_折抵服務',
      GaCgyTitle: service.title,
    }
  })
  // Service 301 is offered only when the request names a known community; otherwise the other four
  // remain.
  return { Items: community ? Items : Items.filter(({ Id }) => Id !== 301) }
}

export default {
  title: '會員點數',
  routes: {
    core: [
      {
        method: 'GET',
        path: '/Bonus/BonusValidityPeriod',
        scheme,
        // Sends the total beside the batches that make up the expiry list, one entry for each
        // batch.
        answer: ({ world, member }) => ({
          BonusSum: pointsOf(world, member.id),
          Bonus: pointBatches(world, member.id).map(({ points, expires }) => ({
            ValidDate: dateText(expires),
            Value: points,
          })),
        }),
      },
      {
        method: 'GET',
        path: '/v3.37/Bonus/EnterpriseCoin',
        scheme,
        // HadEnterpriseCoin looks at the records, not the balance, so a member who has spent every
        // coin still counts as having had some.
        answer: ({ world, member }) => ({
          HadEnterpriseCoin: coinRecords(world, member.id).length > 0,
          Amount: coinsOf(world, member.id),
        }),
      },
      ...pointHistory('/Bonus/GetBonus', 'gained'),
      ...pointHistory('/Bonus/UseBonus', 'spent'),
      ...historyRoutes(
        '/v3.37/Bonus/EnterpriseCoin',
        ['start', 'end'],
        ({ world, member }) => coinRecords(world, member.id),
        (entries) => ({
          Records: entries.map(({ amount, title, note = '', time, isCancelled = false }): CoinRecord => ({
            Title: title,
            Summary: note,
            CreateAt: dateText(time),
            AmountChanges: amount,
            IsCancel: isCancelled,
          })),
        }),
      ),
      {
        method: 'GET',
        path: '/v4.0/BonusDiscount/GetList',
        scheme,
        query: { CommunityId: 'text?' },
        answer: listDiscounts,
      },
    ],
  },
  actions: {
    addMemberPoints: {
      title: '贈送 Mobbo幣',
      inputs: { member: memberInput, points: { label: '點數', initial: '100' } },
      run({ world, text, number }) {
        // requirePositive is evaluated before addPoints is called, so if it throws nothing is
        // booked. The message below reads the balance afterwards and shows the new total.
        addPoints(world, text('member'), requirePositive(number('points')), '活動贈點')
        return `這位會員現在有 ${pointsOf(world, text('member'))} 點。`
      },
    },
  },
  samples: [
    { title: 'Mobbo幣', address: '/myBonus', as: 'yijun' },
    { title: 'Mobbo幣，有企業點數', address: '/myBonus', as: 'meiling' },
    { title: 'Mobbo幣，還沒有點數', address: '/myBonus', as: 'shufen' },
    { title: 'Mobbo幣：兌換優惠券', address: '/myBonus/0', as: 'yijun' },
    { title: 'Mobbo幣使用紀錄', address: '/myBonus/1', as: 'yijun' },
    { title: 'Mobbo幣獲得紀錄', address: '/myBonus/2', as: 'yijun' },
    { title: '企業點數紀錄', address: '/myBonus/3', as: 'yijun' },
    { title: 'Mobbo幣紀錄，還沒有紀錄', address: '/myBonus/1', as: 'shufen' },
  ],
} satisfies Area
