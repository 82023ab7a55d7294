/*
 * Loads the vote lists for the two tabs and opens votes, including one named by a link. The first
 * tab combines the official votes, read once with the first page, with the paged community votes;
 * the second pages through the closed ones. Nothing loads until enter is called, and the requests
 * use the `communityId` of that moment, so it has to be set before.
 */
import { ref, shallowRef, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import {
  votingCommunityInProgressV2,
  votingCommunityIsOverdueV2,
  votingOfficialInProgressV2,
  type VoteSummary,
} from '@/backend/endpoints/votes'
import { useAppStore } from '@/backend/store/appStore'
import { byOffset, usePagedLoad } from '@/shell/page/usePagedLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { dropQuery, routerOf } from '@/shell/router/views'
import { emptyOn400 } from '../../participation/emptyOn400'
import { tabOf, type TabIndex } from '../../participation/twoTabs'
import { t } from '../texts'
import { useOpenVote } from './useOpenVote'

const MaxCount = 10

const votesOf = (request: ReturnType<typeof votingOfficialInProgressV2>) =>
  request.then((answer) => listOf(answer.Data?.Votes), emptyOn400)

export function useVoteList(routeTab?: string) {
  const page = usePageNavigation()
  const communityId = ref('')
  const tab = ref(tabOf(routeTab))
  const openVote = useOpenVote()
  /** Null until loaded. */
  const officialVoteList = shallowRef<VoteSummary[] | null>(null)

  // Leaves the page only when offline with no official list yet. Once that list is there, its
  // votes stay on screen.
  function onError() {
    if (!useAppStore().onLineType && !officialVoteList.value) page.toastAndBack(t('General.NetworkError'))
  }

  async function readRunning(Offset: number) {
    // Read once, so that both requests of a page ask for the same community.
    const ComId = communityId.value
    const community = votesOf(votingCommunityInProgressV2({ Offset, MaxCount, ComId }))
    if (Offset === 0) {
      const official = votesOf(votingOfficialInProgressV2({ ComId }))
      // allSettled waits for both without throwing. The next await and the return then pass on a
      // failure of either request, so a failed official read also fails the first page.
      await Promise.allSettled([official, community]) // the official ones stand above, and would push the others down
      officialVoteList.value = await official
    }
    return community
  }
  const readClosed = (Offset: number) =>
    votesOf(votingCommunityIsOverdueV2({ Offset, MaxCount, ComId: communityId.value }))

  const options = { immediate: false, id: ({ VotingID }: VoteSummary) => VotingID, onError }
  const lists = [
    usePagedLoad(byOffset(MaxCount, readRunning), options),
    usePagedLoad(byOffset(MaxCount, readClosed), options),
  ] as const

  function enter() {
    void $firebaseSetCurrentScreen('vote')
    // Only lists without items load, so entering again keeps the pages already read.
    for (const list of lists) if (!list.items.length) void list.load()
  }

  function changeTab(next: TabIndex) {
    tab.value = next
    void $firebaseLogEvent('vote', next ? 'vote_已截止' : 'vote_未截止')
  }

  /** The official vote that a link or push has named, until it has been opened. */
  const linkedVoteId = ref<string>()
  // Leaving the page drops a link that is still waiting, so it can't open a vote later.
  usePageEvents({ pageBeforeOut: () => (linkedVoteId.value = undefined) })

  function handleVoteNavigation() {
    linkedVoteId.value = routerOf('main').currentRoute.query.voteId
    if (linkedVoteId.value) dropQuery('main')
  }

  // Link and list may arrive in either order, so both are watched. The id is cleared before
  // opening, which makes the link work once; the watcher's next run stops at the missing id. An
  // unknown id opens nothing.
  watch([linkedVoteId, officialVoteList], ([id, votes]) => {
    if (!id || !votes) return
    linkedVoteId.value = undefined
    const vote = votes.find(({ VotingID }) => String(VotingID) === id)
    if (vote) void openVote(vote, 'official')
  })

  return { communityId, tab, officialVoteList, lists, enter, changeTab, handleVoteNavigation, openVote }
}
