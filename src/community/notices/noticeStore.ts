import type { BuilderRedirect } from '@/backend/endpoints/construction'
import type { VoteDetailRecord } from '@/backend/endpoints/votes'
import type { Id } from '@/backend/http'
import { memberState, merging, onMemberGone, shared } from '@/backend/store/state'

/** The household that votes. */
interface VoteData {
  tabletName?: string
  tabletId?: Id
}

/** What the lists of announcements, rules, feedback, votes and builder services hand to the page they open. */
export const useNoticeStore = shared(() => {
  const [annData, setAnn] = merging(memberState({ detailId: '', comId: '' }))
  const [rulesData, setRulesDataDetailId] = merging(
    memberState<Record<'typeId' | 'detailId', Id | null>>({ typeId: null, detailId: null }),
  )
  const [feedbackData, setFeedbackData] = merging(memberState({ detailId: '', comId: '' }))
  const [voteData, setVoteData] = merging(memberState<VoteData>({}))
  /** The votes by the path of their ballot's page. A push can open one above another. */
  const [ballotVotes, setBallotVotes] = merging(
    memberState<Partial<Record<string, VoteDetailRecord>>>({}, onMemberGone),
  )
  const [constructionMemberAuthData, setConstructionMemberAuthData] = memberState<BuilderRedirect | null>(null)

  return {
    annData,
    setAnnData: ({ comId }: { comId: string }) => setAnn({ comId }),
    setAnnDataDetailId: (detailId: string) => setAnn({ detailId }),
    rulesData,
    setRulesDataDetailId,
    feedbackData,
    setFeedbackData,
    voteData,
    setVoteData,
    ballotVotes,
    setBallotVotes,
    constructionMemberAuthData,
    setConstructionMemberAuthData,
  }
})
