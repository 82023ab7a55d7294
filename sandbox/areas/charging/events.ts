/*
 * Lets somebody on the sandbox page play the garage: plug a cable in or out, jump to a state of
 * charging, move time on or make requests fail. The actions change the same orders, schedules,
 * chargers and settings that the app's requests read, so an effect shows when the app next asks.
 * setCharge first clears what the member has going on and then builds the wanted state from times
 * relative to now. passChargingTime leaves the clock alone and moves the stored times back
 * instead.
 */
import type { Action, Input } from '../../area.ts'
import { Refusal } from '../../endpoint.ts'
import { memberInput, requirePositive } from '../../inputs.ts'
import type { World } from '../../world/world.ts'
import { chargersIn, communities, paidOnline } from './chargers.ts'
import {
  addOrder,
  addSchedule,
  cancelSchedule,
  findCharger,
  goOn,
  minute,
  orderAt,
  orderOf,
  scheduleAt,
  scheduleOf,
  settingsIn,
  unplug,
} from './charges.ts'
import { nameOf, refusals } from './connecting.ts'
import { ordersIn, schedulesIn } from './records.ts'

const chargerInput: Input = {
  label: '充電樁',
  initial: 'QC1001',
  // The list is built from the world it is given, with the serial number as the value that
  // findCharger gets.
  options: (world) =>
    chargersIn(world).map(({ sn, name, community }) => ({
      value: sn,
      label: `${sn} ${nameOf(world, community)} ${name}`,
    })),
}

const states = {
  none: '沒有充電',
  charging: '充電中',
  stopping: '停止中',
  stopped: '已停止，還沒拔槍',
  scheduled: '已設定排程',
  starting: '排程正在啟動',
}

/** Forgets what a member has going on, without a bill. */
function clear(world: World, member: string) {
  // Both are looked up before anything is removed. The check on order also protects the splice:
  // indexOf would give -1 for a missing order, and splice would then take out the last one.
  const order = orderOf(world, member)
  const schedule = scheduleOf(world, member)
  if (order) ordersIn(world).splice(ordersIn(world).indexOf(order), 1)
  if (order) findCharger(world, order.charger).isPluggedIn = false
  if (schedule) cancelSchedule(schedule)
}

function setCharge(state: Parameters<Action['run']>[0]) {
  const { world, text } = state
  const [member, wanted] = [text('member'), text('state')]
  const household = world.households.find(({ residents, community }) => {
    return residents.includes(member) && community === communities.qingchuan
  })
  // Object.hasOwn accepts only the keys written in states, not names that each object inherits,
  // such as toString.
  if (!household || !Object.hasOwn(states, wanted)) throw new Refusal(400000, '只有晴川苑的住戶可以選擇充電狀態')
  // This has to come before the check for a charger in use, or the member's own earlier charge
  // could block the new one.
  clear(world, member)
  if (wanted === 'none') return '沒有進行中的充電。'
  const now = Date.now()
  const isScheduled = wanted === 'scheduled' || wanted === 'starting'
  // A schedule needs a private charger that this household may use; the other states use QC1001.
  const charger = chargersIn(world).find(({ sn, allowed }) =>
    isScheduled ? allowed?.includes(household.id) : sn === 'QC1001',
  )
  if (!charger) throw new Refusal(400000, '只有私人充電樁可以設定排程，這一戶沒有')
  if (orderAt(world, charger) || scheduleAt(world, charger)) throw new Refusal(400000, `${charger.name}正在使用中`)
  charger.isPluggedIn = true
  const about = { charger: charger.sn, member, household: household.id, contractMode: paidOnline }
  if (isScheduled) {
    // A start of now is due at once, while the other choice leaves two hours in which to look at
    // the waiting schedule.
    addSchedule(state, { ...about, start: wanted === 'starting' ? now : now + 120 * minute })
  } else {
    // The three states share one start and differ in stoppedAt: none while charging, 20 seconds
    // ahead while stopping, 22 minutes ago when stopped. The last gives 96 - 22 = 74 minutes of
    // charging.
    const order = addOrder(world, { ...about, startedAt: now - 96 * minute })
    if (wanted === 'stopping') order.stoppedAt = now + 20_000
    if (wanted === 'stopped') order.stoppedAt = now - 22 * minute
  }
  return '請重新開啟充電頁面。'
}

/** What happens in the garage while the app looks on. */
export const events: Record<string, Action> = {
  setCharge: {
    title: '選擇充電狀態',
    inputs: {
      member: { ...memberInput, initial: 'yijun' },
      state: { label: '狀態', options: () => Object.entries(states).map(([value, label]) => ({ value, label })) },
    },
    run: setCharge,
  },
  plugIn: {
    title: '插上充電槍',
    inputs: { charger: chargerInput },
    run({ world, text }) {
      findCharger(world, text('charger')).isPluggedIn = true
      return '充電槍已經插上。'
    },
  },
  unplug: {
    title: '拔出充電槍，把車開走',
    inputs: { charger: chargerInput },
    run: (state) =>
      unplug(state, findCharger(state.world, state.text('charger')))
        ? '充電已經結束，帳單開立了。'
        : '充電樁現在可以使用。',
  },
  expirePreparation: {
    title: '讓充電前的驗證逾期',
    inputs: { charger: chargerInput },
    run({ world, text }) {
      const { preparation } = findCharger(world, text('charger'))
      if (!preparation) throw new Refusal(400000, '沒有人連接這個充電樁')
      // The next call to ready keeps this flag whatever the age of the preparation, and refuses
      // with 400030.
      preparation.isExpired = true
      return '幾秒後，App就會顯示驗證已逾期。'
    },
  },
  passChargingTime: {
    title: '讓充電與排程的時間快轉',
    inputs: { member: { ...memberInput, initial: 'yijun' }, minutes: { label: '分鐘', initial: '30' } },
    run(state) {
      const { world, text, number } = state
      const time = requirePositive(number('minutes')) * minute
      const order = orderOf(world, text('member'))
      // A member whose schedule has already turned into an order is found through the order's
      // schedule id, so that both move together.
      const schedule = scheduleOf(world, text('member')) ?? schedulesIn(world).find(({ id }) => id === order?.schedule)
      if (!order && !schedule) throw new Refusal(400000, '這位會員沒有充電，也沒有排程')
      // Moving times back makes them longer ago: with 30 minutes, a charge that began 47 minutes
      // ago began 77 minutes ago. Start, stop and creation move by the same amount, so the lengths
      // between them stay the same.
      if (order) order.startedAt -= time
      if (order?.stoppedAt) order.stoppedAt -= time
      if (schedule) schedule.start -= time
      if (schedule) schedule.createdAt -= time
      if (schedule?.stop) schedule.stop -= time
      // Comes last so that it works with the moved times.
      goOn(state)
      return '時間過去了。'
    },
  },
  failNextStart: {
    title: '讓下一次充電啟動失敗',
    run({ world }) {
      settingsIn(world).nextStartFails = true
      return '充電樁會接受下一次啟動，但不會充電。如果是排程，會收到失敗的推播。'
    },
  },
  refuseCharging: {
    title: '拒絕充電相關的請求',
    inputs: {
      code: {
        label: '錯誤',
        // The value 0 matches no refusal, so refuseOnPurpose lets requests through again.
        options: () => [
          { value: '0', label: '恢復正常' },
          ...Object.entries(refusals).map(([value, label]) => ({ value, label: `${value} ${label}` })),
        ],
      },
    },
    run({ world, number }) {
      settingsIn(world).refusal = number('code')
      return number('code') ? '請重新連接充電樁，或重新開啟充電頁面。' : '一切恢復正常。'
    },
  },
}
