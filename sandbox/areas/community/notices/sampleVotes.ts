/*
 * Supplies the votes of the sample communities and the files they refer to. Results come in two
 * parts that have to be kept apart: fixed numbers for the neighbours, in votes and turnout, and a
 * ballots map for the sample people. createVote fills in the defaults, and the other helpers build
 * parts of a vote to spread over them. Option ids are computed from the position of question and
 * option, so reordering either changes what a stored ballot means.
 */
import { defineData } from '../../../area.ts'
import { pdf, picture } from '../../../files.ts'
import { inDays, onDay } from '../../../world/time.ts'

interface Option {
  text: string
  /** Votes of the neighbours who aren't sample people. */
  votes: number
  /**
   * A bare file name. It matches an entry in the vote's files and, with /votes/ in front, a key of
   * voteFiles.
   */
  picture?: string
  /** Label of the note that it asks for. */
  note?: string
}

/**
 * Topic, description and option text may differ in form: the description and some options of vote
 * 301 contain HTML.
 */
interface Question {
  topic: string
  description?: string
  isMultiple?: boolean
  options: Option[]
}

interface Ballot {
  /**
   * Empty in the ballots that firstOptionBy makes.
   */
  name: string
  /** The notes of the chosen options, by option id. */
  choices: Map<number, string>
}

interface Comment {
  id: number
  household: number
  member: string
  name: string
  text: string
  time: number
}

/**
 * Turnout counts ballots, not choices. In vote 301 the first question's 44 + 31 + 7 votes equal
 * the turnout of 82, while the question with multiple choices adds up to 120. With a single choice
 * the sum shouldn't exceed the turnout.
 */
export interface Vote {
  id: number
  /** None for an official vote, which every community holds. */
  community?: string
  title: string
  content: string
  due: number
  /**
   * Independent of due: vote 304 is past its time but not closed, the state in which its result is
   * still being confirmed.
   */
  isClosed?: boolean
  isImportant?: boolean
  /** 0 each household, 1 each person, 2 the committee */
  voters: number
  /** It is listed, but none of the sample households has a ballot. */
  excludesSampleHouseholds?: boolean
  allowsRevote?: boolean
  /** The server refuses to show its result. */
  hidesResult?: boolean
  /** The contact details that it asks for, as the server lists them. */
  view: string[]
  /**
   * A name can carry a query, as in 'estimate.pdf?v=2', while the key in voteFiles is the path
   * without it.
   */
  files: { type: string; name: string }[]
  questions: Question[]
  /** Ballots of the neighbours who aren't sample people. */
  turnout: number
  /** By household, or by member where each person has one vote. */
  ballots: Map<number | string, Ballot>
  /** Null where comments are closed. */
  comments: Comment[] | null
  /** Households that haven't opened it yet. */
  unreadBy: number[]
  /** Codes of the phones that have turned its reminders off. */
  mutedOn: string[]
}

/**
 * Appends the question's position as a digit: question 1 of vote 301 is 3011. Positions must stay
 * below 10, since question 10 of vote 301 would get 3020, the id of question 0 of vote 302.
 */
export const questionId = (vote: number, question: number) => vote * 10 + question
/**
 * Adds one more digit in the same way, with the same limit: option 2 of question 1 in vote 301 is
 * 30112.
 */
export const optionId = (vote: number, question: number, option: number) => questionId(vote, question) * 10 + option

/**
 * Returns turnout and questions together so that they agree: 52 and 17 give a turnout of 69.
 * Spread the result whole, after any other questions.
 */
const yesOrNo = (topic: string, yes: number, no: number) => ({
  turnout: yes + no,
  questions: [
    {
      topic,
      options: [
        { text: '同意', votes: yes },
        { text: '不同意', votes: no },
      ],
    },
  ],
})

/**
 * Gives each household a ballot for the first option of the first question, which is '同意' in the
 * votes from yesOrNo. The vote number must be that of the vote it is stored in, or the option ids
 * won't match. Without households the map is empty.
 */
const firstOptionBy = (vote: number, ...households: number[]): Vote['ballots'] =>
  new Map(households.map((id) => [id, { name: '', choices: new Map([[optionId(vote, 0, 0), '']]) }]))

/**
 * The order of the spreads matters: defaults first, then an empty yes-or-no question, then the
 * caller's fields. A field given as undefined still replaces its default, which is why an official
 * vote has to pass community: undefined and can't just omit it. The days are counted from today,
 * and the vote is due at 21:00 on that day. Maps and arrays are created on each call, so votes
 * don't share them.
 */
export const createVote = (vote: Pick<Vote, 'id' | 'title' | 'content'> & { days: number } & Partial<Vote>): Vote => ({
  community: '18030501',
  due: onDay(vote.days, '21:00'),
  voters: 0,
  view: [],
  files: [],
  ballots: new Map(),
  comments: null,
  unreadBy: [],
  mutedOn: [],
  ...yesOrNo('您是否同意這項提案？', 0, 0),
  ...vote,
})

/**
 * The position decides the details in votesIn: index 2 is a vote of the committee and index 3 is
 * marked important.
 */
const pastProposals = [
  '中庭增設兒童遊具',
  '資源回收室延長開放',
  '健身房汰換跑步機',
  '頂樓設置太陽能板',
  '車道加裝車牌辨識',
  '泳池開放到十月底',
  '梯廳改用感應照明',
  '公共區域全面禁菸',
  '大廳增設冷藏櫃',
  '機車位改為每年抽籤',
  '閱覽室週末開放',
]

/**
 * The past proposals at the end are derived from their index. The first gets id 211, was due 25
 * days ago and has 88 votes to 21; the eleventh gets id 201, was due 275 days ago and has 48 to
 * 51, the one proposal that fails. Household 1203 has a ballot in those with an even index, so
 * both cases occur. Ids count down to 201, and more proposals must not run into other ids.
 */
export const votesIn = defineData((): Vote[] => [
  createVote({
    id: 901,
    community: undefined,
    title: '你最想要哪一項新服務？',
    content: '花一分鐘告訴我們，最多人選的服務會優先上線。',
    days: 20,
    voters: 1,
    allowsRevote: true,
    turnout: 96,
    questions: [
      {
        topic: '最想在 Dovrin 預約的服務',
        options: [
          { text: '寵物到府照顧', votes: 41 },
          { text: '長輩陪同就醫', votes: 37 },
          { text: '陽台植栽養護', votes: 18 },
        ],
      },
    ],
  }),
  createVote({
    id: 301,
    title: '中庭改造方案票選',
    content:
      '中庭的水池已經停用兩年，管委會請設計師提出兩個方案。\n經費由公共基金支應，不另外收費。詳情請看<a href="https://qingchuan.example/courtyard">設計說明</a>。',
    days: 6,
    isImportant: true,
    allowsRevote: true,
    view: ['Name', 'Phone', 'Email', JSON.stringify([{ Other: '同住人數' }, { Other: '方便聯絡的時段' }])],
    files: [
      { type: 'image', name: 'garden.jpg' },
      { type: 'image', name: 'playground.jpg' },
      { type: 'file', name: 'estimate.pdf?v=2' },
    ],
    turnout: 82,
    questions: [
      {
        topic: '您喜歡哪一個方案？',
        description: '兩個方案的工期都約 <b>45 天</b>。',
        options: [
          { text: '<b>方案 A</b> 林蔭花園', votes: 44, picture: 'garden.jpg' },
          { text: '<b>方案 B</b> 親子遊戲場', votes: 31, picture: 'playground.jpg' },
          { text: '維持現狀', votes: 7 },
        ],
      },
      {
        topic: '希望一併增設哪些設施？',
        isMultiple: true,
        options: [
          { text: '夜間步道燈', votes: 63 },
          { text: '遮雨座椅', votes: 48 },
          { text: '其他', votes: 9, note: '請寫下您的建議' },
        ],
      },
    ],
    ballots: new Map([
      [
        801,
        {
          name: '陳美玲',
          choices: new Map([
            [optionId(301, 0, 0), ''],
            [optionId(301, 1, 2), '步道加裝扶手'],
          ]),
        },
      ],
    ]),
    comments: [
      {
        id: 1,
        household: 1204,
        member: 'jiahao',
        name: '許家豪',
        text: '遊戲場離低樓層很近，\n希望訂出使用時間。',
        time: inDays(-2),
      },
      { id: 2, household: 1203, member: 'yijun', name: '林怡君', text: '請保留原本那兩棵桂花樹。', time: inDays(-1.4) },
      {
        id: 3,
        household: 502,
        member: 'shufen',
        name: '王淑芬',
        text: '有座椅的話，長輩散步方便多了。',
        time: inDays(-0.3),
      },
    ],
    unreadBy: [1203, 801, 1204, 502],
  }),
  createVote({
    id: 302,
    title: '垃圾集中場延長到晚上十點',
    content: '不少住戶下班較晚，提議把關閉時間從九點延到十點。',
    days: 3,
    comments: [],
  }),
  createVote({
    id: 303,
    title: '歲末聯歡改為園遊會',
    content: '',
    days: 12,
    ...yesOrNo('是否改辦園遊會？', 52, 17),
    ballots: firstOptionBy(303, 1203, 801),
  }),
  createVote({
    id: 304,
    title: '地下室清洗改在週六',
    content: '投票時間已過，管理室正在確認結果。',
    days: -1,
    ...yesOrNo('是否改在週六清洗？', 38, 45),
  }),
  createVote({
    id: 305,
    title: '管理委員互選財務委員',
    content: '只有現任管理委員可以投票。',
    days: 5,
    voters: 2,
    excludesSampleHouseholds: true,
  }),
  createVote({
    id: 900,
    community: undefined,
    title: '新版首頁滿意度調查',
    content: '謝謝大家的意見。',
    days: -400,
    isClosed: true,
    hidesResult: true,
  }),
  ...pastProposals.map((title, index) =>
    createVote({
      id: 211 - index,
      title,
      content: `管委會提案：${title}。`,
      days: -25 * (index + 1),
      isClosed: true,
      isImportant: index === 3,
      voters: index === 2 ? 2 : 0,
      ...yesOrNo('您是否同意這項提案？', 88 - index * 4, 21 + index * 3),
      ballots: firstOptionBy(211 - index, ...(index % 2 ? [] : [1203])),
    }),
  ),
])

/**
 * The crown's lower edge stays at y 230 whatever its size: with size 70 the centre is at 160. The
 * trunk reaches up to 200, so the crown, drawn after it, covers its top.
 */
const tree = (x: number, size: number) =>
  `<path d="M${x} 330V200" stroke="#0a746b" stroke-width="14"/><circle cx="${x}" cy="${230 - size}" r="${size}" fill="#46b49a"/>`
/**
 * The content is drawn last, over the ground that starts at y 320. Its group sets no fill and
 * rounded line ends, so a shape that should be solid needs a fill of its own.
 */
const courtyard = (content: string) =>
  picture(
    800,
    400,
    `<rect width="800" height="400" fill="#e9f1fa"/><circle cx="690" cy="70" r="36" fill="#fcbb5d"/>
    <rect y="320" width="800" height="80" fill="#15beae"/><g fill="none" stroke-linecap="round" stroke-linejoin="round">${content}</g>`,
  )

/**
 * The keys have to match the file names in vote 301, with /votes/ in front.
 */
export const voteFiles = {
  '/votes/garden.jpg': courtyard(
    `${tree(130, 70)}${tree(260, 85)}${tree(620, 62)}
    <path d="M365 250h150M365 285h150" stroke="#ff773d" stroke-width="20"/><path d="M385 298v32M495 298v32" stroke="#2a5f9e" stroke-width="10"/>`,
  ),
  '/votes/playground.jpg': courtyard(
    `${tree(110, 62)}<path d="M290 330V150M390 330V150M290 290h100M290 250h100M290 210h100" stroke="#3876c0" stroke-width="12"/>
    <path d="M270 150l70-70 70 70z" fill="#ff773d"/><path d="M396 206c80 0 90 116 190 116" stroke="#fcbb5d" stroke-width="22"/>
    <circle cx="660" cy="306" r="24" fill="#ff773d"/>`,
  ),
  '/votes/estimate.pdf': pdf('中庭改造估價單', ['方案 A 林蔭花園：860,000 元', '方案 B 親子遊戲場：920,000 元']),
}
