import { defineStore } from 'pinia'
import type { BuilderRedirect } from '@/backend/endpoints/construction'
import type { VoteDetailRecord } from '@/backend/endpoints/votes'
import type { Id } from '@/backend/http'
import { memberRef, onMemberGone } from '@/backend/store/state'

/** The household that votes. */
interface VoteData {
  tabletName?: string
  tabletId?: Id
}

/** What the lists of announcements, rules, feedback, votes and builder services hand to the page they open. */
export const useNoticeStore = defineStore('notice', () => {
  const annData = memberRef({ detailId: '', comId: '' })
  const rulesData = memberRef<Record<'typeId' | 'detailId', Id | null>>({ typeId: null, detailId: null })
  const feedbackData = memberRef({ detailId: '', comId: '' })
  const voteData = memberRef<VoteData>({})
  /** The votes by the path of their ballot's page. A push can open one above another. */
  const ballotVotes = memberRef<Partial<Record<string, VoteDetailRecord>>>({}, onMemberGone)
  const constructionMemberAuthData = memberRef<BuilderRedirect | null>(null)

  return { annData, rulesData, feedbackData, voteData, ballotVotes, constructionMemberAuthData }
})
