/*
 * Holds sample quizzes and turns them into the records that are sent out. Compact seeds are
 * expanded once for `quizzesIn`, which splits the choices, spreads the votes over them and works
 * out the closing time. `quizRecord` reads such a quiz for one person, and `quizSectionItems`
 * packs the records of the first four quizzes as JSON strings. The order of the seeds therefore
 * matters: it decides the ids, which quizzes the section shows, and which one already has a voter.
 */
import { defineData } from '../area.ts'
import { inDays } from './time.ts'
import { dateText, type World } from './world.ts'

const editor = { Type: 2, Name: '小編', ProfileImageUrl: '' }
/**
 * Has the fields of `editor` and more, so it fits wherever a comment's user is expected. An empty
 * name or city is a case to show as well.
 */
const resident = (Name: string, City = '', isHidden = false) => ({
  Type: 1,
  Name,
  ProfileImageUrl: '',
  ShareSettings: { HideMemberInformation: isHidden },
  Community: { City },
})

interface Seed {
  /**
   * Also the source of `options` in the finished quiz, where the text is replaced by a list.
   */
  title: string
  /** The choices, separated by "｜". */
  options: string
  /** Days until it closes. */
  days: number
  /**
   * The total to spread over the choices. Rounding can shift the sum a little, so the finished
   * quiz is counted by its options.
   */
  votes: number
  by?: { City?: string; Area?: string; Name?: string }
  /**
   * The latest comment. Without one, the number of comments becomes 0 too, however many votes
   * there are.
   */
  comment?: [user: typeof editor, content: string]
  isMuted?: boolean
}

// prettier-ignore
const seeds: Seed[] = [
  { title: '過年大掃除，你家最難搞定的是哪裡？', options: '廚房油垢｜浴室水垢｜窗戶紗窗｜捨不得丟的雜物', days: 5.5, votes: 1284, by: { City: '台北市', Area: '內湖區', Name: '小雨' }, comment: [resident('阿哲', '新北市'), '抽油煙機每年都是大魔王，今年決定請人來了。'] },
  { title: '社區公設只能多一樣，你會選？', options: '親子遊戲室｜共享工作區｜屋頂菜園', days: 0.4, votes: 12_345, by: { City: '台中市', Area: '西屯區' }, comment: [editor, '今天截止！結果會整理給各社區管委會參考。'] },
  { title: '晚上幾點以後，就不該開洗衣機了？', options: '九點｜十點｜十一點｜都可以', days: 2.2, votes: 863, comment: [resident('王先生', '台北市', true), '脫水的震動樓下真的聽得到，十點前比較好。'] },
  { title: '你家陽台種了什麼？', options: '香草｜多肉｜觀葉植物｜只曬衣服', days: 9.3, votes: 0, by: { Name: '綠手指媽媽' } },
  { title: '管理費你習慣怎麼繳？', options: 'App 線上繳｜超商｜銀行轉帳｜管理室', days: 12.5, votes: 2051, isMuted: true },
  { title: '在電梯裡遇到鄰居，你會？', options: '主動聊兩句｜點頭微笑｜專心看樓層', days: 16.5, votes: 447, by: { City: '高雄市', Area: '鼓山區', Name: 'Kevin' }, comment: [resident('米米'), '先跟鄰居的狗打招呼，就聊起來了。'] },
  { title: '包裹通常多久才去領？', options: '當天｜三天內｜等管理室來催', days: -1, votes: 3120, by: { City: '桃園市', Area: '中壢區' }, comment: [resident('', '新竹市'), '有通知之後，都是下班順路就領了。'] },
  { title: '冬天你家開暖氣還是除濕機？', options: '暖氣｜除濕機｜兩個都開｜多穿一件', days: -4, votes: 1976, comment: [resident(''), '除濕之後，體感真的暖很多。'] },
  { title: '社區中庭該不該開放遛狗？', options: '應該｜限定時段｜不應該', days: -9, votes: 4418, isMuted: true },
  { title: '你參加過區權會嗎？', options: '每年都去｜去過一兩次｜都交委託書', days: -15, votes: 702, by: { City: '台南市', Area: '東區', Name: '老陳' } },
  { title: '冷氣多久請人洗一次？', options: '每年｜兩三年｜從來沒洗過', days: -22, votes: 2688, comment: [editor, '濾網兩週洗一次，就能省下不少電費喔。'] },
  { title: '中秋節，社區辦什麼活動最好？', options: '中庭烤肉｜手作月餅｜露天電影', days: -60, votes: 1530, comment: [resident('佩珊', '台北市'), '露天電影！小孩到現在還在講。'] },
]

export const quizzesIn = defineData(() =>
  seeds.map((seed, index) => {
    // Must be the same full-width separator as in the seeds; with an ordinary "|" the whole text
    // would stay one choice.
    const titles = seed.options.split('｜')
    // Votes fall evenly from the first choice to the last. Four choices weigh 4, 3, 2 and 1, which
    // makes 10 shares, so 1284 votes become 514, 385, 257 and 128. Three choices make 6 shares,
    // and 12,345 votes become 6173, 4115 and 2058: 12,346 after rounding.
    const shares = (titles.length * (titles.length + 1)) / 2
    // The seed is spread first so that the `options` below replace its text. Ids run from 501 in
    // seed order, and index 6, the quiz about parcels with id 507, closed a day ago with yijun's
    // vote in it. Comments are one per 31 votes: 1284 votes give 41.
    return {
      ...seed,
      id: 501 + index,
      due: inDays(seed.days),
      options: titles.map((title, place) => ({
        title,
        votes: Math.round((seed.votes * (titles.length - place)) / shares),
      })),
      comments: seed.comment ? Math.round(seed.votes / 31) : 0,
      /** Ids of the people who have voted. */
      voters: index === 6 ? ['yijun'] : [],
    }
  }),
)

export type SampleQuiz = ReturnType<typeof quizzesIn>[number]

/**
 * The answers are summed from the options, so the total agrees with the choices shown even where
 * rounding has moved it away from the seed's `votes`. `Contributor` and `LastComment` are
 * undefined for a quiz without them, and `JSON.stringify` then leaves those fields out.
 */
export const quizRecord = (quiz: SampleQuiz, person = '') => ({
  Id: quiz.id,
  Title: quiz.title,
  Due: dateText(quiz.due),
  Contributor: quiz.by,
  NumberOfAnswers: quiz.options.reduce((sum, { votes }) => sum + votes, 0),
  Answered: quiz.voters.includes(person),
  Discussion: {
    Enabled: !quiz.isMuted,
    NumberOfComments: quiz.comments,
    LastComment: quiz.comment && { User: quiz.comment[0], Content: quiz.comment[1] },
  },
})

/** The items of the home page's quiz section. */
export const quizSectionItems = (world: World, person?: string) =>
  quizzesIn(world)
    .slice(0, 4)
    .map((quiz) => ({
      ComponentId: `quiz-${quiz.id}`,
      Description: [
        JSON.stringify({ ...quizRecord(quiz, person), NumberOfComments: quiz.comments, CommentEnabled: !quiz.isMuted }),
      ],
    }))
