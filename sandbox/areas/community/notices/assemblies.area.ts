/*
 * Simulates owners' meetings for a single community, from check-in through voting to the recorded
 * decision. Nearly all of what the routes send is derived on request from a small stored record:
 * the closing time from the start, the quorum from the number of households present, and areas
 * from an average per household. The meeting routes first check that the device has a household in
 * the community and then look the meeting up. The actions change the same stored list, so a
 * check-in or a deletion shows in the next response.
 */
import { defineData, type Area } from '../../../area.ts'
import { Refusal, type Fields, type Request, type Route } from '../../../endpoint.ts'
import { pdf } from '../../../files.ts'
import { requirePositive } from '../../../inputs.ts'
import { householdsOf } from '../../../world/devices.ts'
import { onDay } from '../../../world/time.ts'
import { dateText, type World } from '../../../world/world.ts'
import { notifyHousehold } from '../office.ts'

const toolId = 23
/**
 * The totals behind every threshold: 18,452.36 of area over 187 households gives an average of
 * about 98.68 each.
 */
const community = { id: '18030501', name: '晴川苑', households: 187, area: 18_452.36 }
const withoutMeetings = '21090302'
const areaPerHousehold = community.area / community.households

interface Topic {
  title: string
  description: string
  /** For, against and invalid; none before the voting starts. */
  votes?: [number, number, number]
  /**
   * Its presence alone puts the topic in status 4. The text is stored, not worked out from the
   * votes, so the two have to be kept consistent by hand.
   */
  decision?: string
  /**
   * Withholds the breakdown by area; the breakdown by household is still sent.
   */
  isAnonymous?: boolean
}

interface Meeting {
  id: number
  title: string
  /**
   * In milliseconds. The end isn't stored: it is `duration`, 150 minutes, after this.
   */
  start: number
  /** 1 regular, 2 temporary, 3 first */
  category: number
  /** What its thresholds count. */
  counts: 'both' | 'households' | 'area' | 'nothing'
  /**
   * Households checked in so far. It must be at least the sum of any topic's votes, since
   * `topicOf` reports the difference as not voted.
   */
  present: number
  /** The area of the first owner who checked in, if it isn't the average. */
  firstArea?: number
  topics: Topic[]
  /** Only the required details have been filled in. */
  isDraft?: boolean
  /** Households that aren't on the attendance list. */
  unlisted?: number[]
}

const chargers: Topic = {
  title: '地下停車場增設電動車充電設備案',
  description:
    '社區電動車已增加到 23 輛，自行拉線有用電安全的疑慮。\n管委會建議向電力公司申請專設一戶，於 B2、B3 統一佈設線槽與能源管理系統，預估工程費 168 萬元，由公共基金支應。\n各車位的充電樁與電費由使用者自行負擔，施工期約 45 天，期間分區封閉車道。',
}
/**
 * Shared by the regular meetings, which spread it into a new object so that their votes and
 * decisions don't end up on this one.
 */
const budget: Topic = { title: '年度財務報告與明年度預算案', description: '請承認本年度收支決算，並審議明年度預算。' }
const pets: Topic = { title: '修訂規約：寵物進出公共區域應繫牽繩', description: '' }
const passed = '同意票數達通過門檻，照案通過。'

const minutes = 60_000
const duration = 150 * minutes
const evening = (days: number) => onDay(days, '19:00')
/** Half an hour ago or a little more: long enough for the first votes. */
const halfAnHourAgo = () => Math.floor(Date.now() / (30 * minutes) - 1) * 30 * minutes

/**
 * The array order is the order the app sees, as the list routes filter without sorting: upcoming
 * meetings run from soonest to latest, past ones from newest to oldest. Start times are fixed when
 * this list is made, so meeting 101, then 30 to 60 minutes old, moves to the expired list 90 to
 * 120 minutes later.
 */
const meetingsIn = defineData((): Meeting[] => [
  {
    id: 101,
    title: '第十三屆區分所有權人會議',
    start: halfAnHourAgo(),
    category: 1,
    counts: 'both',
    present: 132,
    topics: [
      { ...budget, votes: [118, 9, 2], decision: passed },
      { ...chargers, votes: [64, 31, 0] },
      {
        title: '更換物業管理公司案',
        description: '現任物業合約將於明年三月到期，是否重新招標。',
        votes: [48, 77, 5],
        decision: '同意票數未達通過門檻，本案不通過。',
        isAnonymous: true,
      },
      pets,
    ],
  },
  {
    id: 104,
    title: '地下室儲藏空間臨時會議',
    start: halfAnHourAgo() + 180 * minutes,
    category: 2,
    counts: 'area',
    present: 1,
    firstArea: 1.65,
    topics: [{ title: '儲藏櫃區增設除濕設備案', description: '只持有儲藏櫃的所有權人也可以出席。' }],
  },
  {
    id: 102,
    title: 'A 棟電梯汰換臨時會議',
    start: evening(9),
    category: 2,
    counts: 'households',
    present: 0,
    unlisted: [1203, 1204],
    topics: [{ title: 'A 棟兩部電梯汰換案', description: '電梯零件已停產，建議分兩期汰換。' }],
  },
  {
    id: 103,
    title: '外牆修繕說明會',
    start: evening(30),
    category: 2,
    counts: 'nothing',
    present: 0,
    topics: [],
    isDraft: true,
  },
  {
    id: 105,
    title: '公設開放時間座談會',
    start: evening(-6),
    category: 2,
    counts: 'nothing',
    present: 58,
    topics: [
      {
        title: '健身房提早到六點開放',
        description: '意見調查，結果供管委會參考。',
        votes: [39, 12, 1],
        decision: '多數贊成，將提管委會討論。',
      },
    ],
  },
  ...Array.from({ length: 12 }, (_, index): Meeting => {
    const term = ['十二', '十一', '十', '九', '八', '七', '六', '五', '四', '三', '二', '一'][index]
    // Counts back from id 12 to id 1, the first meeting, which gets category 3. A step of 364 days
    // is exactly 52 weeks and keeps the weekday. Attendance and votes in favour fall together, so
    // four households are left as not voted each time: for id 12, 141 - 120 - 14 - 3 = 4.
    return {
      id: 12 - index,
      title: `第${term}屆區分所有權人會議`,
      start: evening(-364 * (index + 1)),
      category: index === 11 ? 3 : 1,
      counts: index % 2 ? 'both' : 'area',
      present: 141 - index,
      topics: [{ ...budget, votes: [120 - index, 14, 3], decision: passed }],
    }
  }),
])

/**
 * Evaluated against the clock on each call, so a meeting changes lists without any stored flag.
 */
const isClosed = ({ start }: Meeting) => start + duration < Date.now()
/**
 * Compares households even for a meeting that counts area. Two thirds of 187 is 124.67, so 125
 * must be present; a meeting that counts nothing never reaches a quorum.
 */
const hasQuorum = ({ counts, present }: Meeting) => counts !== 'nothing' && present >= (community.households * 2) / 3

/**
 * Builds the household and area thresholds from one household total, with null for a kind the
 * meeting doesn't count. For the quorum of meeting 101 that is 124.67 of 187 households and about
 * 12,301.57 of 18,452.36 in area.
 */
function thresholds({ counts }: Meeting, thresholdRatio: number, households: number) {
  if (counts === 'nothing') return null
  const of = (total: number) => ({ thresholdRatio, threshold: total * thresholdRatio, total })
  return {
    tabletThreshold: counts === 'area' ? null : of(households),
    areaThreshold: counts === 'households' ? null : of(households * areaPerHousehold),
  }
}
const quorum = (meeting: Meeting) => thresholds(meeting, 2 / 3, community.households)

/**
 * `replace` swaps the first space for a T, joining date and time into one ISO-style value. A draft
 * has an empty due time.
 */
const summaryOf = ({ id, title, start, isDraft }: Meeting) => ({
  id,
  title,
  communityName: community.name,
  startAt: dateText(start).replace(' ', 'T'),
  dueAt: isDraft ? '' : dateText(start + duration).replace(' ', 'T'),
})

/**
 * The area gives the first owner `firstArea` and the others the average. Meeting 104 has one owner
 * with 1.65, about 0.009% of the total. With nobody present the two terms cancel to zero, but this
 * holds only without a `firstArea`, so a meeting that has one needs at least one household
 * present.
 */
const recordOf = (meeting: Meeting) => ({
  ...summaryOf(meeting),
  categoryType: meeting.category,
  status: hasQuorum(meeting) ? 3 : 2,
  isExpired: isClosed(meeting),
  attendanceThreshold: quorum(meeting),
  registeredNumber: meeting.present,
  registeredArea: (meeting.present - 1) * areaPerHousehold + (meeting.firstArea ?? areaPerHousehold),
  ...(meeting.isDraft
    ? { textNumber: '', contactPerson: null, description: '', note: '' }
    : {
        textNumber: `晴管字第 ${String(meeting.id).padStart(4, '0')} 號`,
        place: { name: '一樓多功能宴會廳', address: '新北市板橋區文化路二段 88 號' },
        host: { name: '周文彬', role: meeting.category === 3 ? 2 : 1 },
        contactPerson: { name: '黃雅惠', role: 1 },
        description:
          '<ol><li>報到並領取表決票</li><li>主席致詞與工作報告</li><li>議案討論與表決</li><li>臨時動議</li></ol>',
        note: '無法出席者，請填妥委託書交給代理人。\n出席戶可折抵下期管理費 300 元。',
      }),
})

/**
 * The order matters, as a decided topic has votes as well. The four topics of meeting 101 come out
 * as 4, 3, 4 and 2: decided, voting, decided, and waiting with a quorum.
 */
const statusOf = (meeting: Meeting, { votes, decision }: Topic) =>
  decision ? 4 : votes ? 3 : hasQuorum(meeting) ? 2 : 1

function topicOf(meeting: Meeting, topic: Topic) {
  const [agree, disagree, invalid] = topic.votes ?? [0, 0, 0]
  // Households present but not counted in a vote become the fourth row: 132 - 118 - 9 - 2 = 3 for
  // the first topic of meeting 101. A later check-in therefore raises this number.
  const counts = { 同意: agree, 反對: disagree, 廢票: invalid, 未投票: meeting.present - agree - disagree - invalid }
  // With nobody present the rate is 0 / 0, which is NaN. It isn't sent, because the rows are
  // dropped below for a topic without votes, so a topic with votes needs `present` above zero.
  const rows = Object.entries(counts).map(([content, numberOfVotes]) => ({
    content,
    numberOfVotes,
    voteRate: numberOfVotes / meeting.present,
  }))
  // Passing is measured against those present, not all households: 0.75 of 132 is 99, which 118
  // votes reach and 48 don't. The attendance threshold still uses the full 187.
  return {
    title: topic.title,
    description: topic.description,
    community: community.name,
    status: statusOf(meeting, topic),
    isAnonymous: !!topic.isAnonymous,
    attendanceThreshold: quorum(meeting),
    votingPassThreshold: thresholds(meeting, 0.75, meeting.present),
    decision: topic.decision ? { content: topic.decision } : null,
    tabletVotingList: topic.votes ? rows : null,
    areaVotingList:
      topic.votes && !topic.isAnonymous
        ? rows.map((row) => ({ ...row, areaOfVotes: row.numberOfVotes * areaPerHousehold }))
        : null,
  }
}

/**
 * Tied to the one community that has meetings, whatever community the request names.
 */
const ownHouseholds = ({ world, device }: Request) =>
  householdsOf(world, device).filter((household) => household.community === community.id)

/**
 * Shared by routes and actions, so an unknown id and a deleted meeting get the same refusal.
 */
function findMeeting(world: World, id: number) {
  const meeting = meetingsIn(world).find((meeting) => meeting.id === id)
  if (!meeting) throw new Refusal(404000, '會議資料已刪除')
  return meeting
}

const route = (path: string, answer: Route['answer'], query?: Fields): Route => ({
  method: 'GET',
  path,
  scheme: 'DovrinAppCommunityUserAuthorization',
  bare: true,
  query,
  answer,
})

const meetingRoute = (path: string, answer: (meeting: Meeting, request: Request) => unknown) =>
  route(path, (request) => {
    // Checked before the lookup, so a device outside the community gets this refusal even for an
    // id that doesn't exist.
    if (!ownHouseholds(request).length) throw new Refusal(403000, '此裝置沒有開通這個社區')
    return answer(findMeeting(request.world, request.number('id')), request)
  })

const listRoute = (name: string, closed: boolean) =>
  route(
    `/Assemblies/${name}V2`,
    (request) => {
      const { world, text, number } = request
      // Another community is refused rather than given an empty list; the sample without meetings
      // shows that error.
      if (text('ComId') !== community.id || !ownHouseholds(request).length) throw new Refusal(400000, '查無資料')
      const meetings = meetingsIn(world).filter((meeting) => isClosed(meeting) === closed)
      // Slicing after the filter makes the offset count meetings of the requested kind. An offset
      // past the end gives an empty list.
      return { assemblies: meetings.slice(number('Offset'), number('Offset') + number('MaxCount')).map(summaryOf) }
    },
    { Offset: 'number', MaxCount: 'number', ComId: 'text' },
  )

/**
 * Each key is both the title of the PDF and the name shown in the file list, and `path` links the
 * served file to its URL.
 */
const documents = {
  開會通知單: { path: '/assemblies/notice.pdf', lines: ['地點：一樓多功能宴會廳', '請於開會前 30 分鐘出示報到條碼。'] },
  出席委託書: {
    path: '/assemblies/proxy.pdf',
    lines: ['本人因故無法出席，委託下列代理人行使權利。', '委託人：', '代理人：'],
  },
}

const meetingInput = {
  label: '會議',
  initial: '102',
  // Built from the world when asked, so deleted meetings drop out of the choices.
  options: (world: World) => meetingsIn(world).map(({ id, title }) => ({ value: String(id), label: title })),
}

const list = '/communityActivity/communityActivityList'
const pages = '/communityActivity/unitOwnerAssembly'

export default {
  title: '區權會',
  seed(world) {
    // The community without meetings gets the entry too, which is how its sample can reach the
    // page and meet the refusal from `listRoute`.
    for (const { id, tools } of world.communities) if (id === community.id || id === withoutMeetings) tools[toolId] = 0
  },
  files: Object.fromEntries(Object.entries(documents).map(([name, { path, lines }]) => [path, pdf(name, lines)])),
  routes: {
    assemblies: [
      route('/Permission', (request) => ({ hasPermission: ownHouseholds(request).length > 0 })),
      listRoute('InProgress', false),
      listRoute('Expired', true),
      meetingRoute('/Assembly/{id}', recordOf),
      meetingRoute('/Assemblies/{id}/UnitOwner/IsInAttendanceList', ({ unlisted }, request) => ({
        isInAttendanceList: ownHouseholds(request).some(({ id }) => !unlisted?.includes(id)),
      })),
      meetingRoute('/Assembly/{id}/Files', ({ isDraft }, { fileUrl }) => ({
        files: isDraft
          ? []
          : Object.entries(documents).map(([name, { path }]) => ({ name, extension: '.pdf', path: fileUrl(path) })),
      })),
      meetingRoute('/Assembly/{id}/Topics', (meeting) => ({
        topics: meeting.topics.map((topic, index) => ({
          id: index + 1,
          title: topic.title,
          description: topic.description,
          status: statusOf(meeting, topic),
        })),
      })),
      meetingRoute('/Assembly/{id}/Topic/{topicId}', (meeting, { number }) => {
        // Topic ids are positions counted from 1. An id of 0 or one past the end finds nothing and
        // is refused.
        const topic = meeting.topics[number('topicId') - 1]
        if (!topic) throw new Refusal(404000, '找不到這個議案')
        return topicOf(meeting, topic)
      }),
    ],
  },
  actions: {
    checkInOwners: {
      title: '住戶到場報到',
      inputs: { meeting: meetingInput, count: { label: '戶數', initial: '90' } },
      run({ world, number }) {
        const meeting = findMeeting(world, number('meeting'))
        // Capped at all 187 households. From zero, the default of 90 gives 90, then 180, which
        // passes the quorum of 125, and then 187.
        meeting.present = Math.min(meeting.present + requirePositive(number('count')), community.households)
        return `已有 ${meeting.present} 戶報到，下拉會議內容就會更新。`
      },
    },
    announceMeeting: {
      title: '推播會議或議案',
      inputs: { meeting: meetingInput, topic: { label: '第幾個議案（留空開啟會議）', initial: '' } },
      run({ world, pushes, number }) {
        const { id, title } = findMeeting(world, number('meeting'))
        const TopicId = number('topic')
        // A topic number opens that topic, while a falsy one opens the meeting itself.
        const Details = { Path: TopicId ? 'topicDetail' : 'assemblyDetail', Data: { Assembly: id, TopicId, tab: 'b' } }
        const push = { message: `${title}有新的進度。`, FeatureName: 'UnitOwnerAssembly', Type: 'Route', Details }
        notifyHousehold({ world, pushes }, 1203, push)
        return '已推播給 B 棟 12 樓之 3。'
      },
    },
    deleteMeeting: {
      title: '管理室刪除會議',
      inputs: { meeting: meetingInput },
      run({ world, number }) {
        const meeting = findMeeting(world, number('meeting'))
        // `findMeeting` has already thrown for an unknown id, so `indexOf` can't give -1, which
        // would make `splice` remove the last meeting.
        meetingsIn(world).splice(meetingsIn(world).indexOf(meeting), 1)
        return `已刪除${meeting.title}。`
      },
    },
  },
  samples: [
    { title: '區權會', address: list, as: 'yijun' },
    { title: '區權會，已截止', address: `${list}/1`, as: 'yijun' },
    { title: '區權會，沒有會議', address: `${list}?comId=${withoutMeetings}`, as: 'yijun', showsErrors: true },
    { title: '區權會，尚未啟用', address: list, as: 'zhiming' },
    { title: '會議內容', address: `${pages}/assemblyDetail/101`, as: 'yijun' },
    { title: '會議，已達出席門檻', address: `${pages}/assemblyDetail/101/1`, as: 'yijun' },
    { title: '會議，尚未報到，不在名冊上', address: `${pages}/assemblyDetail/102/1`, as: 'jiahao' },
    { title: '會議，報到比例不到 0.01％', address: `${pages}/assemblyDetail/104/1`, as: 'yijun' },
    { title: '會議，沒有門檻與議案', address: `${pages}/assemblyDetail/103/1`, as: 'yijun' },
    { title: '會議，已截止，只計面積', address: `${pages}/assemblyDetail/12/1`, as: 'yijun' },
    { title: '會議，已刪除', address: `${pages}/assemblyDetail/99`, as: 'yijun', showsErrors: true, leavesPage: true },
    { title: '議案，已表決', address: `${pages}/topicDetail/101/1`, as: 'yijun' },
    { title: '議案，表決中', address: `${pages}/topicDetail/101/2`, as: 'yijun' },
    { title: '議案，不記名', address: `${pages}/topicDetail/101/3`, as: 'yijun' },
    { title: '議案，沒有門檻', address: `${pages}/topicDetail/105/1`, as: 'yijun' },
    { title: '議案，未達標準', address: `${pages}/topicDetail/102/1`, as: 'yijun' },
  ],
} satisfies Area
