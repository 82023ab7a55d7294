/*
 * Answers a reward area's requests: the list of games, the prizes a member has won, the receiver
 * details a prize may need, and the play calls of a separately hosted game page. The handlers hold
 * no state of their own; they read games and prizes from the request's world, and saving a
 * receiver writes straight onto the prize found there. The lookups throw a refusal instead of
 * returning nothing, so the handlers that use them need no missing-value checks.
 */
import type { GameItem, GiftRecord } from '../../../src/backend/endpoints/games.ts'
import type { Area } from '../../area.ts'
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { site } from '../../site.ts'
import {
  gamesIn,
  hasUnfilledPrize,
  needsReceiver,
  play,
  playsLeft,
  prizesIn,
  type WonPrize,
} from '../../world/games.ts'
import { dateText } from '../../world/world.ts'

const scheme = 'CommunityUserToken'

/**
 * PlayCount is null for a device without a member, which keeps a visitor apart from a member who
 * has 0 plays left.
 */
function listGames({ world, device, number }: Request): { GameItems: GameItem[] } {
  // Offset 20 with MaxCount 10 takes indexes 20 to 29. An offset past the end gives an empty list,
  // not an error.
  const games = gamesIn(world).slice(number('Offset'), number('Offset') + number('MaxCount'))
  return {
    GameItems: games.map((game) => ({
      GameId: game.id,
      GameType: game.type,
      EntryImageUrl: game.picture,
      Status: game.status,
      PlayCount: device.member ? playsLeft(world, game, device.member) : null,
      IsPassKeyRequired: game.isPassKeyRequired,
    })),
  }
}

/**
 * A coupon wins over points when choosing GiftTypeId. A prize with neither gets null there and
 * Source 2; points of 0 count as neither.
 */
const prizeRecord = (prize: WonPrize): GiftRecord => ({
  RecordId: prize.id,
  GameId: prize.game.id,
  GameTitle: prize.game.title,
  GiftName: prize.name,
  GiftTypeId: prize.coupon ? 1 : prize.points ? 2 : null,
  Source: prize.coupon || prize.points ? 1 : 2,
  HasReceiverInformation: prize.receiver !== undefined,
  IsReceiverInformationRequired: needsReceiver(prize),
  ExpireTime: dateText(prize.due),
  ReceivedTime: dateText(prize.won),
  GiftReceiveCaption: prize.caption ?? '',
})

function findPrize({ world, member, number }: Request) {
  const prize = prizesIn(world).find(({ id }) => id === number('recordId'))
  // An unknown record leaves undefined here, which never equals the member's id, so a missing
  // prize and another member's prize get the same 404 answer.
  if (prize?.member !== member.id) throw new Refusal(404000, '找不到這筆得獎紀錄')
  return prize
}

function saveReceiver(request: Request) {
  const prize = findPrize(request)
  // Receiver details can be saved once, only for a prize that needs them, and only until its due
  // time in milliseconds.
  if (!needsReceiver(prize) || prize.receiver || prize.due < Date.now()) throw new Refusal(400000, '無法填寫得獎資訊')
  const [Name, Phone, Address] = ['Name', 'Phone', 'Address'].map(request.text)
  // Ten digits starting with 09: 0912345678 passes, 0912-345-678 does not. The test comes before
  // the assignment, so a refused number leaves the prize unfilled and the form can be sent again.
  if (!/^09\d{8}$/.test(Phone ?? '')) throw new Refusal(400000, '手機號碼格式錯誤')
  prize.receiver = { Name: Name ?? '', Phone: Phone ?? '', Address: Address ?? '' }
}

function findGame({ world, number }: Request) {
  const game = gamesIn(world).find(({ id }) => id === number('gameId'))
  if (!game) throw new Refusal(404000, '找不到這個遊戲')
  return game
}

/** The game site's own calls. */
const playRoutes: Route[] = [
  {
    method: 'GET',
    path: '/Plays/{gameId}',
    scheme,
    answer: (request) => ({ PlayCount: playsLeft(request.world, findGame(request), request.member.id) }),
  },
  {
    method: 'POST',
    path: '/Plays/{gameId}',
    scheme,
    answer(request) {
      const { world, member } = request
      const game = findGame(request)
      // Must come before play, so that a member with no plays left gets a refusal and no prize.
      if (playsLeft(world, game, member.id) < 1) throw new Refusal(400000, '遊玩次數已經用完')
      const { name } = play(world, game, member.id)
      // The count is read again after play, so the reply holds what is left now.
      return { Prize: name, PlayCount: playsLeft(world, game, member.id) }
    },
  },
]

const receiverPath = '/v3.35/Game/GiftRecord/{recordId}/Receiver'

export default {
  title: '遊戲專區',
  hosts: { games: site(`${import.meta.dirname}/games.html`, '遊戲中心', playRoutes) },
  routes: {
    core: [
      {
        method: 'POST',
        path: '/v3.35/Game',
        scheme: ['CommunityUserTokenOrAnonymous', 'CommunityUser'],
        body: { CommunityTablets: 'list?', MaxCount: 'number', Offset: 'number' },
        answer: listGames,
      },
      {
        method: 'GET',
        path: '/v3.35/Game/GiftRecord',
        scheme,
        query: { MaxCount: 'number', Offset: 'number' },
        // Filtering by member comes before slicing, so Offset counts this member's prizes only.
        // AnyUnfilled is asked for the member as a whole and doesn't depend on the page.
        answer: ({ world, member, number }) => ({
          Records: prizesIn(world)
            .filter((prize) => prize.member === member.id)
            .slice(number('Offset'), number('Offset') + number('MaxCount'))
            .map(prizeRecord),
          AnyUnfilled: hasUnfilledPrize(world, member.id),
        }),
      },
      {
        method: 'GET',
        path: '/v4/Game/GiftRecord/Unfilled/Exists',
        scheme,
        answer: ({ world, member }) => ({ AnyUnfilled: hasUnfilledPrize(world, member.id) }),
      },
      {
        method: 'GET',
        path: receiverPath,
        scheme,
        // Null tells the app that the prize exists but has no receiver yet; a prize that isn't the
        // member's is refused in findPrize.
        answer: (request) => findPrize(request).receiver ?? null,
      },
      {
        method: 'POST',
        path: receiverPath,
        scheme,
        body: { Name: 'text', Phone: 'text', Address: 'text' },
        answer: saveReceiver,
      },
    ],
  },
  samples: [
    { title: '遊戲專區', address: '/gameCenter/gameCenter', as: 'zhihao' },
    { title: '遊戲專區，訪客', address: '/gameCenter/gameCenter', as: 'visitor' },
    {
      title: '填寫得獎資訊',
      address: `/gameCenter/giftInfo/600/false/${encodeURIComponent('陶瓷快煮壺')}/11`,
      as: 'zhihao',
      prepare: 'handOverPrize',
    },
    {
      title: '得獎資訊，已經填寫',
      address: `/gameCenter/giftInfo/596/true/${encodeURIComponent('100%純棉浴巾')}/10`,
      as: 'zhihao',
      prepare: 'handOverPrize',
    },
    {
      title: '得獎資訊，現場領取',
      address: `/gameCenter/giftInfo/597/false/${encodeURIComponent('社區咖啡券')}/11`,
      as: 'zhihao',
      prepare: 'handOverPickup',
    },
  ],
} satisfies Area
