/*
 * Builds the sample messages of the message box and adds pushes to them later. Tables of short
 * rows become full messages in `createMessages`, which merges them, sorts them by time and numbers
 * them from the newest down. `keepPush` then works on such a list in place: it puts a new message
 * at the front and returns the push with that message's id in it. Both keep the list newest first,
 * with the newest message holding the highest id.
 */
import { colours, draw } from '../ads.ts'
import { inDays, onDay } from './time.ts'

/** The lists of the message box: personal notices, news of the platform, and what neighbours shared. */
export type Box = 'Notices' | 'News' | 'Sharings'

export interface Message {
  id: number
  box: Box
  /** Id of a person; none when it went to everybody. */
  to?: string
  /** Code of the only phone that got it. */
  phone?: string
  /**
   * In milliseconds, like `Date.now()`; `createMessages` sorts by it.
   */
  pushedAt: number
  title: string
  body: string
  /** What a tap opens. */
  data: { FeatureName: string; Details?: Record<string, unknown>; [field: string]: unknown } | null
  files: object[]
  /** Codes of phones. Messages from before yesterday count as read everywhere, unless they are kept unread. */
  readOn: string[]
  keptUnread?: boolean
  removedOn: string[]
}

/**
 * The positions matter, as `createMessages` takes the rows apart by place. A row that stops after
 * the body gets `data: null`, so a tap has nothing to open.
 */
type Row = [pushedAt: number, title: string, body: string, FeatureName?: string, Details?: Record<string, unknown>]

/**
 * The sign is turned round because `inDays` counts forward: `hoursAgo(9)` asks for -0.375 days.
 */
const hoursAgo = (hours: number) => inDays(-hours / 24)
const ComId = '18030501'

/**
 * A function rather than a constant, so that the times are worked out anew for each call of
 * `createMessages` and not once when the module loads.
 */
const notices = (): Row[] => [
  [hoursAgo(1), '您有新的包裹', '包裹已送達管理室，請攜帶證件領取。', 'postal', { ComId, tab: 'A' }],
  [hoursAgo(5), '管理費帳單已開立', '晴川苑 B 棟 12 樓之 3 的本期管理費可以繳費了。', 'Bill', { ComId }],
  [hoursAgo(20), '管理室留言', '您寄放的鑰匙已由張志豪先生取回。', 'CommunityPushNotification', { ComId }],
  [onDay(-2, '13:20'), '訪客即將到訪', '陳先生預計下午三點抵達。', 'Guest', { CommunityId: ComId }],
  [onDay(-3, '20:46'), '預約成功', '健身房的預約已經成立，記得準時使用。', 'Res', { ComId }],
  [onDay(-5, '09:00'), '投票開始了', '「中庭是否增設兒童遊具」正在投票，歡迎表達意見。', 'vote', { ComId }],
  [onDay(-8, '16:38'), '充電完成', '您的愛車已經充飽，請盡快移車，謝謝。', 'EVCharging'],
  [onDay(-12, '11:15'), '優惠券快到期了', '您有一張居家清潔優惠券將在三天後到期。', 'myTickets'],
  [onDay(-18, '08:30'), '社區點數入帳', '本月的社區點數 300 點已經入帳。', 'communityPoint', { TabletId: 1203 }],
  [onDay(-25, '10:00'), '瓦斯抄表', '本期抄表開始了，請在月底前回報度數。', 'Gas', { ComId }],
  [onDay(-33, '18:52'), '寄放物品已被領取', '您寄放的紙袋已由收件人領取。', 'Col', { ComId, tab: 'C' }],
  [onDay(-47, '15:07'), '戶別已開通', '青禾居 C 棟 3 樓之 7 已在您的手機開通。', 'tabletRegisterNotice'],
  [
    onDay(-48, '21:24'),
    '充電樁空出來了',
    'B2 的公用充電樁現在可以使用。',
    'EVCharging',
    { Type: 'AvailableNotification', ComId },
  ],
  [
    onDay(-49, '00:02'),
    '排程充電失敗',
    '請檢查充電槍。',
    'EVCharging',
    { Type: 'ScheduleStartFailed', ScheduleId: 510 },
  ],
  [
    onDay(-50, '14:33'),
    '新的聊聊訊息',
    '水電師傅回覆了您的問題，快去看看。',
    'ChatRoom',
    { roomId: 'vendor-403-yijun', Service: 'EcConsultation' },
  ],
  [
    onDay(-52, '12:05'),
    '會員專屬講座',
    '收納師教您整理玄關，名額有限。',
    'infobip',
    { WebViewUrl: '/hosts/storefront/home/' },
  ],
  [onDay(-55, '20:10'), '颱風停班停課', '明天停止上班上課，請關好門窗，移開陽台的盆栽。'],
  [onDay(-58, '17:41'), '您有新的包裹', '冷藏包裹已送達管理室，請今天領取。', 'postal', { ComId, tab: 'A' }],
  [onDay(-60, '09:12'), '充電帳單已開立', '昨天的充電費可以繳費了。', 'EVCharging', { OrderId: 7114 }],
  [onDay(-61, '10:26'), '裝潢公告', '14 樓之 1 下週開始裝潢，施工時間為平日九點到五點。', 'Ann'],
  [onDay(-64, '15:50'), '住戶規約更新', '寵物飼養辦法已經更新，請撥空閱讀。', 'rulesDetail'],
  [onDay(-68, '11:38'), '管理室回覆了您的意見', '地下室的照明已經改為感應式。', 'feedback', { ComId }],
  [onDay(-73, '16:04'), '訂單完成', '您的居家清潔已經完成，歡迎留下評價。', 'serviceOrderDetail', { orderId: 46_102 }],
  [onDay(-79, '21:03'), '訪客已離開', '陳先生已於晚上九點離開社區。', 'Guest', { CommunityId: ComId }],
]

/** Somebody who never opens the message box. */
const ignored = () =>
  Array.from({ length: 120 }, (_, index): Row => [
    hoursAgo(12 + index * 16),
    '您有新的包裹',
    `第 ${120 - index} 件包裹已送達管理室，請攜帶證件領取。`,
    'postal',
    { ComId, tab: 'A' },
  ])

const coin = '<circle cx="50" cy="50" r="30" fill="#fcbb5d"/><circle cx="50" cy="50" r="20" fill="#ff773d"/>'
/**
 * Drawn once on loading; the news rows that show it share the same URL.
 */
const imageUrl = draw({ title: '', line: '', ground: colours.amber, drawing: coin }, 64, 64)

/**
 * In rows with the feature `Default`, the target can sit one level deeper, as a second
 * `FeatureName` within the details. The outer one stays `Default` in the finished message.
 */
const news = (): Row[] => [
  [hoursAgo(9), '週末天天玩，點數等你拿', '到遊戲中心刮一張，看看今天的手氣。', 'game', { imageUrl }],
  [onDay(-6, '12:30'), '點數可以折抵訂單了', '預約居家服務時，可以用 Mobbo幣折抵金額。', 'myBonus', { tab: 0 }],
  [onDay(-8, '16:38'), '社區行事曆上線了', '社區的大小事，現在都能在行事曆上看到。', 'Default', { FeatureName: 'Cal' }],
  [
    onDay(-12, '11:15'),
    '居家清潔現折 300 元',
    '第一次預約的住戶都有優惠。',
    'Default',
    {
      FeatureName: 'LS_A_Intro',
      s_id: 101,
      referrer: '%E5%91%A8%E7%AE%A1%E7%90%86%E5%93%A1',
      channel: 'news',
      imageUrl,
    },
  ],
  [onDay(-16, '10:15'), '敬請期待', '新功能即將推出，請先更新 App。', 'Default', { FeatureName: 'hologram' }],
  [onDay(-23, '09:30'), '謝謝您與我們同行', '祝您和家人平安順心。', 'Default'],
  [onDay(-30, '06:00'), '系統維護完成', '所有服務都已恢復正常，謝謝您的耐心等候。', 'index'],
]

const sharings = (): Row[] => [
  [onDay(-4, '19:20'), '社區故事', '住戶一起把屋頂變成菜園，看看他們怎麼做。', 'Comm', { tab: 0 }],
]

const voice = { Url: '', MimeType: 'audio/m4a', Metadata: { Duration: '00:02' } }

/** The newest first, as the lists show them. */
export function createMessages() {
  // Without `to`, a message is for everybody, which is how the news and the sharings are written.
  // The arrays are created per message, so marking one as read or removed doesn't touch another.
  const write = (rows: Row[], box: Box, to?: string, keptUnread?: boolean) =>
    rows.map(([pushedAt, title, body, FeatureName, Details]): Omit<Message, 'id'> => ({
      box,
      to,
      keptUnread,
      pushedAt,
      title,
      body,
      data: FeatureName === undefined ? null : { FeatureName, Details },
      files: FeatureName === 'CommunityPushNotification' ? [voice] : [],
      readOn: [],
      removedOn: [],
    }))
  // Ids are given after sorting, so they fall with age: the newest of the 152 messages gets 1000
  // and the oldest 849. The sort is stable, so where a notice and a news item have the same time,
  // such as day -8 at 16:38, the notice stays ahead because it was listed first.
  return [
    ...write(notices(), 'Notices', 'yijun'),
    ...write(ignored(), 'Notices', 'jiahao', true),
    ...write(news(), 'News'),
    ...write(sharings(), 'Sharings'),
  ]
    .sort((a, b) => b.pushedAt - a.pushedAt)
    .map((message, index): Message => ({ id: 1000 - index, ...message }))
}

/**
 * Lets the caller read fields without checking first: null, undefined and plain values such as
 * strings turn into an empty object.
 */
const record = (value: unknown) =>
  typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {}

/** A push about a feature also lands in the message box, and names its message there. */
export function keepPush<Push extends object>(messages: Message[], push: Push, phone?: string): Push {
  // The defaults stand in for missing fields, so a push without a title is kept with an empty one.
  const { title = '', message = '', additionalData } = push as Record<string, unknown>
  const data = record(additionalData)
  // Such a push is returned as the same object and the list stays as it was. The test for
  // `NotificationId` also means that a push which has been through here once doesn't get a second
  // message.
  if (typeof data.FeatureName !== 'string' || data.NotificationId !== undefined) return push
  // Taken from the highest id in the list, wherever it stands; after a fresh `createMessages` that
  // gives 1001. The list must not be empty, since `Math.max()` of nothing is `-Infinity`.
  const id = Math.max(...messages.map((known) => known.id)) + 1
  // Put at the front to keep the newest first. The push's fields land directly in `data`, not
  // under `Details` as in the sample rows. `FeatureName` is repeated after the spread because only
  // there does its type count as a string.
  messages.unshift({
    id,
    box: data.FeatureName === 'Default' ? 'News' : 'Notices',
    phone,
    pushedAt: Date.now(),
    title: String(title),
    body: String(message),
    data: { ...data, FeatureName: data.FeatureName },
    files: [],
    readOn: [],
    removedOn: [],
  })
  // A copy, so the caller's push stays unchanged and the id is found only in the returned one. The
  // stored message's `data` doesn't contain it.
  return { ...push, additionalData: { ...data, NotificationId: id } }
}
