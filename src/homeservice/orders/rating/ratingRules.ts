import type { ScoreTag } from '@/backend/endpoints/ratings'

export interface RatingDraft {
  /** 1 to 5; 0 for none yet. */
  score: number
  tagList: ScoreTag[]
  note: string
}

export const maxChoices = 9

/** Scores above 3 choose from the praising tags, the others from the critical ones. */
export const isPositive = (score: number) => score > 3

/** The draft with another score. Tags of the other kind are dropped. */
export const withScore = (draft: RatingDraft, score: number): RatingDraft => ({
  ...draft,
  score,
  tagList: isPositive(score) === isPositive(draft.score) ? draft.tagList : [],
})

/** A score and a note are needed. A note of spaces doesn't count. */
export const isComplete = ({ score, note }: RatingDraft) => score > 0 && /[^ ]/.test(note)

/** The groups of tags by the server's words for them. */
export const tagGroups = { Operation: '平台', Quality: '供應商', Consultation: '客服' } as const

export const tagsToSend = ({ score, tagList }: RatingDraft) =>
  tagList
    .filter((tag) => tag.IsPositive === isPositive(score))
    .map(({ ScoreTagId, IsPositiveName, ScoreTagTypeName, TagName }) => ({
      OrderScoreId: ScoreTagId,
      PositiveName: IsPositiveName,
      ScoreTagTypeName,
      TagName,
    }))
