/*
 * Runs gas meter readings by period. Residents ask for the open period and send a value, which is
 * stored in that period under their household; the action opens or closes a period for a whole
 * community. All of it shares one list of periods, in which later entries are newer, and a period
 * is open only while its due time lies ahead.
 */
import { defineData, type Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { householdInput } from '../../inputs.ts'
import { inDays } from '../../world/time.ts'
import { dateText, findDevice, type World } from '../../world/world.ts'
import { findHousehold, notifyHousehold, ownHouseholds } from './office.ts'

interface Period {
  id: number
  community: string
  name: string
  due: number
  /** By household. */
  readings: Record<number, { Value: string; CreateAt: string }>
}

/**
 * Year and month, joined by a slash.
 */
const monthOf = (time: number) => dateText(time).slice(0, 7).replace('-', '/')
/**
 * `days` counts from now: -58 is 58 days ago, and 0 stamps the present.
 */
const entry = (Value: string, days: number) => ({ Value, CreateAt: dateText(inDays(days)) })

/** Oldest first. Household 801 missed the last period; 青禾居 has had none. */
const periodsIn = defineData((): Period[] => [
  {
    id: 41,
    community: '18030501',
    name: monthOf(inDays(-61)),
    due: inDays(-55),
    readings: { 1203: entry('1286', -58), 1204: entry('932', -57), 502: entry('2051', -56) },
  },
  { id: 42, community: '18030501', name: monthOf(inDays(0)), due: inDays(6), readings: { 801: entry('3470', -1) } },
])

function periodsOf(world: World, comId: string) {
  // filter has already copied the list, so reverse doesn't disturb the stored order. A community
  // without periods leaves both undefined.
  const [latest, previous] = periodsIn(world)
    .filter(({ community }) => community === comId)
    .reverse()
  // Only the newest period can be open. `previous` is the one before it, whether or not the newest
  // has closed.
  return { open: latest && latest.due > Date.now() ? latest : undefined, previous }
}

function periodInfo(request: Request) {
  const household = request.number('TabletId')
  if (!ownHouseholds(request).includes(household)) throw new Refusal(404001, '此裝置沒有開通這個戶別')
  const { open, previous } = periodsOf(request.world, request.text('ComId'))
  // Without an open period the answer is null, even if there are earlier readings.
  if (!open) return null
  return {
    Id: open.id,
    Ym: open.name,
    DueAt: dateText(open.due),
    Detail: open.readings[household] ?? null,
    Previous: previous ? { Ym: previous.name, Detail: previous.readings[household] ?? null } : null,
  }
}

function saveReading({ world, text }: Request) {
  let sent: Partial<Record<'device_sn' | 'com_id' | 'tablet_id' | 'g_id' | 'g_value', string | number>> | undefined
  try {
    // The text holds a JSON array, of which only the first element counts. An empty array leaves
    // `sent` undefined, and the optional chaining below copes with that.
    sent = (JSON.parse(text('jsonStr')) as (typeof sent)[])[0]
  } catch {
    return { status: 'fail' }
  }
  // A missing field turns into NaN or the text "undefined", which the check below turns down.
  const household = Number(sent?.tablet_id)
  const value = String(sent?.g_value)
  const { open } = periodsOf(world, String(sent?.com_id))
  const isOwn = findDevice(world, String(sent?.device_sn))?.households.includes(household)
  // The id must be that of the open period, so a value for a closed one fails. One to five digits
  // pass: 1286 does, 12.5 and 123456 don't.
  if (!isOwn || open?.id !== Number(sent?.g_id) || !/^\d{1,5}$/.test(value)) return { status: 'fail' }
  // A second value in the same period replaces the first.
  open.readings[household] = entry(value, 0)
  return { status: 'success' }
}

export default {
  title: '瓦斯抄表',
  routes: {
    core: [
      {
        method: 'GET',
        path: '/v3.3/Gas/GasInfoAndLastTime',
        scheme: 'CommunityUser',
        query: { ComId: 'text', TabletId: 'number' },
        answer: periodInfo,
      },
      {
        method: 'POST',
        path: '/App/editGasValue',
        form: true,
        bare: true,
        body: { jsonStr: 'text' },
        answer: saveReading,
      },
    ],
  },
  actions: {
    toggleGasPeriod: {
      title: '開放或截止這一戶所在社區的瓦斯抄表',
      inputs: { household: householdInput },
      run({ world, pushes, number }) {
        const { household, community } = findHousehold(world, number('household'))
        const { open } = periodsOf(world, community.id)
        if (open) {
          // Being open requires a due time later than now, so this closes the period at once.
          open.due = Date.now()
          return `${community.name}的抄表已經截止。`
        }
        // Counts across all communities: after 41 and 42 comes 43.
        const id = Math.max(...periodsIn(world).map(({ id }) => id)) + 1
        // Must go at the end, since periodsOf takes the last entry as the newest.
        periodsIn(world).push({ id, community: community.id, name: monthOf(inDays(0)), due: inDays(7), readings: {} })
        const push = { message: '本期瓦斯抄表開始了，請在一週內登記。', FeatureName: 'Gas', Id: id }
        // The period opens for the whole community, but only the chosen household is notified.
        notifyHousehold({ world, pushes }, household.id, push)
        return `${community.name}開放了新的一期。`
      },
    },
  },
  samples: [
    { title: '瓦斯抄表', address: '/communityGas/18030501', as: 'yijun' },
    { title: '瓦斯抄表，已經登記、沒有上期度數', address: '/communityGas/18030501', as: 'meiling' },
    { title: '瓦斯抄表，從上一期的通知進來', address: '/communityGas/18030501/41', as: 'yijun' },
    { title: '瓦斯抄表，尚未開放', address: '/communityGas/21090302', as: 'yijun' },
  ],
} satisfies Area
