/*
 * Runs the game center: a paged list of games, a paged list of the member's prizes, and what a tap
 * on either opens. Both reload when the page comes in and when a game's browser closes, since a
 * play may have changed them; prizes load only for a signed-in member. Along the way it keeps
 * `hasNotFillGameGiftInfo` in the app's store up to date, and hands a prize's particulars to the
 * receiver page through the game store.
 */
import { ref, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import { listOf } from '@/base/data'
import { gameGiftRecord, postGame, type GameItem, type GiftRecord } from '@/backend/endpoints/games'
import { dataOf, url } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { readCommunityList } from '@/backend/store/communities'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import { byOffset, usePagedLoad } from '@/shell/page/usePagedLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { openWebPage } from '@/shell/webPages'
import { useGameStore } from '../gameStore'
import { stateOf } from './prizeRules'

const screenName = '遊戲專區'
const pageSize = 20

async function getGameList(Offset: number, MaxCount: number) {
  const communities = readCommunityList()
  // Without communities the host gets null, not an empty list.
  const CommunityTablets = communities.length ? communities : null
  return listOf(dataOf(await postGame({ CommunityTablets, MaxCount, Offset })).GameItems)
}

export function useGameCenter() {
  const store = useAppStore()
  const game = useGameStore()
  const page = usePageNavigation()
  const tab = ref<'games' | 'prizes'>('games')

  /** Signing in shows the member's own plays and prizes. */
  const options = { immediate: false, key: () => store.loginStatus }
  const games = usePagedLoad(byOffset(pageSize, getGameList), {
    ...options,
    // Joins both values, so that game 5 of type 1 and game 5 of type 2 stay two entries.
    id: ({ GameId, GameType }) => `${GameType}/${GameId}`,
  })
  const prizes = usePagedLoad(byOffset(pageSize, getGiftRecordList), { ...options, id: ({ RecordId }) => RecordId })

  async function getGiftRecordList(Offset: number, MaxCount: number) {
    const { Records, AnyUnfilled } = dataOf(await gameGiftRecord(MaxCount, Offset))
    // Each page of prizes that is read also sets this flag, by the host's word and not by the
    // prizes on that page.
    store.hasNotFillGameGiftInfo = AnyUnfilled
    return listOf(Records)
  }

  function loadAll() {
    void games.reload()
    if (store.loginStatus) void prizes.reload()
  }

  usePageEvents({
    pageBeforeIn() {
      void $firebaseSetCurrentScreen(screenName)
      // Prizes loaded earlier set the flag at once, before the reload has answered, because one
      // may have expired meanwhile. With none loaded, the flag stays as it is.
      const known = prizes.items
      if (known.length) store.hasNotFillGameGiftInfo = known.some((prize) => stateOf(prize, Date.now()) === 'toFillIn')
      loadAll()
    },
  })
  // The key reloads only what has been loaded before, and a visitor has no prizes.
  watch(
    () => store.loginStatus,
    (isSignedIn) => isSignedIn && void prizes.load(),
  )
  watch(
    tab,
    (shown) => void $firebaseLogEvent(screenName, shown === 'games' ? 'click_tab_遊戲列表' : 'click_button_遊戲紀錄'),
  )

  async function clickGame({ GameId, GameType }: GameItem) {
    if (!store.loginStatus) return membershipConfirm()
    void $firebaseLogEvent(screenName, `click_button_${GameType}_${GameId}`)
    // Type 1 goes by a word in the path, whether it comes as a number or as text: type 1 with id 5
    // opens `scratchcard/5`. A missing id or 0 becomes 1.
    const type = String(GameType) === '1' ? 'scratchcard' : GameType
    const browser = await openWebPage(EnvConfig.GameWebUrl + url`${type}/${GameId || 1}`)
    if (browser) browser.addEventListener('exit', loadAll)
  }

  function openPrize(prize: GiftRecord) {
    // Judged again at the tap, as the prize may have expired since the list was loaded.
    const state = stateOf(prize, Date.now())
    const log = (event: string) => void $firebaseLogEvent(screenName, `click_button_${event}_${prize.GiftName}`)
    if (state === 'other') return
    if (state === 'coupons' || state === 'points') {
      log('查看')
      return state === 'coupons' ? page.open('myTickets') : page.open('myBonus', { tab: 2 })
    }
    log(prize.HasReceiverInformation ? '查看得獎資訊' : '填寫得獎資訊')
    // Both must be set before the page opens, because `useGiftInfo` reads them just once, at its
    // start.
    game.giftReceiveCaption = prize.GiftReceiveCaption
    game.isReceiverInformationRequired = prize.IsReceiverInformationRequired
    // A tap on an expired prize is logged but opens nothing.
    if (state === 'expired') return
    page.open('giftInfo', {
      id: prize.RecordId,
      filled: prize.HasReceiverInformation ? 'true' : 'false',
      giftName: prize.GiftName || prize.GameTitle, // without a value for each, the page doesn't open
      gameId: prize.GameId || 0,
    })
  }

  return { tab, games, prizes, clickGame, openPrize }
}
