/*
 * Offers games to members and books what they win. A play is recorded in one list and its prize in
 * another, while points and coupons also go to the member's ledger. The number of recorded plays
 * decides both how many are left and which prize comes next, so nothing is random. Callers check
 * `playsLeft` before `play`, which doesn't refuse by itself when none is left.
 */
import { colours, draw } from '../ads.ts'
import { defineData } from '../area.ts'
import { addCoupon, addPoints, couponKinds } from './memberLedger.ts'
import { inDays } from './time.ts'
import type { World } from './world.ts'

interface Game {
  id: number
  title: string
  /** 1 is a scratch card. */
  type: number | string
  picture: string
  /** 1 coming soon, 2 open, 3 over */
  status: 1 | 2 | 3
  /**
   * Only a flag for callers: `play` takes no pass key and doesn't look at this.
   */
  isPassKeyRequired: boolean
  /** For each member. */
  plays: number
  /**
   * The order matters, because `play` hands the prizes out from first to last.
   */
  prizes: Prize[]
}

/** A prize with neither coupon nor points is shipped. */
interface Prize {
  name: string
  /**
   * A key of `couponKinds`, not an id. The coupon itself is created when the prize is won.
   */
  coupon?: keyof typeof couponKinds
  points?: number
  caption?: string
  /** Set for a prize that is handed over in the community. */
  isPickedUp?: boolean
}

interface Receiver {
  Name: string
  Phone: string
  Address: string
}

export interface WonPrize extends Prize {
  id: number
  game: Game
  member: string
  won: number
  /** Until then the winner can say where it goes. */
  due: number
  receiver?: Receiver
}

const card = `<rect x="10" y="34" width="80" height="52" rx="8" fill="#3876c0"/><rect x="20" y="56" width="60" height="20" rx="4" fill="#8fb6e2"/>
  <circle cx="70" cy="44" r="16" fill="#fcbb5d"/><path d="M26 66h30" stroke="#faf9f0" stroke-width="6" stroke-linecap="round"/>`
const wheel = `<circle cx="50" cy="54" r="36" fill="#15beae"/><path d="M50 54V18a36 36 0 0 1 31 18zM50 54l31 18a36 36 0 0 1-31 18zM50 54L19 72a36 36 0 0 1 0-36z" fill="#fcbb5d"/>
  <circle cx="50" cy="54" r="8" fill="#faf9f0"/><path d="M50 10l7 14H43z" fill="#ff773d"/>`
const key = `<rect x="20" y="44" width="60" height="44" rx="8" fill="#46b49a"/><path d="M34 44v-8a16 16 0 0 1 32 0v8" fill="none" stroke="#0a746b" stroke-width="8"/>
  <circle cx="50" cy="62" r="7" fill="#faf9f0"/><path d="M50 64v12" stroke="#faf9f0" stroke-width="6"/>`

const poster = (title: string, line: string, ground: keyof typeof colours, drawing: string) =>
  draw({ title, line, ground: colours[ground], drawing }, 343, 130)

/**
 * Shared by the scratch card and by the first sample prize. Both uses that record a win spread it
 * into a new object, so a receiver set on one win doesn't show up on another.
 */
const kettle: Prize = { name: '陶瓷快煮壺', caption: '我們會在收到資料後 14 個工作天內寄出。' }

export const gamesIn = defineData((): Game[] => [
  {
    id: 11,
    title: '週末刮刮卡',
    type: 1,
    picture: poster('週末刮刮卡', '刮出 Mobbo幣與優惠券', 'blue', card),
    status: 2,
    isPassKeyRequired: false,
    plays: 3,
    prizes: [{ name: 'Mobbo幣 20 點', points: 20 }, { name: '到府洗衣 100 元折價券', coupon: 'laundry' }, kettle],
  },
  {
    id: 12,
    title: '住戶大會限定轉盤',
    type: 'wheel',
    picture: poster('住戶大會限定轉盤', '輸入現場公布的通關密語', 'teal', key),
    status: 2,
    isPassKeyRequired: true,
    plays: 1,
    prizes: [{ name: 'Mobbo幣 50 點', points: 50 }],
  },
  {
    id: 13,
    title: '春節幸運轉盤',
    type: 'wheel',
    picture: poster('春節幸運轉盤', '除夕中午開轉', 'amber', wheel),
    status: 1,
    isPassKeyRequired: false,
    plays: 1,
    prizes: [],
  },
  {
    id: 10,
    title: '中秋刮刮卡',
    type: 1,
    picture: poster('中秋刮刮卡', '謝謝大家，明年再見', 'blue', card),
    status: 3,
    isPassKeyRequired: false,
    plays: 1,
    prizes: [],
  },
])

function createPrizes(world: World): WonPrize[] {
  // Picks the first and the fourth game by position, so reordering `gamesIn` would move the sample
  // prizes to other games.
  const [weekend, , , autumn] = gamesIn(world)
  if (!weekend || !autumn) return []
  const receiver = { Name: '張志豪', Phone: '0912345679', Address: '新北市板橋區文化路二段 88 號 12 樓之 3' }
  const rows: (Prize & { game: Game; won: number; due: number; receiver?: Receiver })[] = [
    { ...kettle, game: weekend, won: -2, due: 12 },
    { name: '到府洗衣 100 元折價券', coupon: 'laundry', game: weekend, won: -9, due: 0 },
    { name: 'Mobbo幣 50 點', points: 50, game: weekend, won: -20, due: 0 },
    {
      name: '社區咖啡券',
      caption: '請在週末向交誼廳櫃檯出示本頁領取。',
      isPickedUp: true,
      game: weekend,
      won: -23,
      due: 7,
    },
    { name: '100%純棉浴巾', caption: '已於上週寄出。', game: autumn, won: -70, due: -56, receiver },
    { name: '月餅禮盒', caption: '數量有限，逾期視同放棄。', game: autumn, won: -72, due: -58 },
    // More than a page.
    ...Array.from({ length: 19 }, (_, week) => ({
      name: 'Mobbo幣 1 點',
      points: 1,
      game: autumn,
      won: -80 - 7 * week,
      due: 0,
    })),
  ]
  // The rows give `won` and `due` as days from today, which become times here. They are listed
  // newest first, so ids fall from 600 to 576 and a higher id means a later win.
  return rows.map(({ won, due, ...prize }, index) => ({
    ...prize,
    id: 600 - index,
    member: 'zhihao',
    won: inDays(won),
    due: inDays(due),
  }))
}

/** The newest first. */
export const prizesIn = defineData(createPrizes)

/**
 * What remains is a prize that is shipped, such as the kettle. Zero points count as no points.
 */
export const needsReceiver = ({ coupon, points, isPickedUp }: Prize) => !coupon && !points && !isPickedUp

/**
 * True for zhihao at first because of the kettle, which is due in 12 days. The towel has a
 * receiver and the mooncakes are past their date, so neither would count.
 */
export const hasUnfilledPrize = (world: World, member: string) =>
  prizesIn(world).some(
    (prize) => prize.member === member && needsReceiver(prize) && !prize.receiver && prize.due > Date.now(),
  )

/**
 * Starts empty and is separate from the won prizes: the sample wins don't use up plays, so zhihao
 * still has all 3 of the scratch card.
 */
const playedIn = defineData((): { game: number; member: string }[] => [])

export const playsLeft = (world: World, game: Game, member: string) =>
  game.status === 2
    ? game.plays - playedIn(world).filter((play) => play.game === game.id && play.member === member).length
    : 0

/** Uses a play and books its prize. */
export function play(world: World, game: Game, member: string) {
  // Plays used so far, wrapped around the list. On the scratch card with 3 plays, the first gives
  // 3 - 3 = 0, the points, then 1, the coupon, then 2, the kettle.
  const prize = game.prizes[(game.plays - playsLeft(world, game, member)) % game.prizes.length]
  // With an empty list the remainder is NaN and no prize is found. Throwing before the play is
  // recorded means that it isn't used up.
  if (!prize) throw new Error('This game has no prizes')
  playedIn(world).push({ game: game.id, member })
  const prizes = prizesIn(world)
  // One above the highest id, thus 601 after the samples. The 0 makes the first id 1 if the list
  // is empty.
  const id = Math.max(0, ...prizes.map((prize) => prize.id)) + 1
  // Put in front to keep the list newest first. The prize is copied, so the game's own entry stays
  // unchanged.
  prizes.unshift({ ...prize, id, game, member, won: Date.now(), due: inDays(14) })
  if (prize.points) addPoints(world, member, prize.points, `${game.title}獎勵`)
  if (prize.coupon) addCoupon(world, member, couponKinds[prize.coupon])
  return prize
}
