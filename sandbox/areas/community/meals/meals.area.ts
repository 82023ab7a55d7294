/*
 * Serves community meal ordering: the menu, placing, listing and cancelling orders, and actions
 * that play the kitchen and the clubhouse counter. A new order passes checks on the household, a
 * planned fault, the opening hours, the lines and the points before `placeOrder` charges it.
 * Listing and cancelling both start from `ownOrders`, which limits them to the caller's
 * households. The actions change the same kitchen and order state that the routes read, so their
 * effect shows on the next request.
 */
import type { Area } from '../../../area.ts'
import { Refusal, type Request, type Route } from '../../../endpoint.ts'
import { householdInput, requirePositive } from '../../../inputs.ts'
import { bookHouseholdPoints, householdBalance, pointKinds } from '../../../world/householdPoints.ts'
import { zonedText } from '../../../world/time.ts'
import type { World } from '../../../world/world.ts'
import { findHousehold, notifyHousehold, ownHouseholds } from '../office.ts'
import {
  clubhouseOf,
  isInProgress,
  isOpenNow,
  kitchenIn,
  moveOrder,
  ordersIn,
  otherKind,
  placeOrder,
  qinghe,
  schedules,
  seedLedger,
  states,
  type Order,
  type OrderState,
} from './clubhouse.ts'
import { lineOf, menu, totalOf } from './menu.ts'

const scheme = 'CommunityUserToken'
const path = '/v3/TableFood/{ComId}'
const qingchuan = '18030501'
const mealTool = 64
const trialCommunity = '21021003'

/** The services that let the other kind of points top up an order, by the order's kind. */
const topUpServices = { cash: 61, common: 62 }

function allowTopUps({ communities }: World, communityId: string) {
  // The key's presence is what switches a service on, which is why 0 works as a value. For an
  // unknown community the entries go into a throwaway object.
  const tools = communities.find(({ id }) => id === communityId)?.tools ?? {}
  for (const service of Object.values(topUpServices)) tools[service] = 0
}

/**
 * Prices come from the menu, and the caller's amount must agree with them. Two of dish 100 at
 * price type 1 cost 2 × 160, so `ActualAmount` has to be 320.
 */
function linesOf({ value, number }: Request) {
  const items = value('Items') as { MenuSettingId: unknown; Quantity: unknown; Chooses?: { Name: string }[] }[]
  const lines = items.flatMap(({ MenuSettingId, Quantity, Chooses = [] }) => {
    const line = lineOf(Number(MenuSettingId), number('PriceType'), requirePositive(Number(Quantity)))
    const options = Chooses.map(({ Name }) => Name).join('、')
    return line ? { ...line, ItemName: options ? `${line.ItemName}（${options}）` : line.ItemName } : []
  })
  // A dish that is unknown, sold out or not sold for this kind of points yields no line. Comparing
  // the lengths refuses the whole order instead of quietly leaving that dish out. An empty order
  // is refused as well.
  if (!lines.length || lines.length < items.length || totalOf(lines) !== number('ActualAmount'))
    throw new Refusal(422000, '餐點或金額與菜單不符')
  return lines
}

/**
 * Both routes share all checks and differ only in that `Mode` may draw on the other kind of
 * points.
 */
const orderRoute = (name: 'Single' | 'Mode'): Route => ({
  method: 'POST',
  path: `${path}/Form/Order/${name}`,
  scheme,
  body: { TabletId: 'id', PriceType: 'number', ActualAmount: 'number', Items: 'list', Dining: 'record', Note: 'text?' },
  answer(request) {
    const { world, number, value } = request
    const household = number('TabletId')
    if (!ownHouseholds(request).includes(household)) throw new Refusal(404001, '此裝置沒有開通這個戶別')
    const { fault } = kitchenIn(world)
    // Cleared before it takes effect, so a fault hits one order only. An order later refused for
    // the hours, the menu or the points uses it up too, while one refused for its household above
    // doesn't.
    kitchenIn(world).fault = undefined
    if (fault === 'error') throw new Refusal(500000, '點餐系統發生錯誤')
    if (!isOpenNow(world)) throw new Refusal(400000, '非營業時間')

    const lines = linesOf(request)
    const kind = number('PriceType') === 1 ? 'common' : 'cash'
    // The shortage in the chosen kind: a total of 320 against a balance of 250 leaves 70, and a
    // balance of 500 leaves 0.
    const topUp = Math.max(0, totalOf(lines) - householdBalance(world, household, kind))
    // Tests with `in` because the stored value is 0, which would read as false.
    const mayTopUp = name === 'Mode' && topUpServices[kind] in findHousehold(world, household).community.tools
    // Without permission the limit is 0, so any shortage is refused. With it, the other kind must
    // cover the whole shortage of 70.
    if (topUp > (mayTopUp ? householdBalance(world, household, otherKind(kind)) : 0))
      throw new Refusal(409000, '點數不足')

    // Takes the newest order's id, which is the first in the list, plus one. An empty list starts
    // at 1.
    const id = (ordersIn(world)[0]?.id ?? 0) + 1
    const time = Math.floor(Date.now() / 1000) * 1000
    placeOrder(world, { id, household, time, state: 'waiting', kind, lines, topUp, dining: value('Dining') as object })
    // Thrown after `placeOrder` on purpose: the order exists and is paid although the caller sees
    // an error. The `error` fault above stops before anything is booked.
    if (fault === 'timeout') throw new Refusal(504000, '連線逾時')
    return { Id: id }
  },
})

/**
 * `ComOrderId` joins eight date digits, taken eight hours ahead of UTC, with the id padded to
 * eight places: 3100 ends it as 00003100. The spread of `states` adds `State` and `StateName`. A
 * rejected order also counts as cancelled here, while a voided one has its own flag.
 */
const formOf = ({ id, time, state, kind, lines, dining, note }: Order) => ({
  Id: id,
  ComOrderId:
    zonedText(time + 8 * 3_600_000)
      .slice(0, 10)
      .replaceAll('-', '') + String(id).padStart(8, '0'),
  ...states[state],
  CreatedAtUtc: zonedText(time).slice(0, 19),
  Dining: dining,
  PriceTypeName: pointKinds[kind].name,
  ActualAmount: totalOf(lines),
  Items: lines,
  CanceledStatus: state === 'cancelled' || state === 'rejected',
  VoidedStatus: state === 'voided',
  Note: note ?? '',
})

function ownOrders(request: Request) {
  const own = ownHouseholds(request)
  return ordersIn(request.world).filter(({ household }) => own.includes(household))
}

const listRoute = (name: string, belongs: (order: Order) => boolean): Route => ({
  method: 'GET',
  path: `${path}/Form/${name}`,
  scheme,
  query: { StartDateTime: 'text', EndDateTime: 'text', Offset: 'number', MaxCount: 'number' },
  answer(request) {
    const { text, number } = request
    // Both ends of the period are inclusive. A date that can't be parsed becomes NaN, which fails
    // each comparison and gives an empty list.
    const orders = ownOrders(request)
      .filter(belongs)
      .filter(({ time }) => time >= Date.parse(text('StartDateTime')) && time <= Date.parse(text('EndDateTime')))
    // Pages are cut after filtering, so `Offset` 10 with `MaxCount` 10 returns matches 11 to 20.
    // An offset past the end returns none.
    return { Forms: orders.slice(number('Offset')).slice(0, number('MaxCount')).map(formOf) }
  },
})

function cancel(request: Request) {
  // Another household's order is refused just like one that doesn't exist.
  const order = ownOrders(request).find(({ id }) => id === request.number('orderId'))
  if (!order) throw new Refusal(404000, '找不到這筆訂單')
  // Stricter than `moveOrder`, which would also accept an accepted or ready order. Residents can
  // cancel only while the order is waiting.
  if (order.state !== 'waiting') throw new Refusal(400000, `訂單狀態為${states[order.state].StateName}，無法取消`)
  moveOrder(request.world, order, 'cancelled')
}

/**
 * Both the options offered and the values accepted by `moveMealOrder`. `cancelled` is absent
 * because that step belongs to the resident's route.
 */
const kitchenSteps: OrderState[] = ['accepted', 'rejected', 'ready', 'done', 'voided']
const scheduleNames = Object.keys(schedules) as (keyof typeof schedules)[]

export default {
  title: '社區點餐',
  seed(world) {
    allowTopUps(world, qinghe)
    // Switches the meal tool on for the whole community of household 1203, not just that
    // household.
    findHousehold(world, 1203).community.tools[mealTool] = 0
    seedLedger(world)
  },
  routes: {
    core: [
      {
        method: 'GET',
        path: `${path}/Clubhouse-And-Menu`,
        scheme,
        answer: ({ world, text }) => ({
          Clubhouse: clubhouseOf(world, text('ComId')),
          Menu: text('ComId') === trialCommunity ? { Parents: [] } : menu,
        }),
      },
      orderRoute('Single'),
      orderRoute('Mode'),
      listRoute('In-Progress', isInProgress),
      listRoute('Closed', (order) => !isInProgress(order)),
      { method: 'PATCH', path: `${path}/Form/Order/{orderId}/Cancelled`, scheme, body: {}, answer: cancel },
    ],
  },
  actions: {
    moveMealOrder: {
      title: '廚房處理最新一筆進行中的訂單',
      inputs: {
        state: {
          label: '新的狀態',
          initial: 'accepted',
          options: () => kitchenSteps.map((value) => ({ value, label: states[value].StateName })),
        },
        push: {
          label: '推播',
          initial: 'yes',
          options: () => [
            { value: 'yes', label: '通知住戶' },
            { value: 'no', label: '不通知（住戶取消時會被拒絕）' },
          ],
        },
      },
      run({ world, pushes, text }) {
        // The list is newest first, so the first match is the latest open order of any household.
        const order = ordersIn(world).find(isInProgress)
        const state = kitchenSteps.find((step) => step === text('state'))
        if (!order || !state) throw new Refusal(400000, '沒有可以這樣處理的訂單')
        // The state changes whether or not a push follows. Without one, an app may still show the
        // order as waiting, and `cancel` then refuses it.
        moveOrder(world, order, state)
        const message = `您的餐點訂單：${states[state].StateName}。`
        if (text('push') === 'yes')
          notifyHousehold({ world, pushes }, order.household, { message, FeatureName: 'communityTableFoodForm' })
        return message
      },
    },
    setClubhouseHours: {
      title: '調整會館的營業時間',
      inputs: {
        schedule: {
          label: '營業時間',
          initial: 'closed',
          options: () => scheduleNames.map((value) => ({ value, label: schedules[value].label })),
        },
      },
      run({ world, text }) {
        // An unknown value falls back to `allDay`, although the form itself starts at `closed`.
        const schedule = scheduleNames.find((name) => name === text('schedule')) ?? 'allDay'
        kitchenIn(world).schedule = schedule
        return `會館現在${schedules[schedule].label}。`
      },
    },
    failNextMealOrder: {
      title: '讓下一筆點餐發生系統錯誤',
      inputs: {
        fault: {
          label: '錯誤',
          initial: 'error',
          options: () => [
            { value: 'error', label: '訂單沒有成立，不會扣點' },
            { value: 'timeout', label: '訂單成立並扣點，但回應逾時' },
          ],
        },
      },
      run({ world, text }) {
        // Stays set until an order passes the household check. Only `error` and `timeout` have an
        // effect there.
        kitchenIn(world).fault = text('fault') || 'error'
        return '下一筆訂單會發生錯誤。'
      },
    },
    spendAtClubhouse: {
      title: '家人在會館櫃台使用一般點數',
      inputs: { household: householdInput, points: { label: '點數', initial: '400' } },
      run({ world, number }) {
        const household = number('household')
        // The check comes before the sign is turned, so a negative input can't add points. An
        // input of 400 books -400.
        const amount = -requirePositive(number('points'))
        bookHouseholdPoints(world, { household, kind: 'common', amount, title: '會館消費', paidBy: 'carrier' })
        return `這一戶剩下 ${householdBalance(world, household, 'common')} 點一般點數。`
      },
    },
    allowMealTopUps: {
      title: '讓這一戶的社區可以用另一種點數補足',
      inputs: { household: householdInput },
      run({ world, number }) {
        const { community } = findHousehold(world, number('household'))
        // The services are stored on the community, so every household in it gains them.
        allowTopUps(world, community.id)
        return `${community.name}現在可以補足點數。`
      },
    },
  },
  samples: [
    { title: '社區點餐', address: `/orderFood/${qinghe}`, as: 'yijun' },
    { title: '社區點餐，掃描桌上的條碼', address: `/orderFood/${qinghe}/A2`, as: 'yijun' },
    { title: '社區點餐，桌號已失效', address: `/orderFood/${qinghe}/Z9`, as: 'yijun' },
    { title: '社區點餐，兩個戶別，只能自取', address: `/orderFood/${qingchuan}`, as: 'yijun' },
    { title: '社區點餐，沒有菜單', address: `/orderFood/${trialCommunity}`, as: 'zhiming' },
    { title: '我的訂單', address: `/orderFood/${qinghe}/myOrders`, as: 'yijun' },
    { title: '我的訂單，沒有資料', address: `/orderFood/${qingchuan}/myOrders`, as: 'yijun' },
  ],
} satisfies Area
