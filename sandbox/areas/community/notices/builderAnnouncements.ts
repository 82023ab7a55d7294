/*
 * Supplies the sample announcements of the builder, the types they refer to and the reception
 * centre's ids. The list starts with the handwritten seeds of one community and ends with the
 * generated club programme of the reception centre, both newest first. Times are given as days
 * back. Readers filter this list by community and keep its order, so a new entry has to be put
 * where it should show.
 */
import { defineData } from '../../../area.ts'
import { picturePath } from '../../../world/servicePictures.ts'
import { inDays } from '../../../world/time.ts'
import type { Readable } from './readers.ts'

/** The reception centre of the builder's club, and the household of those who wait there. */
export const [reception, lobby] = ['23060102', 7300]

/**
 * Announcements refer to these by id. No sample uses type 3, the one that is switched off.
 */
export const builderTypes = [
  { id: 1, name: '保固維修', isOn: true },
  { id: 2, name: '住戶活動', isOn: true },
  { id: 3, name: '交屋資訊', isOn: false },
  { id: 4, name: '工程進度', isOn: true },
]

export interface BuilderAnnouncement extends Readable {
  id: number
  community: string
  type: number
  time: number
  title: string
  html: string
  /**
   * Passed on to the phone as it is stored, number or string; an unset value is sent as 0.
   */
  pinned?: number | string
  files?: string[]
  isWithdrawn?: boolean
}

const inspection = `<p>交屋滿一年，禾森將到府進行免費的保固健檢，每戶約 40 分鐘。</p>
  <ul><li>門窗五金與矽利康</li><li>浴室與陽台排水</li><li>牆面與地磚</li></ul>
  <p>保固範圍請見附件，或參考<a href="https://hesen.example/warranty">保固說明</a>。</p>`

// prettier-ignore
const seeds: [daysAgo: number, type: number, title: string, text: string, more?: Partial<BuilderAnnouncement>][] = [
  [2, 1, '週年保固健檢開放預約', '', { html: inspection, pinned: '1', unreadFor: [307, 901], files: [picturePath('paint', 1), picturePath('faucet', 2), '/builder/warranty.pdf'] }],
  [4, 2, '親子植樹日報名', '一起在中庭種下一棵小樹，名額 20 組。', { unreadFor: [307, 901], files: [picturePath('plant', 1)] }],
  [7, 2, '住戶攝影比賽（延期）', '', { isWithdrawn: true }],
  [12, 1, '雨季前的窗框檢查', '若發現滲水痕跡，請拍照並使用線上報修。'],
  [20, 1, '全熱交換器濾網更換提醒', '建議每六個月更換一次，濾網可至管理室購買。'],
  [33, 2, '屋頂農園認養開始', '每戶可認養一格，期間為半年。'],
  [45, 1, '外牆清洗通知', '清洗期間請關好窗戶並拉上窗簾。'],
  [60, 1, '木地板保養小知識', '請用擰乾的拖把清潔，避免積水。'],
  [78, 2, '住戶講座：居家收納', '週六下午兩點在會館舉行，免費參加。'],
  [95, 1, '電子鎖電池更換說明', '出現低電量提示音時，請更換四顆鹼性電池。'],
  [120, 1, '售後服務專線時間調整', '服務時間改為週一至週六 9 點至 18 點。'],
  [150, 2, '入厝茶會花絮', '謝謝每一位到場的新鄰居。'],
  [200, 1, '公設點交完成', '公共設施已點交給管理委員會。'],
]

/**
 * Picked by daysAgo % 7, so the events of today and of seven days ago have the same title.
 */
const dailyEvents = ['晨間太極', '書法班', '經典電影欣賞', '手沖咖啡教室', '園藝時光', '合唱團練唱', '健康講座']

/** One for each day, so that a newcomer has more than 99 unread. */
const clubProgramme = () =>
  Array.from({ length: 105 }, (_, daysAgo): BuilderAnnouncement => ({
    id: 6001 + daysAgo,
    community: reception,
    type: 2,
    time: inDays(-daysAgo),
    title: `今日會館活動：${dailyEvents[daysAgo % dailyEvents.length]}`,
    html: '<p>上午十點在一樓交誼廳舉行，不必報名。</p>',
    unreadFor: [lobby],
  }))

/**
 * The fields in more are spread last and win over the defaults, so the first seed's own html
 * replaces the empty paragraph. Seeds get the ids 7101 to 7113, the club programme 6001 to 6105,
 * so the two ranges don't meet.
 */
export const builderAnnouncementsIn = defineData(() => [
  ...seeds.map(([daysAgo, type, title, text, more], index): BuilderAnnouncement => ({
    id: 7101 + index,
    community: '21090302',
    time: inDays(-daysAgo),
    html: `<p>${text}</p>`,
    unreadFor: [],
    type,
    title,
    ...more,
  })),
  ...clubProgramme(),
])
