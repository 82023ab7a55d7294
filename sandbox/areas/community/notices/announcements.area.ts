/*
 * Supplies the sandbox's notice board from one list of announcements per world, holding community
 * notices together with official ones that have no community. Compact seed rows are expanded into
 * that list, and the list, banner, detail and lookup routes read from it. Read state is kept with
 * each entry in `unreadFor`, so opening a detail or marking everything read changes what later
 * lists and the badge counter report. The posting action appends to the same list and then sends a
 * push carrying the new id.
 */
import { defineData, type Area } from '../../../area.ts'
import { Refusal, type Request, type Route } from '../../../endpoint.ts'
import { pdf } from '../../../files.ts'
import { householdInput } from '../../../inputs.ts'
import { badgeCountersIn } from '../../../world/badges.ts'
import { householdsOf } from '../../../world/devices.ts'
import { picturePath } from '../../../world/servicePictures.ts'
import { inDays } from '../../../world/time.ts'
import { dateText, minuteText, type World } from '../../../world/world.ts'
import { findHousehold, notifyHousehold, ownHouseholds } from '../office.ts'
import { householdsIn, isUnread, markRead, pageOf, type Readable } from './readers.ts'

const [qingchuan, qinghe] = ['18030501', '21090302']
const [general, repairs, events] = [11, 12, 13]
/**
 * Sent unchanged as the answer to the type list and also searched by `typeName`, so renaming a
 * field here changes the response too.
 */
const types = [
  { Id: general, Name: '一般公告', Value: 'general' },
  { Id: repairs, Name: '維修保養', Value: 'repairs' },
  { Id: events, Name: '社區活動', Value: 'events' },
]

interface Announcement extends Readable {
  id: number
  /** None for an official one, which every community sees. */
  community?: string
  /**
   * An `Id` from `types`, or nothing for an official entry, which `typeName` then labels 官方.
   */
  type?: number
  time: number
  title: string
  html: string
  /**
   * Any non-zero number puts the entry in the top group, and the number itself goes out as
   * `IsTop`.
   */
  pinned?: number
  /**
   * Paths that `detail` turns into URLs. One ending in `.pdf` is reported as type 2, any other as
   * type 1.
   */
  files?: string[]
  /** Still listed, as when the office deletes it after the list has loaded. */
  isDeleted?: boolean
  /** Still listed, but its detail comes without a title. */
  lacksTitle?: boolean
  /** Imported from an older system: it has no `InsDate`, and never counts as read. */
  isImported?: boolean
}

/**
 * The keys must equal the paths named under `files` in the seeds, because a seed stores just the
 * path and `detail` builds the URL from it.
 */
const files = {
  '/announcements/water.pdf': pdf('水塔清洗時程表', ['A 棟：上午 9 點至中午 12 點', 'B 棟：下午 1 點至 5 點']),
  '/announcements/minutes.pdf': pdf('管理委員會會議紀錄', ['一、通過中庭照明更換案。', '二、訪客車位改為線上登記。']),
}

const waterOutage = `<p>為維護用水品質，本週六將清洗水塔，期間<b>暫停供水</b>，請提前儲水。</p>
  <ul><li>A 棟：上午 9 點至中午 12 點</li><li>B 棟：下午 1 點至 5 點</li></ul>
  <p>恢復供水後，請先放水一分鐘再使用。全年的保養日期請見<span class="v3-Link"><input type="hidden" class="path" value="app://Cal">社區行事曆</span>，儲水方法可參考<a href="https://water.example/tips" onclick="track(\`儲水須知\`)"><span>儲水須知</span></a>。</p>`

/**
 * `nowrap` on four columns keeps the table from shrinking to a narrow screen, which the wide-table
 * sample relies on. The embedded frame gives the detail page a video to lay out as well.
 */
const fireCheck = `<p>檢測期間警鈴會短暫響起，請不必驚慌。</p>
  <table border="1" cellpadding="8" style="white-space: nowrap">
    <tr><th>棟別</th><th>時間</th><th>檢測項目</th><th>需要住戶配合</th></tr>
    <tr><td>A 棟</td><td>上午 9 點至 12 點</td><td>偵煙器、灑水頭</td><td>請留一人在家</td></tr>
    <tr><td>B 棟</td><td>下午 1 點至 5 點</td><td>偵煙器、緩降機</td><td>請清空陽台</td></tr>
  </table>
  <p>也請花一分鐘複習滅火器的用法：</p>
  <iframe src="https://www.youtube.com/embed/00000000000"></iframe>`

/**
 * The links are deliberately varied: a host without a scheme, a bare mail address, a relative file
 * path and a fragment that targets the `notes` heading below. A browser would resolve the first
 * three against the current page.
 */
const gasCheck = `<p>請到<a href="www.gas.example/check">瓦斯公司網站</a>預約到府檢查，並先看過<a href="#notes">注意事項</a>。</p>
  <p>無法上網預約的住戶，請寫信到<a href="service@gas.example">客服信箱</a>，或向管理室索取<a href="forms/gas.pdf">紙本申請單</a>。</p>
  <h3 id="notes">注意事項</h3><p>檢查人員會配戴識別證，不會當場收費。</p>`

/**
 * `text` becomes a single paragraph unless `more` brings its own `html`, which is why rows with
 * prepared markup leave it empty.
 */
type Seed = [daysAgo: number, type: number | undefined, title: string, text: string, more?: Partial<Announcement>]

// prettier-ignore
const seeds: Record<string, Seed[]> = {
  [qingchuan]: [
    [1, repairs, '本週六清洗水塔，暫停供水', '', { html: waterOutage, pinned: 1, unreadFor: [1203, 801, 1204, 502], files: [picturePath('faucet', 1), picturePath('filter', 2), '/announcements/water.pdf'] }],
    [20, general, '管理室服務時間與緊急聯絡方式', '管理室每天 7 點至 22 點提供服務，夜間請按對講機的緊急鍵。', { pinned: 2 }],
    [2, general, '管理委員會會議紀錄', '本月例會通過中庭照明更換案，完整紀錄請見附件。', { unreadFor: [1203, 801, 1204, 502], files: ['/announcements/minutes.pdf'] }],
    [3, general, '中庭花圃換上新的香草植物', '歡迎大家來看看，請勿自行採摘。', { files: [picturePath('plant', 1)] }],
    [5, repairs, 'B 棟 2 號電梯定期保養', '保養時間為上午 10 點至 12 點，請改搭 1 號電梯。'],
    [6, general, '失物招領：兒童安全帽', '', { isDeleted: true }],
    [8, general, '包裹請於三天內領取', '最近包裹量大，儲藏室空間有限，謝謝您的配合。'],
    [10, repairs, '地下停車場地坪清洗', 'B1 與 B2 分兩天施作，當天請將車輛移至指定區域。'],
    [13, general, '資源回收室開放時間調整', '即日起改為每天 6 點至 23 點開放。'],
    [16, repairs, '消防設備年度檢測', '', { html: fireCheck }],
    [19, general, '寵物進出公共區域請繫牽繩', '搭乘電梯時請抱起寵物，並隨手清理排泄物。'],
    [23, general, '機車位抽籤結果', '名單已張貼於一樓大廳，請於月底前領取車位貼紙。'],
    [27, repairs, '公共區域病媒消毒', '消毒當天請關好門窗，並將寵物留在家中。'],
    [31, general, '夜間十點後請降低音量', '搬動家具或練習樂器，請盡量安排在白天。'],
    [36, general, '大型家具清運登記', '請在前一天向管理室登記，再搬至後門暫放區。'],
    [41, repairs, '車道鐵捲門馬達更換', '施工期間由保全人員引導進出，請減速慢行。'],
    [47, general, '走廊請勿堆放私人物品', '鞋櫃與腳踏車請移入室內，保持逃生通道暢通。'],
    [53, general, '門禁磁扣清查', '請帶著家中所有磁扣到管理室核對。'],
    [60, repairs, '頂樓防水工程完工', '曬衣區已恢復開放，謝謝大家的體諒。'],
    [68, general, '颱風季前請清理陽台排水孔', '也請把盆栽移到室內，以免掉落傷人。'],
    [75, general, '新任總幹事到職', '新任總幹事為周文傑先生，歡迎到管理室打聲招呼。'],
    [83, repairs, '健身房跑步機維修完成', '兩台跑步機都已更換跑帶，可以正常使用。'],
    [90, general, '上季財務收支報告', '報表已張貼於一樓公佈欄，有疑問請洽財務委員。'],
    [104, general, '外送請至大廳取餐', '為維護門禁安全，外送員不上樓。'],
    [120, repairs, '緊急發電機試運轉', '試運轉約 15 分鐘，會有些許噪音。'],
  ],
  [qinghe]: [
    [2, events, '週末中庭小農市集', '週日上午 9 點開始，記得自備購物袋。', { unreadFor: [307, 901], files: [picturePath('fruit', 1)] }],
    [12, general, '裝修施工時間提醒', '施工時間為平日 9 點至 17 點，假日請勿施工。'],
    [18, general, '瓦斯安全檢查預約', '', { html: gasCheck }],
    [25, general, '訪客車位收費調整', '自下月起，訪客車位每小時收費 30 元，當日最高 150 元。', { lacksTitle: true }],
    [400, general, '交屋後常見問題', '保固與修繕的申請方式，請洽一樓服務中心。', { isImported: true }],
  ],
  official: [
    [1, undefined, '提醒您：Dovrin 不會來電索取驗證碼', '接到可疑電話或簡訊，請先掛斷，再向客服確認。', { unreadFor: [1203, 801] }],
    [9, undefined, '管理費可以用信用卡繳了', '在管理費頁面選擇帳單，就能直接刷卡。', { unreadFor: [1203, 801] }],
    [40, undefined, '服務條款更新通知', '我們把條款寫得更好讀了，您的權益沒有改變。'],
  ],
}

/**
 * Ids come from position: 4601 plus 100 per group plus the row index, so the third Qinghe row is
 * 4601 + 100 + 2 = 4703. Integer-like keys are enumerated first and in ascending order, which
 * makes the groups 18030501, 21090302 and then `official`. The samples use these ids, so add new
 * rows at the end of a group, and keep a group to 100 rows or its ids run into the next one.
 * `more` is spread last so that it can replace the default `html` and `unreadFor`.
 */
const announcementsIn = defineData(() =>
  Object.entries(seeds).flatMap(([community, rows], group) =>
    rows.map(([daysAgo, type, title, text, more], index): Announcement => ({
      id: 4601 + group * 100 + index,
      community: community === 'official' ? undefined : community,
      time: inDays(-daysAgo),
      html: `<p>${text}</p>`,
      unreadFor: [],
      type,
      title,
      ...more,
    })),
  ),
)

const typeName = ({ type }: Announcement) => types.find(({ Id }) => Id === type)?.Name ?? '官方'

function listed(world: World, community?: string) {
  // Leaving out `community` selects the official entries, as theirs is `undefined` too. `filter`
  // also makes a new array, so the sort below doesn't reorder the stored list that other callers
  // share.
  const own = announcementsIn(world).filter((announcement) => announcement.community === community)
  // `!!` reduces the pin numbers to pinned or not, so entries pinned 1 and 2 share the top group
  // and the newer comes first.
  return own.sort((a, b) => Number(!!b.pinned) - Number(!!a.pinned) || b.time - a.time)
}

const rowOf = (announcement: Announcement, households: number[]) => ({
  Id: announcement.id,
  Title: announcement.title,
  Start: dateText(announcement.time),
  InsDate: announcement.isImported ? null : dateText(announcement.time),
  TypeName: typeName(announcement),
  IsTop: announcement.pinned ?? 0,
  AlreadyRead: !announcement.isImported && !isUnread(announcement, households),
})

/**
 * Pages what it is given, so callers have to filter and sort first; filtering afterwards would
 * leave short pages.
 */
function list(request: Request, announcements: Announcement[]) {
  const households = ownHouseholds(request)
  return { Announcements: pageOf(announcements, request).map((announcement) => rowOf(announcement, households)) }
}

function banner(request: Request) {
  const households = ownHouseholds(request)
  // The newest official entry is taken out for the banner and the unread count covers the rest.
  // With the seeds, household 1203 has two unread official entries, so the count is 1.
  const [newest, ...others] = listed(request.world)
  // With no official entries `newest` is undefined and the banner is null, the same answer that
  // Qinghe gets by rule.
  const isShown = newest && request.text('ComId') !== qinghe
  return {
    Announcement: isShown ? rowOf(newest, households) : null,
    UnReadCount: others.filter((announcement) => isUnread(announcement, households)).length,
  }
}

function detail({ world, device, text, fileUrl }: Request) {
  const announcement = announcementsIn(world).find(({ id }) => String(id) === text('id'))
  // An official entry has no community of its own, so the one in the request decides whose
  // households are reading. If that is missing too, the filter below accepts all of the device's
  // households.
  const community = announcement?.community ?? text('com_id')
  const readers = householdsOf(world, device).filter((household) => !community || household.community === community)
  // Refusing before `markRead` keeps a deleted entry, or one from a community the device doesn't
  // belong to, from being marked as read.
  if (!announcement || announcement.isDeleted || !readers.length) throw new Refusal(404001, '找不到這則公告')
  markRead(
    [announcement],
    readers.map(({ id }) => id),
  )
  return {
    Title: announcement.lacksTitle ? null : announcement.title,
    CreateDate: minuteText(announcement.time),
    Type: typeName(announcement),
    Detail: announcement.html,
    AttachedFile:
      announcement.files?.map((path) => ({ Type: path.endsWith('.pdf') ? 2 : 1, Url: fileUrl(path) })) ?? null,
  }
}

function communitiesOf({ world, text }: Request) {
  const announcement = announcementsIn(world).find(({ id }) => String(id) === text('AnnouncementId'))
  // For an official entry the fallback compares each community's id with itself, so every
  // community matches. An unknown id matches none and gives an empty list.
  const communities = world.communities.filter(({ id }) => announcement && id === (announcement.community ?? id))
  return { ComIds: communities.map(({ id }) => id) }
}

const get = (path: string, query: Route['query'], answer: Route['answer']): Route => ({
  method: 'GET',
  path,
  scheme: 'CommunityUser',
  query,
  answer,
})
/**
 * `as const` keeps the literal types 'text' and 'number'; widened to `string`, they wouldn't fit
 * the query type of a route.
 */
const paging = { ComId: 'text', Offset: 'number', MaxCount: 'number' } as const

export default {
  title: '公佈欄',
  files,
  seed(world) {
    // Registers a function rather than a number, so the count reflects the entries and read marks
    // at the time it is called.
    badgeCountersIn(world).set(
      46,
      (households) => announcementsIn(world).filter((one) => isUnread(one, households)).length,
    )
  },
  routes: {
    core: [
      get('/CustomType/List', { ComId: 'text', CustomType: 'text' }, ({ text }) => ({
        List: [qingchuan, qinghe].includes(text('ComId')) ? types : null,
      })),
      get('/v3.24/Announcement/Community/List', { ...paging, Types: 'number?' }, (request) => {
        const wanted = request.number('Types')
        // A missing or zero `Types` leaves the list unfiltered.
        return list(
          request,
          listed(request.world, request.text('ComId')).filter(({ type }) => !wanted || type === wanted),
        )
      }),
      get('/v3.24/Announcement/Official/List', paging, (request) => list(request, listed(request.world))),
      get('/v3.24/Announcement/Official/Banner', { ComId: 'text' }, banner),
      get('/v3.2/Announcement/Detail', { id: 'id', com_id: 'text?' }, detail),
      get('/Announcement/ComIds', { AnnouncementId: 'id' }, communitiesOf),
      {
        method: 'PUT',
        path: '/Announcement/ReadAll',
        scheme: 'CommunityUser',
        body: { ComId: 'text' },
        // Passes the entire list, official entries included; the households decide whose read
        // marks change.
        answer: (request) => markRead(announcementsIn(request.world), ownHouseholds(request)),
      },
    ],
  },
  actions: {
    postAnnouncement: {
      title: '管理室發布公告',
      inputs: { household: householdInput, title: { label: '標題', initial: '今晚八點大廳燈具檢修' } },
      run({ world, pushes, text, number }) {
        const { community } = findHousehold(world, number('household'))
        const unreadFor = householdsIn(world, community.id)
        // Seeded ids stay below 5000, and nothing here removes entries, so the growing length
        // keeps new ids unique. The 33 seeds make the first one 5033.
        const id = 5000 + announcementsIn(world).length
        const html = '<p>造成不便，敬請見諒。有任何問題請洽管理室。</p>'
        announcementsIn(world).push({
          id,
          community: community.id,
          type: general,
          time: Date.now(),
          title: text('title'),
          html,
          unreadFor,
        })
        // Sent after the entry is stored and with the same id, so that opening the notification
        // can find its detail.
        notifyHousehold({ world, pushes }, number('household'), { message: text('title'), FeatureName: 'Ann', Id: id })
        return `已在${community.name}發布公告。`
      },
    },
  },
  samples: [
    { title: '公佈欄', address: `/announcement/announcementList/${qingchuan}`, as: 'yijun' },
    {
      title: '公佈欄，沒有官方公告橫幅，最舊的一則沒有建立日期',
      address: `/announcement/announcementList/${qinghe}`,
      as: 'yijun',
    },
    { title: '公佈欄，沒有公告', address: '/announcement/announcementList/21021003', as: 'zhiming' },
    { title: '公告內容', address: `/announcement/announcementDetail/4601/${qingchuan}`, as: 'yijun' },
    { title: '公告內容，連結沒有寫 https://', address: `/announcement/announcementDetail/4703/${qinghe}`, as: 'yijun' },
    { title: '公告內容，沒有標題', address: `/announcement/announcementDetail/4704/${qinghe}`, as: 'yijun' },
    { title: '公告內容，有寬的表格', address: `/announcement/announcementDetail/4610/${qingchuan}`, as: 'yijun' },
    {
      title: '已刪除的公告',
      address: '/announcement/announcementDetail/4606',
      as: 'yijun',
      showsErrors: true,
      leavesPage: true,
    },
  ],
} satisfies Area
