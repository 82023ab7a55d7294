/*
 * Feeds the alarm and weather warning parts of the home page. Alarms are read from the world's
 * open household alarms and urgent community alerts, and for each of the two groups only the first
 * is sent, with a flag telling whether more exist. Forecasts are fixed texts and figures placed on
 * the current clock; they are sent only after the setForecasts action has switched them on for the
 * world.
 */
import { defineData, type Action, type Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { communitiesOf } from '../../world/devices.ts'
import { openAlarmsOf } from '../../world/indoorUnits.ts'
import { zonedText } from '../../world/time.ts'
import type { World } from '../../world/world.ts'
import { findHousehold } from '../community/office.ts'
import { stageOf, urgentAlerts } from '../community/notices/communityAlerts.ts'
import { homePicturePath } from './homePictures.ts'

const minute = 60_000

const forecastChoices = { none: '沒有', both: '大雨與高溫' }

/**
 * Holds a key of forecastChoices. It starts at none, so no forecast is sent until the action
 * changes it.
 */
const current = defineData(() => ({ forecasts: 'none' }))

const setForecasts: Action = {
  title: '災防預警',
  inputs: {
    state: {
      label: '狀態',
      options: () => Object.entries(forecastChoices).map(([value, label]) => ({ value, label })),
    },
  },
  run({ world, text }) {
    // Object.hasOwn admits only the listed keys; a plain `in` test would also accept inherited
    // names such as toString.
    if (!Object.hasOwn(forecastChoices, text('state'))) throw new Refusal(400000, '沒有這個狀態')
    current(world).forecasts = text('state')
    return '下拉首頁就會更新；手機已收到的預警會保留到有效時間。'
  },
}

/**
 * Takes the first alarm in the order openAlarmsOf() gives; the rest only decide
 * HasMoreThanOneEvent. Without an alarm the object is still sent, with a null Event, so both
 * outcomes have the same shape.
 */
function householdAlarms(world: World, households: number[]) {
  const [alarm, ...others] = openAlarmsOf(world, households)
  if (!alarm) return { HasMoreThanOneEvent: false, Event: null }
  const { household, community } = findHousehold(world, alarm.household)
  return {
    HasMoreThanOneEvent: others.length > 0,
    Event: {
      CommunityId: community.id,
      CommunityName: community.name,
      TabletId: household.id,
      TabletNote: household.note,
      TagName: alarm.name,
      TagLevel: alarm.level,
      CreatedTime: zonedText(alarm.time),
    },
  }
}

/**
 * The counterpart of householdAlarms() for shared facilities, with the same outer shape. Here the
 * event also carries its own id and its current stage, and CommunityName is undefined if the
 * community is not in the world.
 */
function communityAlarms(world: World, communities: string[]) {
  const [alert, ...others] = urgentAlerts(world, communities)
  if (!alert) return { HasMoreThanOneEvent: false, Event: null }
  return {
    HasMoreThanOneEvent: others.length > 0,
    Event: {
      Id: alert.id,
      CommunityId: alert.community,
      CommunityName: world.communities.find(({ id }) => id === alert.community)?.name,
      AssetPosition: alert.position,
      TagMean: alert.meaning,
      TagLevel: alert.level,
      CurrentStageType: stageOf(alert),
      CreatedTime: zonedText(alert.time),
    },
  }
}

/**
 * The two halves are scoped differently: the first by the device's households, the second by the
 * communities derived from the device.
 */
const alarms = ({ world, device }: Request) => ({
  PrivateBAAlert: householdAlarms(world, device.households),
  PublicBAAlert: communityAlarms(world, communitiesOf(world, device)),
})

/**
 * Returns null both for an unknown community and while forecasts are off. Otherwise the warning
 * expires 360 minutes from now, six hours, which matches the six hourly values in each chart.
 */
function forecasts({ world, text, fileUrl }: Request) {
  const community = world.communities.find(({ id }) => id === text('communityId'))
  if (!community || current(world).forecasts === 'none') return null
  // One value an hour, starting with the current hour on the host's local clock. At 22 the six
  // labels run 22, 23, 0, 1, 2, 3. The largest rain value, 52, is at step 3, in keeping with the
  // text that promises the peak in three hours.
  const hourly = (values: number[]) =>
    values.map((value, step) => ({ time: `${(new Date().getHours() + step) % 24}時`, value }))
  // Colours go by position, mildest first, so steps must be given in rising order. There are three
  // colours; a fourth step would get undefined.
  const scale = (...steps: [number, string][]) =>
    steps.map(([value, label], step) => ({ value, label, color: ['#8fb6e2', '#fcbb5d', '#ff773d'][step] }))
  const logo = fileUrl('/home/weather-station.png')
  return {
    communityId: community.id,
    communityName: community.name,
    expiredTime: zonedText(Date.now() + 360 * minute),
    forecasts: [
      {
        type: 'rain',
        icon: fileUrl(homePicturePath('umbrella', 'icon')),
        cardTitle: '大雨特報',
        dovoContent: '三小時後雨勢最大，記得收衣服、關窗。',
        cardContent: '對流雲系發展旺盛，社區附近將有短時強降雨。請清理陽台排水孔，並留意地下停車場積水。',
        title: '時雨量',
        unit: '毫米',
        logo,
        tick: scale([0, '有雨'], [20, '較大雨勢'], [40, '大雨']),
        data: hourly([4, 12, 28, 52, 36, 10]),
      },
      {
        type: 'heat',
        icon: fileUrl(homePicturePath('sun', 'icon')),
        cardTitle: '高溫提醒',
        dovoContent: '體感溫度偏高，請多喝水。',
        cardContent: '天氣悶熱，請減少戶外活動，並多關心家中的長輩與幼童。',
        title: '體感溫度',
        unit: '°C',
        logo,
        tick: scale([30, '悶熱'], [34, '注意'], [37, '警戒']),
        data: hourly([33, 36, 38, 35, 31, 29]),
      },
    ],
  }
}

export default {
  title: '首頁：告警',
  routes: {
    core: [
      { method: 'GET', path: '/v4/BAAlert/HomePage/Event/HotUnfinished', scheme: 'CommunityUser', answer: alarms },
      {
        method: 'GET',
        path: '/v4.8/DisasterForecast/forecasts/{communityId}',
        scheme: 'CommunityUserToken',
        answer: forecasts,
      },
    ],
  },
  actions: { setForecasts },
} satisfies Area
