/*
 * Serves a community's equipment alerts as a paged list, a detail view with its history and a
 * count per level, and lets a tester raise alerts or move one on. The three routes start from
 * alertsOf, which first checks that the caller belongs to the community. An alert's stage is not
 * stored but read from its last step, so handling an alert means pushing a step. The list, both
 * badges and the detail view then follow without further updates.
 */
import type { Area, Input } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { requirePositive } from '../../../inputs.ts'
import { badgeCountersIn } from '../../../world/badges.ts'
import { householdsOf } from '../../../world/devices.ts'
import { dateText } from '../../../world/world.ts'
import { findHousehold, ownHouseholds } from '../office.ts'
import { communityAlertsIn, isUnfinished, sources, Stage, stageOf, stepTo, urgentAlerts } from './communityAlerts.ts'
import type { CommunityAlert } from './communityAlerts.ts'

/**
 * Keys both the community's tools and the badge counter, which must agree.
 */
const toolId = 24
const qingchuan = '18030501'
const alertWithEmptyHistory = 15

/** Newest first. */
function alertsOf(request: Request) {
  const comId = request.text('communityId')
  ownHouseholds(request, comId) // refuses strangers
  // The filter makes a new array, so reversing it leaves the shared list oldest first.
  return communityAlertsIn(request.world)
    .filter(({ community }) => community === comId)
    .reverse()
}

const rowOf = (alert: CommunityAlert) => ({
  Id: alert.id,
  TagMean: alert.meaning,
  TagLevel: alert.level,
  AssetPosition: alert.position,
  AssetName: alert.device,
  StageType: stageOf(alert),
  CreatedTime: dateText(alert.time),
})

function list(request: Request) {
  // A filter that was not sent allows everything; one that was sent is compared as text.
  const allows = (name: string, value: number) =>
    (request.value(name) as string[] | undefined)?.includes(String(value)) ?? true
  // MaxId is exclusive and pages downwards. Of the alerts 15 to 1, MaxCount 10 gives 15 to 6 and
  // LastId 6; asking again with MaxId 6 gives 5 to 1. A missing or zero MaxId starts at the
  // newest.
  const page = alertsOf(request)
    .filter((alert) => allows('Level', alert.level) && allows('Stage', stageOf(alert)))
    .filter(({ id }) => id < (request.number('MaxId') || Infinity))
    .slice(0, request.number('MaxCount'))
  return { EventList: page.map(rowOf), LastId: page.at(-1)?.id ?? null }
}

function detail(request: Request) {
  const alert = alertsOf(request).find(({ id }) => id === request.number('eventId'))
  if (!alert) throw new Refusal(404000, '找不到這則告警')
  // The opening step is not stored, so it is put in front of a new array and alert.steps stays as
  // it was.
  const steps: typeof alert.steps = [{ stage: Stage.open, time: alert.time, message: '設備回報異常。' }, ...alert.steps]
  const history = steps.map(({ stage, time, message, reporter }, index) => ({
    PreviousStageType: steps[index - 1]?.stage ?? null,
    Type: stage,
    Reporter: reporter ?? '',
    Message: message,
    ReportedTime: dateText(time),
  }))
  const noHistory = alert.id === alertWithEmptyHistory ? [] : null // the host sends either
  // An alert without stored steps doesn't show the opening step either; it gets null, or an empty
  // list for the one sample id.
  return { ...rowOf(alert), TagName: alert.sensor, StageList: alert.steps.length ? history : noHistory }
}

function badges(request: Request) {
  const open = alertsOf(request).filter(isUnfinished)
  // The four entries stand for levels 1 to 4 in order, zeros included. The samples give 2, 1, 0,
  // 0.
  return { LevelBadge: [1, 2, 3, 4].map((level) => ({ Count: open.filter((alert) => alert.level === level).length })) }
}

const select = (label: string, options: Record<number, string>): Input => ({
  label,
  options: () => Object.entries(options).map(([value, label]) => ({ value, label })),
})

const path = '/v3.25/BAAlert/Community/{communityId}/Event'
const scheme = 'CommunityUser'

export default {
  title: '社區告警',
  seed(world) {
    Object.assign(world.communities.find(({ id }) => id === qingchuan)?.tools ?? {}, { [toolId]: 0 })
    // Counted anew on each call. Two households in the same community don't double the number,
    // because urgentAlerts only asks whether the community is among those given.
    badgeCountersIn(world).set(toolId, (households) => {
      const communities = households.map((id) => findHousehold(world, id).community.id)
      return urgentAlerts(world, communities).length
    })
  },
  routes: {
    core: [
      {
        method: 'GET',
        path,
        scheme,
        query: { Level: 'list', Stage: 'list?', MaxCount: 'number', MaxId: 'number?' },
        answer: list,
      },
      { method: 'GET', path: `${path}/Badge`, scheme, answer: badges },
      { method: 'GET', path: `${path}/{eventId}`, scheme, answer: detail },
    ],
  },
  actions: {
    raiseCommunityAlert: {
      title: '晴川苑的設備發出告警',
      inputs: {
        level: select('等級', { 1: '1 低程度', 2: '2 中程度', 3: '3 高程度', 4: '4 災難' }),
        count: { label: '幾層樓（最多 200）', initial: '1' },
      },
      run({ world, pushes, number }) {
        // Two sources have level 1; the first in the table is used.
        const source = sources.find(({ level }) => level === number('level'))
        if (!source) throw new Refusal(400000, '沒有這個等級')
        const alerts = communityAlertsIn(world)
        // Selects devices, not households, so a phone with two homes there gets one push per
        // alert.
        const residents = world.devices.filter((device) =>
          householdsOf(world, device).some(({ community }) => community === qingchuan),
        )
        // Raises one alert for each floor and stops at 200. A count of 3 gives the source's own
        // position, then 2 樓 and 3 樓.
        for (let floor = 1; floor <= Math.min(requirePositive(number('count')), 200); floor++) {
          const position = floor > 1 ? `${floor} 樓` : source.position
          // Ids continue from the samples' 1 to 15, so the first new one is 16. Paging by MaxId
          // needs them to keep rising.
          const id = alerts.length + 1
          alerts.push({ ...source, position, id, community: qingchuan, time: Date.now(), steps: [] })
          const Details = { ComId: qingchuan, TagLevel: source.level }
          const additionalData = { FeatureName: 'BA-alert', Id: id, Details }
          for (const { pushId } of residents)
            pushes.send({ title: '晴川苑', message: `${position}${source.meaning}`, additionalData }, pushId)
        }
        return '等級 3 與 4 的告警，在結案前也會出現在首頁。'
      },
    },
    handleCommunityAlert: {
      title: '管理室處理最新的未結案告警',
      inputs: { stage: select('進度', { 1: '處理中', 2: '人工結案', 3: '系統結案' }) },
      run({ world, number }) {
        const stage = number('stage')
        // Stage 0 is refused, since an open alert is one without steps.
        if (![1, 2, 3].includes(stage)) throw new Refusal(400000, '沒有這個進度')
        // The list is oldest first, so the last unfinished alert is the newest. Closing it makes
        // the next call take the one before.
        const alert = communityAlertsIn(world).findLast(isUnfinished)
        if (!alert) throw new Refusal(404000, '沒有未結案的告警')
        alert.steps.push(stepTo(stage, Date.now()))
        return `已更新「${alert.meaning}」，下拉頁面就會看到。`
      },
    },
  },
  samples: [
    { title: '社區告警', address: `/BAalertList/${qingchuan}`, as: 'yijun' },
    { title: '社區告警，沒有災難', address: `/BAalertList/${qingchuan}?tagLevel=4`, as: 'yijun' },
    { title: '告警詳情', address: `/BAalertDetail/${qingchuan}/3`, as: 'yijun' },
    { title: '告警詳情，還沒有處理', address: `/BAalertDetail/${qingchuan}/13`, as: 'yijun' },
    { title: '告警詳情，處理進度 0 筆', address: `/BAalertDetail/${qingchuan}/${alertWithEmptyHistory}`, as: 'yijun' },
  ],
} satisfies Area
