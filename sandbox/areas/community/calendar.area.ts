/*
 * Builds calendar events around the current day, so there is something to see whenever the sandbox
 * runs. Each sample holds its distance from today in days. On a request eventsOfYear turns that
 * into a date, fills in the defaults, and keeps the events of the device's communities in the year
 * asked for.
 */
import type { Area } from '../../area.ts'
import type { Request } from '../../endpoint.ts'
import { pdf } from '../../files.ts'
import { communitiesOf } from '../../world/devices.ts'
import { inDays } from '../../world/time.ts'
import { dateText } from '../../world/world.ts'

/**
 * The community of a sample that names none.
 */
const qingchuan = '18030501'
const qinghe = '21090302'

/**
 * The first sample takes its files from these keys, so a PDF added here is attached to it as well.
 */
const files = {
  '/calendar/agenda.pdf': pdf('管委會例會議程', ['一、上月收支報告', '二、電梯更新工程報價', '三、臨時動議']),
  '/calendar/quotes.pdf': pdf('電梯更新工程報價比較', ['甲廠商：186 萬元，工期 45 天', '乙廠商：172 萬元，工期 60 天']),
}

interface SampleEvent {
  /** From today. */
  days: number
  /**
   * null is passed on as it is, so the calendar also gets an event without a title.
   */
  title: string | null
  type: number
  /**
   * Start and end, padded to two digits because they are sorted as text. Left out, both become
   * empty.
   */
  times?: [string, string]
  community?: string
  loc?: string
  desc?: string
  color?: string
  files?: string[]
}

/**
 * The last entry makes two events for each of six distances: -90 gives maintenance at -90 days and
 * disinfection at -85, the latter in the other community.
 */
const events: SampleEvent[] = [
  {
    days: 0,
    title: '管委會例會',
    type: 0,
    times: ['19:30', '21:00'],
    loc: '一樓交誼廳',
    desc: '歡迎住戶列席旁聽。\n本次將討論電梯更新工程。',
    files: Object.keys(files),
  },
  { days: 0, title: '中庭園藝修剪', type: 1, times: ['09:00', '12:00'], loc: '中庭花園' },
  { days: 0, title: '親子烘焙課', type: 3, times: ['14:00', '16:00'], community: qinghe, loc: '二樓廚藝教室' },
  { days: 1, title: null, type: 0 },
  {
    days: 2,
    title: '清洗水塔，分棟停水',
    type: 4,
    times: ['09:00', '17:00'],
    desc: 'A 棟：上午 9 點至中午 12 點\nB 棟：下午 1 點至 5 點\n請提前儲水。',
  },
  { days: 3, title: '消防演練', type: 4, times: ['10:00', '11:00'], community: qinghe, loc: '社區大門' },
  { days: -4, title: '管理室休息一日', type: 2 },
  { days: -9, title: '二手市集', type: 3, times: ['13:00', '17:00'], loc: '中庭花園' },
  { days: 12, title: '社區電影夜', type: 1, times: ['19:00', '21:00'], loc: '視聽室', color: '#8e6bbf' },
  ...[-90, -60, -30, 30, 60, 90].flatMap((days): SampleEvent[] => [
    { days, title: '電梯定期保養', type: 2, times: ['10:00', '12:00'], loc: 'A、B 棟電梯' },
    { days: days + 5, title: '公共區域消毒', type: 1, times: ['08:00', '10:00'], community: qinghe },
  ]),
]

function eventsOfYear({ world, device, number, fileUrl }: Request) {
  const own = communitiesOf(world, device)
  // Filtering comes after the mapping, because the default community and the date exist only then.
  // On 20 December 2024 the sample at 30 days falls on 19 January 2025 and shows for 2025 alone.
  // Sorting is by start time only, not by date, and events without a time come first. One without
  // files gets a list holding null.
  return events
    .map(({ days, community = qingchuan, times = ['', ''], ...event }) => ({
      com_id: community,
      community: world.communities.find(({ id }) => id === community)?.name,
      title: event.title,
      start_date: dateText(inDays(days)).slice(0, 10),
      start_time: times[0],
      end_time: times[1],
      loc: event.loc ?? '',
      desc: event.desc ?? '',
      type: event.type,
      c_color: event.color ?? null,
      fileLinks: event.files?.map((path) => ({ url: fileUrl(path), extension: '.pdf' })) ?? [null],
    }))
    .filter(({ com_id, start_date }) => own.includes(com_id) && start_date.startsWith(String(number('year'))))
    .sort((a, b) => a.start_time.localeCompare(b.start_time))
}

export default {
  title: '行事曆',
  files,
  routes: {
    core: [
      {
        method: 'GET',
        path: '/Calendar/getCalendar',
        scheme: 'CommunityUser',
        query: { year: 'number' },
        answer: eventsOfYear,
      },
    ],
  },
  samples: [
    { title: '行事曆', address: '/calendar/', as: 'yijun' },
    { title: '行事曆，一個社區，立春那天', address: '/calendar/?year=2024&month=2&day=4', as: 'zhihao' },
  ],
} satisfies Area
