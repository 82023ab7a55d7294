/*
 * Simulates the indoor units that guard a home, along with the alarms they raise. Each unit keeps
 * its connection, mode and log in the world, while alarms live in a list of their own, shared with
 * the badge counter. Residents' requests for a unit pass through ownUnit, which checks the
 * household first; the actions stand for people on site and reach units and alarms directly.
 * Closing an alarm from the app also disarms the unit, so it needs a unit that responds.
 */
import { defineData, type Area, type Input } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { householdInput } from '../../inputs.ts'
import { badgeCountersIn } from '../../world/badges.ts'
import { householdsOf } from '../../world/devices.ts'
import { householdAlarmsIn, openAlarmsOf, sensors } from '../../world/indoorUnits.ts'
import { inDays } from '../../world/time.ts'
import { dateText, findPerson, type World } from '../../world/world.ts'
import { findHousehold, notifyHousehold } from './office.ts'

const indoorUnitTool = 43
const emergencyCallTool = 60

/**
 * The keys are the states. A deaf unit still reports its mode but refuses a change; an offline one
 * refuses both.
 */
const connections = { online: '正常', deaf: '讀得到模式，但不回應指令', offline: '完全沒有回應' }

const modes = { 0: '解除', 1: '居家', 2: '外出', 3: '就寢' }

interface Unit {
  connection: keyof typeof connections
  /** One of `modes`. */
  mode: number
  /** Newest first. */
  log: { Model: string; UserName: string; time: number; GuardType: number }[]
}

/**
 * Fourteen entries, from 0.2 to 6.05 days ago, already newest first. The remainder keeps the index
 * within the five modes, so the fallback to 0 only satisfies the type.
 */
const sampleLog = Array.from({ length: 14 }, (_, index) => ({
  ...(index % 3 ? { Model: 'iPhone14,5', UserName: '林怡君' } : { Model: 'Pixel 8', UserName: '張志豪' }),
  time: inDays(-0.2 - index * 0.45),
  GuardType: [0, 2, 0, 3, 1][index % 5] ?? 0,
}))

/**
 * The sample log is copied because setMode adds to the log in place; otherwise worlds would share
 * entries. Households not listed have no unit.
 */
const unitsIn = defineData(
  () =>
    new Map<number, Unit>([
      [1203, { connection: 'online', mode: 0, log: [...sampleLog] }],
      [801, { connection: 'online', mode: 1, log: [] }],
      [502, { connection: 'online', mode: 2, log: [] }],
      [1204, { connection: 'offline', mode: 0, log: [] }],
    ]),
)

/**
 * Doesn't check whose household it is; requests go through ownUnit for that.
 */
function findUnit(world: World, household: number) {
  const unit = unitsIn(world).get(household)
  if (!unit) throw new Refusal(404000, '這一戶沒有雲端室內機')
  return unit
}

const ownIds = ({ world, device }: Request) => householdsOf(world, device).map(({ id }) => id)

function ownUnit(request: Request) {
  const id = request.number('TabletId')
  // Checked before the lookup, so another household gets the same refusal whether or not it has a
  // unit.
  if (!ownIds(request).includes(id)) throw new Refusal(403000, '此裝置沒有開通這個戶別')
  return findUnit(request.world, id)
}

/**
 * Builds a new refusal at each call, for callers to throw.
 */
const noResponse = () => new Refusal(400021, '室內機無回應')

function setMode(request: Request, GuardType: number) {
  const { world, device } = request
  const unit = ownUnit(request)
  if (![0, 1, 2, 3].includes(GuardType)) throw new Refusal(400000, '沒有這個保全模式')
  // Refuses deaf units as well as offline ones, before the mode or the log changes.
  if (unit.connection !== 'online') throw noResponse()
  unit.mode = GuardType
  const UserName = findPerson(world, device.member)?.name ?? ''
  // Added at the front, because the log route takes its pages from there.
  unit.log.unshift({ Model: device.model, UserName, time: Date.now(), GuardType })
}

const timeText = (time: number) => dateText(time).replaceAll('-', '/')

function listAlarms(request: Request) {
  const { world, value, number } = request
  // Households that aren't the device's own are dropped without a refusal.
  const wanted = (value('TabletIds') as string[]).map(Number).filter((id) => ownIds(request).includes(id))
  // New alarms are pushed at the end, so reversing puts them first. MaxId is exclusive, which lets
  // LastId serve as the next page's MaxId: with ids 1 to 5 and two per page, the first holds 5 and
  // 4, the next, asked for with 4, holds 3 and 2.
  const page = householdAlarmsIn(world)
    .filter(({ id, household }) => wanted.includes(household) && id < (number('MaxId') || Infinity))
    .reverse()
    .slice(0, number('MaxCount'))
  // An alarm counts as normal once it is closed. ReporterType is 2 only if the office closed it,
  // so open alarms show 1 and an empty reporter. An empty page has a null LastId.
  return {
    EventList: page.map(({ id, name, message, level, time, closed }) => ({
      Id: id,
      TagName: name,
      TagMean: message,
      TagLevel: level,
      IsNormal: !!closed,
      CreatedTime: timeText(time),
      ResolveTime: closed ? timeText(closed.time) : null,
      Reporter: closed?.by ?? '',
      ReporterType: closed?.byOffice ? 2 : 1,
    })),
    LastId: page.at(-1)?.id ?? null,
  }
}

/**
 * Starts on the first key. Keys that are whole numbers come in ascending order, so the modes begin
 * with 0.
 */
const choiceOf = (label: string, choices: Record<string, string>): Input => ({
  label,
  initial: Object.keys(choices)[0],
  options: () => Object.entries(choices).map(([value, label]) => ({ value, label })),
})

function keyOf<Choices extends object>(choices: Choices, key: string) {
  // hasOwn accepts only the object's own keys; `in` would also let through inherited names such as
  // toString.
  if (!Object.hasOwn(choices, key)) throw new Refusal(400000, '沒有這個選項')
  return key as keyof Choices
}

const scheme = 'CommunityUser'
/**
 * `as const` keeps the field types as literals when they are spread into a route.
 */
const householdFields = { ComId: 'text', TabletId: 'id' } as const
const sensorNames = Object.entries(sensors).map(([key, { name, level }]) => [key, `${name}（L${level}）`] as const)

export default {
  title: '雲端室內機',
  seed(world) {
    // Written to the community, so it holds for all its households, not only this one.
    findHousehold(world, 307).community.tools[emergencyCallTool] = 0
    // Registers a function instead of a number, so the badge counts the open alarms each time it
    // is asked.
    badgeCountersIn(world).set(indoorUnitTool, (households) => openAlarmsOf(world, households).length)
  },
  routes: {
    core: [
      {
        method: 'GET',
        path: '/Tablet/GuardStatus/{ComId}/{TabletId}',
        scheme,
        answer(request) {
          const { connection, mode } = ownUnit(request)
          // Only offline is refused here; a deaf unit still answers.
          if (connection === 'offline') throw noResponse()
          return { Mode: mode }
        },
      },
      {
        method: 'POST',
        path: '/Tablet/GuardSetting',
        scheme,
        body: { ...householdFields, GuardType: 'number' },
        answer: (request) => setMode(request, request.number('GuardType')),
      },
      {
        method: 'GET',
        path: '/Tablet/GetGuardSettingLogList',
        scheme,
        query: { ...householdFields, Offset: 'number', MaxCount: 'number' },
        answer(request) {
          const start = request.number('Offset')
          const entries = ownUnit(request).log.slice(start, start + request.number('MaxCount'))
          // Replaces the stored time with its text form and passes the other fields on.
          const LogData = entries.map(({ time, ...entry }) => ({ ...entry, ActionTime: dateText(time) }))
          // An empty page leaves LogData out altogether.
          return LogData.length ? { LogData } : {}
        },
      },
      {
        method: 'GET',
        path: '/v3.42/PrivateBAAlert/Event',
        scheme,
        query: { TabletIds: 'list', MaxCount: 'number', MaxId: 'id?' },
        answer: listAlarms,
      },
      {
        method: 'GET',
        path: '/v3.42/PrivateBAAlert/Event/Badge',
        scheme,
        answer(request) {
          // The two counts below are told apart only by position: level 3 first, then level 4.
          // Other levels aren't counted.
          const open = openAlarmsOf(request.world, ownIds(request))
          return {
            LevelBadge: [3, 4].map((level) => ({ Count: open.filter((alarm) => alarm.level === level).length })),
          }
        },
      },
      {
        method: 'PATCH',
        path: '/v3.42/PrivateBAAlert/Event/Close',
        scheme,
        body: { TabletId: 'id' },
        answer(request) {
          // Must come first: it checks the household and throws if the unit doesn't respond, which
          // leaves the alarms open. It also adds an entry for mode 0 to the log.
          setMode(request, 0)
          for (const alarm of openAlarmsOf(request.world, [request.number('TabletId')]))
            alarm.closed = { time: Date.now(), by: request.device.model }
        },
      },
    ],
  },
  actions: {
    raiseHouseholdAlarm: {
      title: '住宅告警發報',
      inputs: { household: householdInput, sensor: choiceOf('感測器', Object.fromEntries(sensorNames)) },
      run({ world, pushes, text, number }) {
        const { id: household, note } = findHousehold(world, number('household')).household
        const sensor = sensors[keyOf(sensors, text('sensor'))]
        // Ids grow with the list, as the paging in listAlarms needs.
        const id = householdAlarmsIn(world).length + 1
        // Copies the sensor's name, message and level into the alarm; `closed` stays unset, which
        // marks it as open.
        householdAlarmsIn(world).push({ ...sensor, id, household, time: Date.now() })
        const Details = { TabletId: household, TagLevel: sensor.level }
        notifyHousehold({ world, pushes }, household, {
          message: sensor.message,
          FeatureName: 'BA-alert',
          Id: id,
          Details,
        })
        return `${note} 的${sensor.name}發報了；下拉首頁就會看到告警卡片。`
      },
    },
    resolveHouseholdAlarms: {
      title: '管理員到場解除住宅告警',
      inputs: { household: householdInput },
      run({ world, number }) {
        const open = openAlarmsOf(world, [number('household')])
        // Unlike closing from the app, this leaves the mode alone and works with a unit that is
        // offline. byOffice is what listAlarms reports as type 2.
        for (const alarm of open) alarm.closed = { time: Date.now(), by: '陳國華', byOffice: true }
        return `解除了 ${open.length} 則告警。`
      },
    },
    setGuardMode: {
      title: '家人在室內機上變更保全模式',
      inputs: { household: householdInput, mode: choiceOf('模式', modes) },
      run({ world, text, number }) {
        // Refuses an unknown mode before anything is written, so the number stored next is a key
        // of `modes`.
        const name = modes[keyOf(modes, text('mode'))]
        // Set directly on the unit: it works in any connection state and adds nothing to the log.
        findUnit(world, number('household')).mode = number('mode')
        return `保全現在是「${name}」。`
      },
    },
    setIndoorUnit: {
      title: '室內機連線狀態',
      inputs: { household: householdInput, connection: choiceOf('狀態', connections) },
      run({ world, text, number }) {
        const connection = keyOf(connections, text('connection'))
        // Mode and log are kept, so a unit that comes back online reports the mode it had.
        findUnit(world, number('household')).connection = connection
        return `室內機現在${connections[connection]}。`
      },
    },
  },
  samples: [
    { title: '雲端室內機', address: '/cloudMachine', as: 'shufen' },
    { title: '保全設定', address: '/guard/?comId=18030501&tabletId=801', as: 'yijun' },
    { title: '保全設定，室內機沒有回應', address: '/guard/', as: 'jiahao', showsErrors: true },
    { title: '保全設定紀錄', address: '/guard/guardRecord/18030501/1203', as: 'yijun' },
    { title: '保全設定紀錄，沒有資料', address: '/guard/guardRecord/18030501/801', as: 'yijun' },
    { title: '住宅告警紀錄', address: '/cloudMachine/AlarmList', as: 'yijun' },
    { title: '住宅告警，異常', address: '/cloudMachine/AlarmList', as: 'shufen' },
    { title: '住宅告警，沒有紀錄', address: '/cloudMachine/AlarmList?tabletId=801', as: 'yijun' },
    { title: '住宅告警，只有緊急求救', address: '/cloudMachine/AlarmList?tabletId=307', as: 'yijun' },
    { title: '住宅告警，社區未啟用', address: '/cloudMachine/AlarmList', as: 'zhiming' },
  ],
} satisfies Area
