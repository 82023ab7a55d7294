/*
 * Keeps the residents' feedback cases and lets the office answer them. The handlers, the badge
 * counter and the action work on the same array from casesIn and change its cases in place. A new
 * case goes to the front of that array, so both paging and the search for an open case start with
 * the latest one. An answer sets reply and isUnread together, which raises the badge count, and
 * opening the case in detail clears the flag again.
 */
import { defineData, type Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { isRecord } from '../../../fields.ts'
import { pdf } from '../../../files.ts'
import { badgeCountersIn } from '../../../world/badges.ts'
import { createPerson } from '../../../world/people.ts'
import { picturePath } from '../../../world/servicePictures.ts'
import { inDays } from '../../../world/time.ts'
import { minuteText, type World } from '../../../world/world.ts'
import welcome from '../../../welcome.json' with { type: 'json' }
import { notifyHousehold, ownHouseholds } from '../office.ts'
import { pageOf } from './readers.ts'

/** One of the communities for which the app hides home repairs. */
const withoutRepairs = '16051002'
/**
 * A type number is an index into this array, so the order must stay as it is: 3 is '居家報修'. The
 * length also sets which types create accepts, so a name added here becomes a type that residents
 * can submit.
 */
const typeNames = ['其他', '公設問題', '檢舉申訴', '居家報修', 'App問題與建議']
/** A type that only the office can choose, and that the app doesn't know. */
const parking = { id: 9, name: '停車管理' }
/** Undefined where the office hasn't set one. The app then allows one photo. */
const photoLimitOf = (community: string) => (community === withoutRepairs ? undefined : 3)

/**
 * Type is an index into typeNames or parking.id, and time is in milliseconds like Date.now().
 * Cases are mutable: detail and answerFeedback write to them directly.
 */
interface Case {
  id: number
  household: number
  type: number
  text: string
  time: number
  /** Paths on the file host, or the URLs of uploads. */
  photos?: string[]
  reply?: { text: string; time: number }
  replyFiles?: string[]
  /**
   * Concerns the reply, not the case. Where it is missing, an answered case counts as read.
   */
  isUnread?: boolean
}

// prettier-ignore
const seeds: [daysAgo: number, type: number, text: string, reply?: string, more?: Partial<Case>][] = [
  [0.2, 2, '最近晚上常有機車停在車道出口，轉彎時看不到來車。'],
  [2, 1, '三樓韻律教室靠窗的燈不亮，晚上上課有點暗。', '燈管已經換好了，附上完工照片與維修單，謝謝您的通報！', { photos: [picturePath('bulb', 2)], replyFiles: [picturePath('bulb', 1), '/feedback/repair.pdf'], isUnread: true }],
  [9, 3, '對講機話筒沒有聲音，已經一週了。', '廠商已到府更換話筒，如果還有問題請再告訴我們。'],
  [15, 0, '建議中庭多放兩張長椅，長輩散步時可以休息。', '已列入下次管委會議程，請見附件。', { replyFiles: ['/feedback/agenda.pdf'] }],
  [22, 4, '希望包裹通知可以顯示寄件人。', '謝謝您的建議，已經轉給 Dovrin 團隊。'],
  [30, 1, 'B 棟電梯的 12 樓按鈕不太靈敏。', '按鈕已於保養時更換。'],
  [41, 2, '樓梯間常有菸味。', '已張貼公告並加強巡邏。'],
  [55, 3, '陽台排水很慢，下大雨會積水。', '公共排水管已經疏通。'],
  [70, 0, '可以辦一場二手市集嗎？', '好主意！活動委員正在規劃。'],
  [86, 1, '健身房的飲水機出水很小。', '濾心已經更換。'],
  [100, 2, '回收室的紙箱沒有拆平，走道都被擋住了。', '已在回收室加上說明與美工刀。'],
  [130, 1, '地下室 B2 的指示燈一直閃。', '已經修好了。'],
  [3, 1, '大廳的自動門關得太快。', '已經調慢關門速度。', { household: 1601 }],
  [8, 3, '浴室的抽風機有異音。', undefined, { household: 1601 }],
  [20, parking.id, '我的車位常被訪客佔用。', '已在車位加裝告示牌。', { household: 1601 }],
]

/**
 * Ids follow the seed order from 3301, so the second seed is 3302, which a sample address below
 * relies on; add new seeds at the end. The rest of the seed is spread last so that it can replace
 * the default household 1203. A reply is dated 0.9 days after its case: a case from 2 days ago is
 * answered 1.1 days ago. A seed younger than 0.9 days therefore can't have a reply without dating
 * it in the future.
 */
const casesIn = defineData(() =>
  seeds.map(([daysAgo, type, text, reply, more], index): Case => ({
    id: 3301 + index,
    household: 1203,
    type,
    text,
    time: inDays(-daysAgo),
    reply: reply ? { text: reply, time: inDays(0.9 - daysAgo) } : undefined,
    ...more,
  })),
)

/**
 * A missing time becomes an empty string, which is how a case without a reply shows in both the
 * list and the detail.
 */
const timeText = (time?: number) => (time ? minuteText(time) : '')

/**
 * Cases are filtered by household before pageOf cuts the page, so Offset counts the caller's own
 * cases and not those of other households.
 */
function list(request: Request) {
  const own = ownHouseholds(request)
  const cases = casesIn(request.world).filter(({ household }) => own.includes(household))
  // IsRead is false both for an unread reply and for no reply at all; the empty ReplyAtStr tells
  // the second from the first.
  return pageOf(cases, request).map(({ id, text, type, time, reply, isUnread }) => ({
    Id: id,
    Content: text,
    TypeId: type,
    CreateAtStr: timeText(time),
    ReplyAtStr: timeText(reply?.time),
    IsRead: !!reply && !isUnread,
  }))
}

/**
 * Ids are compared as text because the query value is read as text. The lookup also demands that
 * the case belongs to one of the device's households.
 */
function detail({ world, device, text, fileUrl }: Request) {
  const found = casesIn(world).find(
    ({ id, household }) => String(id) === text('id') && device.households.includes(household),
  )
  // An unknown id and a case of another household get the same refusal, so the answer doesn't
  // reveal that the case exists.
  if (!found) throw new Refusal(404001, '找不到這筆意見')
  // This writes to the stored case, so the badge counter in seed no longer counts it and the next
  // list shows it as read.
  found.isUnread = false
  // Seeded paths start with a slash where they need fileUrl, while uploads are stored as finished
  // URLs and pass unchanged. '/feedback/repair.pdf' gets FileType 2, and a path without that
  // ending gets 1. A missing list becomes null, but an empty one stays an empty array.
  const fileInfo = (paths?: string[]) =>
    paths?.map((path) => ({
      FileType: path.endsWith('.pdf') ? 2 : 1,
      Url: path.startsWith('/') ? fileUrl(path) : path,
    })) ?? null
  // The parking type has to be checked first, as its id 9 lies outside typeNames and would give
  // undefined.
  return {
    Type: found.type === parking.id ? parking.name : typeNames[found.type],
    Content: found.text,
    CreateAtStr: timeText(found.time),
    FileInfo: fileInfo(found.photos),
    ReplyName: found.reply ? '管理中心 周總幹事' : '',
    ReplyContent: found.reply?.text ?? '',
    ReplyAtStr: timeText(found.reply?.time),
    ReplyFileInfo: fileInfo(found.replyFiles),
  }
}

/**
 * The checks come before the insertion, so a refused request leaves the cases untouched. The case
 * belongs to the first of the caller's households, or to 0 if that list is empty.
 */
function create(request: Request) {
  const { world, text, number, value } = request
  const [household = 0] = ownHouseholds(request)
  // The cast proves nothing about the entries, so each is tested here. One entry with another
  // FileType or without a text Url refuses the whole request.
  const photos = (value('Files') as unknown[]).map((file) => {
    if (!isRecord(file) || file.FileType !== 1 || typeof file.Url !== 'string')
      throw new Refusal(400000, '附檔格式錯誤')
    return file.Url
  })
  // The lookup doubles as a range check: 5, -1 and the office's 9 all find no name and are
  // refused.
  if (!typeNames[number('Type')]) throw new Refusal(400000, '沒有這個類別')
  // Exactly 500 characters still pass. Where photoLimitOf gives undefined the limit falls back to
  // 1, so a second photo is refused there, while other communities can send three.
  if (text('Content').length > 500 || photos.length > (photoLimitOf(text('ComId')) ?? 1))
    throw new Refusal(400000, '內容或照片超過上限')
  const cases = casesIn(world)
  // The id is worked out before the case is added: with the 15 seeds the first new one is 3316.
  // This stays unique as long as cases are never removed. Adding at the front keeps the latest
  // case first.
  cases.unshift({
    id: 3301 + cases.length,
    household,
    type: number('Type'),
    text: text('Content'),
    time: Date.now(),
    photos,
  })
}

/**
 * The household id 1601 must match the seeds above, and its resident 'guohua' must match the id of
 * the person created below; otherwise these cases have no one to show them to.
 */
function seed(world: World) {
  badgeCountersIn(world).set(
    33,
    (own) => casesIn(world).filter(({ household, isUnread }) => isUnread && own.includes(household)).length,
  )
  world.communities.push({
    id: withoutRepairs,
    name: '松濤園',
    city: '臺北市',
    area: '內湖區',
    road: '成功路四段 61 號',
    postalCode: '114',
    cityRegionId: 1,
    areaRegionId: 32,
    tel: '02-27900061',
    latitude: 25.0838,
    longitude: 121.5925,
    tools: { 46: 0, 33: 0 },
    wishes: {},
  })
  world.households.push({ id: 1601, community: withoutRepairs, note: '16 樓之 1', residents: ['guohua'] })
  const about = '會員，社區不受理居家報修，也被停用了留言功能'
  world.people.push(
    createPerson({
      id: 'guohua',
      name: '吳國華',
      about,
      phone: '0918160510',
      password: welcome.password,
      referralCode: 'GH1605',
    }),
  )
}

const scheme = 'CommunityUser'

export default {
  title: '意見反映',
  seed,
  files: {
    '/feedback/agenda.pdf': pdf('管理委員會議程', ['一、中庭增設長椅案。', '二、臨時動議。']),
    '/feedback/repair.pdf': pdf('維修單', ['地點：三樓韻律教室', '項目：更換 LED 燈管兩支']),
  },
  routes: {
    core: [
      {
        method: 'GET',
        path: '/v3.2/Feedback/List',
        scheme,
        query: { ComId: 'text', Offset: 'number', MaxCount: 'number' },
        answer: list,
      },
      { method: 'GET', path: '/v3.2/Feedback/Detail', scheme, query: { id: 'id' }, answer: detail },
      {
        method: 'GET',
        path: '/v3.2/Feedback/FileLimited',
        scheme,
        query: { comId: 'text' },
        answer({ text }) {
          const Limited = photoLimitOf(text('comId'))
          // Without a set limit the answer is an empty list, not a limit of 1; the fallback to one
          // photo is applied separately in create.
          return Limited ? [{ FileType: 1, Limited }] : []
        },
      },
      {
        method: 'POST',
        path: '/v3.2/Feedback/UploadFile',
        scheme,
        body: { File: 'file', ComId: 'text' },
        answer: ({ saveFile }) => saveFile('File'),
      },
      {
        method: 'POST',
        path: '/v3.2/Feedback/Create',
        scheme,
        body: { Type: 'number', Content: 'text', Files: 'list', ComId: 'text' },
        answer: create,
      },
    ],
  },
  actions: {
    answerFeedback: {
      title: '管理室回覆最新一筆還沒回覆的意見',
      inputs: { message: { label: '回覆', initial: '謝謝您的通報，我們今天就會處理。' } },
      run({ world, pushes, text }) {
        // The search runs from the front, so a newly created case comes first. In the seeds it
        // finds 3301, and once that is answered, 3314.
        const open = casesIn(world).find(({ reply }) => !reply)
        if (!open) throw new Refusal(404000, '所有意見都回覆過了')
        // Both fields are set on the stored case itself. Without isUnread the reply would count as
        // read at once and the badge wouldn't change.
        Object.assign(open, { reply: { text: text('message'), time: Date.now() }, isUnread: true })
        notifyHousehold({ world, pushes }, open.household, {
          message: '管理室回覆了您的意見',
          FeatureName: 'feedback',
          Id: open.id,
        })
        return `已回覆「${open.text}」`
      },
    },
  },
  samples: [
    { title: '意見反映', address: '/feedback/feedbackList/18030501', as: 'yijun' },
    { title: '意見反映，還沒有意見', address: '/feedback/feedbackList/21090302', as: 'yijun' },
    {
      title: '意見反映，不受理居家報修的社區，有一筆不明類別',
      address: `/feedback/feedbackList/${withoutRepairs}`,
      as: 'guohua',
    },
    { title: '填寫意見', address: '/feedback/feedbackAdd/18030501', as: 'yijun' },
    { title: '填寫意見，社區沒有設定照片上限', address: `/feedback/feedbackAdd/${withoutRepairs}`, as: 'guohua' },
    { title: '意見內容，已回覆', address: '/feedback/feedbackDetail/3302/18030501', as: 'yijun' },
    { title: '意見內容，尚未回覆', address: '/feedback/feedbackDetail/3301/18030501', as: 'yijun' },
  ],
} satisfies Area
