/*
 * Holds the sample comments of discussion 81: 25 floors, and 14 replies under the floor 24F.
 * Floors and replies lie in one flat list, where a parent id marks a reply, and both groups run
 * from old to new. Short seeds are turned into full comments by one helper, which derives the
 * likes from the id. Code that adds a comment has to append it, since readers take the list's
 * order for the order in time.
 */
import { defineData } from '../../../area.ts'
import { inDays } from '../../../world/time.ts'

/** A sample person's id, or somebody who exists only as an author. */
export type Author =
  string | { name?: string; city?: string; isHidden?: boolean; isEditor?: boolean; picture?: 'pet' | 'plant' }

export interface Comment {
  id: number
  discussion: number
  /**
   * The id of the floor that is answered, unset on a floor itself.
   */
  parent?: number
  /**
   * The label people see and search for, such as 3F for a floor or 24F-2 for its second reply.
   */
  floor: string
  author: Author
  text: string
  time: number
  /** Likes and unlikes by people outside the sandbox. */
  counts: [number, number]
  /** The reactions of sample people, by their ids. */
  reactions: Record<string, number>
  /** 1 by its author, 2 for breaking the guidelines, 3 for another reason */
  deletedFor?: number
  idempotencyKey?: number
}

const editor = { isEditor: true }
const hidden = { name: '周雅雯', city: '臺北市', isHidden: true }
const [xiaoyu, aming, peggy] = [
  { name: '小雨', city: '臺中市', picture: 'pet' },
  { name: '阿明', city: '高雄市' },
  { name: 'Peggy', picture: 'plant' },
] as const

type Seed = [author: Author, text: string, deletedFor?: number]

// prettier-ignore
const floors: Seed[] = [
  [editor, '歡迎留言告訴我們，你最常用 Dovrin 做什麼？'],
  [xiaoyu, '包裹通知最實用，再也不用每天問管理室。'],
  ['jiahao', '管理費可以刷卡之後，就沒有遲繳過了。'],
  [{ city: '新竹市' }, '希望我們社區也快點導入公設預約。'],
  [aming, '', 1], [peggy, '字夠大，我媽媽也會用。'], [hidden, '默默用了一年，推。'], [{}, '還沒開通社區，先來看看。'], [aming, '', 2],
  ['zhihao', '同意 @2F 出差的時候特別方便。'],
  [xiaoyu, '冷氣清洗的師傅很準時。'], [peggy, '', 3], [aming, '瓦斯抄表不用再貼紙條了。'], [hidden, '想要深色模式。'],
  ['meiling', '女兒幫我裝的，很好用。'], [xiaoyu, '訪客登記省了好多時間。'], [{ city: '臺南市' }, '投票結果馬上就看得到，很透明。'],
  [peggy, '行事曆可以加到手機裡，讚。'], [aming, '先卡位，等 @99F 蓋好再來。'], [hidden, 'Mobbo 好可愛。'], ['jiahao', '意見反映隔天就有回覆。'],
  [xiaoyu, '剛搬家，靠公告認識了整個社區。'],
  ['yijun', '兩個社區可以直接切換，照顧爸媽家很方便。'],
  [peggy, '大家都用 Mobbo 幣換什麼？'],
  [aming, '跟 @3F 一樣，繳費提醒救了我好幾次。\n也推薦 @24F-2 說的折價券。'],
]

// prettier-ignore
const replies: Seed[] = [
  [aming, '我都存著還沒用。'], [xiaoyu, '清潔折價券最划算！'], [hidden, '洗衣免運 +1'], ['jiahao', '換過冷氣清洗。'], [aming, '', 1],
  [peggy, '@24F-2 請問要多少枚？'], [xiaoyu, '兌換頁面上都有寫喔。'], ['zhihao', '記得看到期日。'], [hidden, '差點過期，還好有提醒。'],
  [{ city: '新竹市' }, '希望可以折管理費。'], [aming, '樓上這個好。'], ['meiling', '我也想要。'], [peggy, '謝謝大家！'], [editor, '大家的願望小編都記下來了！'],
]

/**
 * Matched to floors by position, so a new floor needs its number here; without one it dates from
 * now.
 */
const daysAgo = [400, 200, 90, 60, 45, 40, 35, 30, 28, 25, 21, 18, 15, 13, 11, 9, 8, 6, 5, 4, 3, 2.5, 2, 1, 0.01]

/**
 * The id spreads the counts: 105 gives 105 % 4 = 1 like and, being divisible by 7, 1 unlike.
 */
const comment = ([author, text, deletedFor]: Seed, id: number, floor: string, days: number): Comment => ({
  id,
  discussion: 81,
  floor,
  author,
  text,
  deletedFor,
  time: inDays(-days),
  counts: [id % 4, Number(id % 7 === 0)],
  reactions: {},
})

/** Oldest first. */
export const commentsIn = defineData(() => [
  ...floors.map((seed, index) => comment(seed, 101 + index, `${index + 1}F`, daysAgo[index] ?? 0)),
  ...replies.map((seed, index) => ({
    ...comment(seed, 201 + index, `24F-${index + 1}`, 0.9 - index * 0.05),
    parent: 124,
  })),
])

/**
 * At the start only 81 has comments; the others open empty.
 */
export const discussionIds = [81, 82, 83, 84]
