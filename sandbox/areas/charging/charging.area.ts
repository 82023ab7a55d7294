/*
 * Answers the app's requests about charging and adds the households and members that the samples
 * need. Each route is wrapped so that due schedules start and stop before its handler reads
 * anything. Handlers then work on the shared orders, schedules and chargers in the world, in two
 * ways: what is going on now is found by the member, while past records are found by the
 * households of the phone. Rules of time and money are left to the charging functions; the
 * handlers check the request, call them and shape the answer.
 */
import type { Area } from '../../area.ts'
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { createPerson } from '../../world/people.ts'
import { dateText, findPerson, type World } from '../../world/world.ts'
import { findHousehold } from '../community/office.ts'
import { chargersIn, communities, isPublic, paidOnline, paidWithManagementFee, pricingOf } from './chargers.ts'
import {
  addOrder,
  addSchedule,
  amountsOf,
  cancelSchedule,
  findCharger,
  goOn,
  minute,
  orderOf,
  paymentStateOf,
  scheduleAt,
  scheduleOf,
  settingsIn,
  statusOf,
  stop,
  wakeFor,
} from './charges.ts'
import {
  connectorInfo,
  connectors,
  nameOf,
  ownHouseholds,
  ready,
  refuse,
  refuseOnPurpose,
  requireMode,
  summary,
  usableCharger,
} from './connecting.ts'
import { events } from './events.ts'
import { ordersIn, schedulesIn, type Order, type Schedule } from './records.ts'

/**
 * A missing time becomes an empty text, so the field stays in the answer.
 */
const textOf = (time?: number) => (time ? dateText(time) : '')

// Charges

function startOrder(request: Request) {
  const { world, member, number, text } = request
  const household = number('TabletId')
  const charger = usableCharger(request, text('ConnectorSn'), household)
  if (!charger.isPluggedIn) throw refuse(400025)
  // The mode is checked before anything changes, so a refused request leaves a waiting schedule
  // alone.
  const contractMode = requireMode(charger, number('ContractMode'))
  const schedule = scheduleAt(world, charger)
  // The schedule is looked up by charger, so it may be another member's. Left waiting, it would
  // later start a second order on the same charger.
  if (schedule) cancelSchedule(schedule)
  const order = addOrder(world, { charger: charger.sn, member: member.id, household, contractMode })
  // On a purposely failed start the app still gets an order id, but the order is gone when it asks
  // for it. `pop` takes out the right one because `addOrder` puts the new order last.
  if (settingsIn(world).nextStartFails) ordersIn(world).pop()
  settingsIn(world).nextStartFails = false
  return { OrderId: order.id }
}

const scheduleInfo = ({ id, charger, household, createdAt, start, stop }: Schedule) => ({
  ScheduleId: id,
  ConnectorSn: charger,
  TabletId: household,
  StartTime: dateText(start),
  StopTime: textOf(stop),
  CreatedTime: dateText(createdAt),
})

function activeObjects(request: Request) {
  refuseOnPurpose(request, (code) => code === 403003)
  const { world, member } = request
  const order = orderOf(world, member.id)
  // A schedule that has led to the running order no longer waits, so it is found by the order's id
  // for it. An order started by hand has none, and a schedule the member has waiting elsewhere is
  // then not shown.
  const schedule = order ? schedulesIn(world).find(({ id }) => id === order.schedule) : scheduleOf(world, member.id)
  const sn = order?.charger ?? schedule?.charger
  // Parts that don't apply are left out rather than set to null, so a member with neither order
  // nor schedule gets an empty object. The stop time stays empty while the charger is still
  // stopping, as it then lies ahead.
  return {
    ...(order && {
      Order: {
        OrderId: order.id,
        OrderStatus: statusOf(order),
        StartTime: dateText(order.startedAt),
        StopTime: statusOf(order) === 5 ? textOf(order.stoppedAt) : '',
        LastInfoUpdateTime: dateText(Date.now()),
        ...amountsOf(world, order),
        Pricing: pricingOf(findCharger(world, order.charger)),
      },
    }),
    ...(schedule && { Schedule: scheduleInfo(schedule) }),
    ...(sn && { Charge: { ChargerType: isPublic(findCharger(world, sn)) ? 1 : 2 } }),
  }
}

// Records

const peopleOf = (world: World, { household, member }: Order | Schedule) => ({
  TabletName: findHousehold(world, household).household.note,
  ServiceAccountPostalName: findPerson(world, member)?.name ?? '',
})

/** The records of the phone's households, the newest first, as far as the page goes. */
function pageOf<Entry extends Order | Schedule>(request: Request, records: Entry[], timeOf: (entry: Entry) => number) {
  const own = ownHouseholds(request).map(({ id }) => id)
  const [first, count] = [request.number('Offset'), request.number('MaxCount')]
  const found = records.filter(({ household }) => own.includes(household))
  // `Offset` counts records, not pages: 20 with a `MaxCount` of 10 gives the 21st to the 30th.
  // Sorting is done on the filtered copy, so the stored order of the records, which `nextId` and
  // `pop` work on, isn't touched.
  return found.sort((a, b) => timeOf(b) - timeOf(a)).slice(first, first + count)
}

const isFinished = ({ finishedAt }: Order) => finishedAt !== undefined

const orderRow = (world: World, order: Order) => ({
  OrderId: order.id,
  ComName: nameOf(world, findCharger(world, order.charger).community),
  ...peopleOf(world, order),
  ConnectorSn: order.charger,
  StartTime: dateText(order.startedAt),
  EstimatedFee: amountsOf(world, order).TotalFee,
  BillStatus: order.billStatus,
  IsFromSchedule: order.schedule !== undefined,
})

/** An order or a schedule of one of the phone's households. */
function ownRecord<Entry extends Order | Schedule>(request: Request, records: Entry[], id: number) {
  const own = ownHouseholds(request).map(({ id }) => id)
  const found = records.find((record) => record.id === id && own.includes(record.household))
  // A record of another household gets the same answer as an unknown id.
  if (!found) throw new Refusal(404000, '找不到這筆紀錄')
  return found
}

export const ownOrder = (request: Request) => ownRecord(request, ordersIn(request.world), request.number('orderId'))

/**
 * Prices are those of the day the charge started, unlike in `activeObjects`, which takes the
 * present ones. A charge from September read in October so still shows the summer rate as its
 * price. The order number joins the start date and the id: 2024-05-01 and 12 give EV2024050112.
 */
function orderDetail(request: Request) {
  const { world } = request
  const order = ownOrder(request)
  const charger = findCharger(world, order.charger)
  const schedule = schedulesIn(world).find(({ id }) => id === order.schedule)
  return {
    OrderId: order.id,
    Status: statusOf(order),
    ConnectorSn: charger.sn,
    ConnectorName: charger.name,
    StartTime: dateText(order.startedAt),
    StopTime: textOf(order.stoppedAt),
    FinishTime: textOf(order.finishedAt),
    ComId: charger.community,
    ComName: nameOf(world, charger.community),
    ...peopleOf(world, order),
    Pricing: pricingOf(charger, order.startedAt),
    Bill: {
      TappayOrderNumber: `EV${dateText(order.startedAt).slice(0, 10).replaceAll('-', '')}${order.id}`,
      ...amountsOf(world, order),
      BillStatus: order.billStatus,
    },
    Schedule: schedule ? { CreatedTime: dateText(schedule.createdAt) } : null,
    ContractMode: order.contractMode,
    ChargerType: isPublic(charger) ? 1 : 2,
  }
}

/**
 * Until the order is paid, the method is 0 and the time is empty.
 */
function bill(request: Request) {
  const order = ownOrder(request)
  return {
    ...amountsOf(request.world, order),
    BillStatus: order.billStatus,
    PayMethod: order.paid?.method ?? 0,
    PaySuccessTime: textOf(order.paid?.at),
  }
}

const paymentStates = (request: Request) => {
  refuseOnPurpose(request, (code) => code === 400038)
  // Modes with state 0 are dropped, but the household stays in the list, if need be with no
  // payments.
  return {
    DevicesTabletsPaymentStatuses: ownHouseholds(request).map(({ id }) => ({
      TabletId: id,
      Payments: [paidOnline, paidWithManagementFee]
        .map((ContractMode) => ({ ContractMode, PaymentState: paymentStateOf(request.world, id, ContractMode) }))
        .filter(({ PaymentState }) => PaymentState),
    })),
  }
}

// Schedules

/** Times come as "2024-05-01T08:30". */
function timeIn(value: unknown) {
  if (value === null || value === undefined || value === '') return undefined
  // The pattern comes first because `Date.parse` would accept many other forms. Without a zone the
  // text is read as local time. A month 13 fits the pattern but parses to NaN, and so is refused
  // too.
  const time = typeof value === 'string' && /^\d{4}-\d\d-\d\dT\d\d:\d\d$/.test(value) ? Date.parse(value) : NaN
  if (Number.isNaN(time)) throw new Refusal(400000, '時間格式不正確')
  return time
}

function scheduleTimes(startTime: unknown, stopTime: unknown) {
  const [start, end] = [timeIn(startTime), timeIn(stopTime)]
  // The start is required, the stop is not. With a start at 08:30, a stop at 08:34 is refused and
  // one at 08:35 is accepted.
  if (!start || (end && end < start + 5 * minute)) throw new Refusal(400000, '排程時間不正確')
  return { start, stop: end }
}

function createSchedule(request: Request) {
  const { member, number, text, value } = request
  const household = number('SelectedTabletId')
  const charger = usableCharger(request, text('ConnectorSn'), household)
  // Schedules are for private chargers, and a charger holds one waiting schedule at a time. Both
  // cases get the same refusal.
  if (isPublic(charger) || scheduleAt(request.world, charger)) throw refuse(400034)
  // The cable is checked again when the charge is due, as it may be pulled out in between.
  if (!charger.isPluggedIn) throw refuse(400025)
  const times = scheduleTimes(value('StartTime'), value('StopTime'))
  // A start up to ten minutes ago is accepted. The charge then counts from when the schedule was
  // made: 08:00 sent at 08:08 starts at 08:08:20.
  if (times.start < Date.now() - 10 * minute) throw new Refusal(400000, '開始時間已經過了')
  const contractMode = requireMode(charger, number('ContractMode'))
  // Done after all checks, so a refused request leaves the member's preparation as it was.
  charger.preparation = undefined
  const about = { charger: charger.sn, member: member.id, household, contractMode, ...times }
  return { ScheduleId: addSchedule(request, about).id }
}

function changeSchedule(request: Request) {
  const { world, member, number, value } = request
  const schedule = schedulesIn(world).find(({ id }) => id === number('scheduleId'))
  // Covers both an unknown id and a schedule of someone else.
  if (schedule?.member !== member.id) throw new Refusal(404000, '找不到這個排程')
  const isWaiting = scheduleOf(world, member.id) === schedule
  // Besides a waiting schedule, the one behind the member's running order may be changed.
  // Cancelled, failed and finished ones are refused here.
  if (!isWaiting && orderOf(world, member.id)?.schedule !== schedule.id) throw new Refusal(400000, '這個排程已經結束')
  if (value('Changes.IsCanceled') === true) {
    // A charge under way has to be ended through its order instead.
    if (!isWaiting) throw new Refusal(400000, '排程已經開始充電')
    return cancelSchedule(schedule)
  }
  // The start must be sent even for a charge under way, since the stop is checked against it.
  const { start, stop } = scheduleTimes(value('Changes.StartTime'), value('Changes.StopTime'))
  requireMode(findCharger(world, schedule.charger), number('Changes.ContractMode'))
  // The real start is already in the order, so for a charge under way just the stop changes, and
  // `goOn` applies it at the next call. Sending no stop removes the old one.
  if (isWaiting) schedule.start = start
  schedule.stop = stop
  // The timer for the old start isn't cleared. When it fires, `goOn` compares the times again and
  // starts nothing too early. Without a new timer, a start moved forward would have to wait for
  // some other call.
  if (isWaiting) wakeFor(request, schedule)
}

function seed(world: World) {
  // The new members get the password of the first person, so the world's people must be there
  // before this runs.
  const password = world.people[0]?.password ?? ''
  for (const { id, tools } of world.communities) if (id === communities.qinghe) tools[30] = 0
  // The chargers of this community are in the charger data already; their community's name is
  // looked up in the world, so it has to be added here.
  world.communities.push({
    id: communities.rongguang,
    name: '榕光里',
    city: '臺南市',
    area: '東區',
    road: '東寧路 210 號',
    postalCode: '701',
    cityRegionId: 14,
    areaRegionId: 227,
    tel: '06-2360210',
    latitude: 22.9903,
    longitude: 120.2241,
    tools: { 46: 0, 49: 0, 30: 0 },
    wishes: {},
  })
  // These ids tie the data together: 1501 may use charger QC8150 and 2101 may use RG8001, and the
  // residents are the people created below.
  world.households.push(
    { id: 1501, community: communities.qingchuan, note: 'A 棟 15 樓之 1', residents: ['boyan'] },
    { id: 2101, community: communities.rongguang, note: '21 號', residents: ['guanting'] },
  )
  world.people.push(
    createPerson({
      id: 'boyan',
      name: '鄭柏諺',
      about: '會員，設定了今晚的排程充電',
      phone: '0921150100',
      password,
      referralCode: 'BY1501D',
    }),
    createPerson({
      id: 'guanting',
      name: '蔡冠廷',
      about: '會員，社區有充電樁但還沒設定費率',
      phone: '0921210100',
      password,
      referralCode: 'GT2101D',
    }),
  )
}

/**
 * The handlers here that read `request.member` are on routes with the second scheme. Moving one of
 * them to the first would take away the login it relies on.
 */
const device = 'CommunityUser'
const member = 'CommunityUserToken'
const page = { Offset: 'id', MaxCount: 'id' } as const

/** Lets the clock catch up before each answer. */
const upToDate = (route: Route): Route => ({
  ...route,
  answer(request) {
    // Must come before the answer. Otherwise a schedule whose time has come would still count as
    // waiting, and `createSchedule`, for one, would refuse the charger because of it.
    goOn(request)
    return route.answer(request)
  },
})

const routes: Route[] = [
  {
    method: 'GET',
    path: '/v3.50/EvCharging/Connectors',
    scheme: device,
    query: { ChargerType: 'id', ComId: 'text?', ConnectorSn: 'text?' },
    answer: connectors,
  },
  { method: 'GET', path: '/v3.50/EvCharging/Connectors/Summary', scheme: device, answer: summary },
  { method: 'GET', path: '/EvCharging/Connectors/{connectorSn}/Info', scheme: device, answer: connectorInfo },
  {
    method: 'GET',
    path: '/v3.43/EvCharging/Connectors/{connectorSn}/Ready',
    scheme: member,
    query: { TabletId: 'id' },
    answer: ready,
  },
  {
    method: 'GET',
    path: '/v3/EvCharging/ConnectorAllowList',
    scheme: device,
    query: { ConnectorSn: 'text' },
    // A public charger has no list of households and gives an empty one; an unknown charger is
    // refused.
    answer: ({ world, text }) => ({
      Tablets: (findCharger(world, text('ConnectorSn')).allowed ?? []).map((TabletId) => ({ TabletId })),
    }),
  },
  { method: 'GET', path: '/v3/EvCharging/DeviceTabletsPaymentStatus', scheme: device, answer: paymentStates },
  {
    method: 'POST',
    path: '/EvCharging/Connectors/{connectorSn}/Subscription',
    scheme: member,
    answer({ world, member, text }) {
      const charger = findCharger(world, text('connectorSn'))
      // Subscribing twice leaves one entry, so the member gets one message when the charger
      // becomes free.
      if (!charger.subscribers.includes(member.id)) charger.subscribers.push(member.id)
    },
  },
  {
    method: 'DELETE',
    path: '/EvCharging/Connectors/{connectorSn}/Subscription',
    scheme: member,
    answer({ world, member, text }) {
      const charger = findCharger(world, text('connectorSn'))
      charger.subscribers = charger.subscribers.filter((id) => id !== member.id)
    },
  },
  { method: 'GET', path: '/EvCharging/ActiveObjects', scheme: member, answer: activeObjects },
  {
    method: 'POST',
    path: '/EvCharging/Orders',
    scheme: member,
    query: { ConnectorSn: 'text', TabletId: 'id', ContractMode: 'id' },
    answer: startOrder,
  },
  {
    method: 'POST',
    path: '/EvCharging/Orders/{orderId}/Stop',
    scheme: member,
    answer({ world, member, number }) {
      const order = orderOf(world, member.id)
      // Also refuses when the member has no running order at all. Asking again while the charger
      // stops is fine, as `stop` then does nothing.
      if (order?.id !== number('orderId')) throw new Refusal(404000, '找不到進行中的充電')
      stop(world, order)
    },
  },
  {
    method: 'GET',
    path: '/EvCharging/Orders',
    scheme: device,
    query: page,
    // Orders still running are kept out of this list; the app gets them from `ActiveObjects`.
    answer: (request) =>
      pageOf(request, ordersIn(request.world).filter(isFinished), ({ startedAt }) => startedAt).map((order) =>
        orderRow(request.world, order),
      ),
  },
  { method: 'GET', path: '/v3.43/EvCharging/Orders/{orderId}', scheme: device, answer: orderDetail },
  { method: 'GET', path: '/EvCharging/Orders/{orderId}/Bill', scheme: member, answer: bill },
  {
    method: 'GET',
    path: '/EvCharging/Schedules',
    scheme: device,
    query: page,
    // Lists schedules in any state, also cancelled and failed ones, by when they were made and not
    // by when they start.
    answer: (request) => ({
      Items: pageOf(request, [...schedulesIn(request.world)], ({ createdAt }) => createdAt).map((schedule) => ({
        ScheduleId: schedule.id,
        ScheduleStatus: schedule.status,
        CreatedTime: dateText(schedule.createdAt),
        CommunityName: nameOf(request.world, findCharger(request.world, schedule.charger).community),
        ...peopleOf(request.world, schedule),
        ConnectorSn: schedule.charger,
      })),
    }),
  },
  {
    method: 'GET',
    path: '/EvCharging/Schedules/{scheduleId}',
    scheme: device,
    // `StatusId` is the place in the history counted from 1, so it stays the same as long as
    // phases are only added at the end.
    answer(request) {
      const { status, history } = ownRecord(request, schedulesIn(request.world), request.number('scheduleId'))
      return {
        ScheduleStatus: status,
        History: history.map(({ phase, at }, index) => ({
          SchedulePhase: phase,
          Time: dateText(at),
          StatusId: index + 1,
        })),
      }
    },
  },
  {
    method: 'POST',
    path: '/EvCharging/Schedules',
    scheme: member,
    body: {
      ConnectorSn: 'text',
      SelectedTabletId: 'id',
      StartTime: 'text',
      StopTime: 'text?',
      ContractMode: 'id',
    },
    answer: createSchedule,
  },
  {
    method: 'PATCH',
    path: '/EvCharging/Schedules/{scheduleId}',
    scheme: member,
    body: {
      'Changes.StartTime': 'text?',
      'Changes.StopTime': 'text?',
      'Changes.IsCanceled': 'flag?',
      'Changes.ContractMode': 'id?',
    },
    answer: changeSchedule,
  },
]

/**
 * The sample addresses name seeded data, such as household 1501 with charger QC8150 for boyan.
 * Whoever changes such an id has to change it here too.
 */
export default {
  title: '社區充電',
  seed,
  routes: { core: routes.map(upToDate) },
  actions: events,
  samples: [
    { title: '社區充電', address: '/chargingStation', as: 'yijun' },
    { title: '社區充電，充電中', address: '/chargingStation', as: 'zhihao' },
    { title: '社區充電，已設定排程', address: '/chargingStation', as: 'boyan' },
    { title: '社區充電，從QR Code連接', address: '/chargingStation?connectorSn=QC1001', as: 'yijun' },
    { title: '社區充電，有未繳費的紀錄', address: '/chargingStation?connectorSn=QC1001', as: 'jiahao' },
    { title: '社區充電，還沒設定費率', address: '/chargingStation', as: 'guanting', showsErrors: true },
    {
      title: '社區公共樁查看，從閒置通知進來',
      address: '/chargingStation?comId=18030501',
      as: 'yijun',
      leavesPage: true,
    },
    { title: '社區公共樁查看，還沒載入', address: '/chargingStation/chargingStationInfo', as: 'yijun' },
    {
      title: '設定排程',
      address: '/chargingStation/chargingSettingSchedule/Add/2/1203/1/QC8012',
      as: 'yijun',
    },
    {
      title: '編輯排程',
      address: '/chargingStation/chargingSettingSchedule/Edit/2/1501/1/QC8150',
      as: 'boyan',
    },
  ],
  // Reads the chargers from the given world and marks those with a list of households as private.
  codes: (world) =>
    chargersIn(world).map(({ sn, name, community, allowed }) => ({
      code: sn,
      about: `${nameOf(world, community)} ${name}${allowed ? '（私人）' : ''}，QR Code：https://example.com/?page=EVCharging&param=connectorSn:${sn}`,
    })),
} satisfies Area
