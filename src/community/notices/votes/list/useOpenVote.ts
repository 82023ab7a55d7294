/*
 * Decides which page a tapped vote leads to. It settles the household first, records it in the
 * notice store for the page that follows, logs the opening, and then returns the navigation as a
 * function instead of running it inside the action. A closed or already cast vote leads to the
 * result, an open one to its details.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { joinTexts, listOf } from '@/base/data'
import { timeOf } from '@/base/dates'
import type { VoteSummary } from '@/backend/endpoints/votes'
import { chooseAction } from '@/device/dialogs/pickers'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useNoticeStore } from '../../noticeStore'
import { t } from '../texts'

export type VoteKind = 'official' | 'community' | 'closed'

async function chooseHousehold({ VoteInfo }: VoteSummary) {
  const households = listOf(VoteInfo)
  if (!households.length) $alert(t('VoteList.NoHousehold'))
  // One household needs no question. With none, the result is undefined, which ends the opening
  // after the alert.
  if (households.length <= 1) return households[0]
  const index = await chooseAction({
    title: t('VoteList.ConfimTitle1'),
    options: households.map(({ TabletName, IsVote }) =>
      joinTexts([TabletName, IsVote ? `(${t('VoteList.Voted')})` : '']),
    ),
  })
  return index === null ? undefined : households[index]
}

function logOpening({ VotingID, Title, CommunityName }: VoteSummary, kind: VoteKind) {
  // The closed list doesn't tell the two sorts apart by `kind`, so there the community name
  // decides.
  const isOfficial = kind === 'closed' ? CommunityName === 'Dovrin' : kind === 'official'
  const event = kind === 'closed' ? '社區投票已截止' : '社區投票進行中'
  void $firebaseLogEvent(event, [isOfficial ? '官方' : '一般', VotingID, Title].join('_'))
}

/** Asks which household acts, then opens the vote for it, or the result if it can't vote any more. */
export function useOpenVote() {
  const page = usePageNavigation()

  return useAction(async (vote: VoteSummary, kind: VoteKind) => {
    const household = await chooseHousehold(vote)
    if (!household) return
    const params = { id: vote.VotingID, tabletId: household.TabletID }
    const openResult = () => page.open('voteResult', params)
    // Must be set before a page opens, because useVoteDetail takes the household's name from here.
    useNoticeStore().voteData = { tabletName: household.TabletName, tabletId: household.TabletID }
    logOpening(vote, kind)

    if (kind === 'closed') return openResult
    // A vote can pass its due date while it still stands in a list of running votes. The member
    // then confirms before seeing the result.
    if (timeOf(vote.DueDate) < Date.now())
      return async () => {
        const question = { confirmText: t('VoteList.ConfimTitle2'), confirmButton: t('VoteList.ConfirmButton1') }
        if (await $confirm(question)) openResult()
      }
    return household.IsVote ? openResult : () => page.open('voteDetail', params)
  }).run
}
