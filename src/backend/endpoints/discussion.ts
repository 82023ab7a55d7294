import type { SentList } from '@/base/data'
import { discussionRequest } from '../hosts'
import { url, type Id } from '../http'
import { useAppStore } from '../store/appStore'

const { member, memberOrAnonymous, open } = discussionRequest

/** 1 like, 2 unlike */
export type ReactType = 1 | 2

export interface CommentAuthor {
  /** 1 a resident, 2 the editors */
  Type: number
  Name?: string | null
  ProfileImageUrl?: string | null
  Community?: { City?: string | null } | null
  ShareSettings?: { HideMemberInformation: boolean } | null
}

export interface DiscussionComment {
  Id: Id
  /** Plain text. */
  Content: string | null
  CreatedAt: string
  /** "12F", or "12F-3" for a reply. */
  FloorTag: string | null
  IsCreator: boolean
  /** The member's own reaction. */
  ReactType?: ReactType | null
  Reacts: SentList<{ Type: number; Count: number }>
  /** `Id` 1 is visible, any other deleted. `Reason` 1: by its author, 2: for breaking the guidelines. */
  Status: { Id: number; Reason?: number | null } | null
  User: CommentAuthor | null
  /** A top-level comment comes with its newest reply only. */
  Child?: { Total: number; LastComment?: DiscussionComment | null; NextPageToken: string | null } | null
}

interface CommentPage {
  Comments: SentList<DiscussionComment>
  Pagination: { HasNextPage: boolean; NextPageToken: string | null } | null
}

/** `OrderBy` 1 is newest first, 2 oldest first. */
export const getDiscussionComments = (id: Id, query: { OrderBy: number; MaxCount: number; PageToken?: string }) =>
  (useAppStore().loginStatus ? memberOrAnonymous : open).get<CommentPage>(url`/v3.34/Discussion/${id}/Comments`, query)

export const postDiscussionComment = (id: Id, body: { IdempotencyKey: number; Content: string; ParentId?: Id }) =>
  member.post<{ Comment: DiscussionComment }>(url`/v3.34/Discussion/${id}/Comment`, body)

export const deleteDiscussionComment = (id: Id) => member.delete(url`/v3.32/Discussion/Comment/${id}`)

export const putDiscussionCommentReact = ({ CommentId }: { CommentId: Id }, body: { Type: ReactType }) =>
  member.put(url`/v3.32/Discussion/Comment/${CommentId}/React`, body, { resends: true })

export const deleteDiscussionCommentReact = ({ CommentId }: { CommentId: Id }) =>
  member.delete(url`/v3.32/Discussion/Comment/${CommentId}/React`, undefined, { resends: true })

interface ReplyQuery {
  Id: Id
  /** The oldest reply that is loaded. */
  'LastSubComment.Id': Id
  MaxCount: number
  PageToken?: string
}

/** Older replies, nearest first. */
export const getDiscussionCommentReplies = (query: ReplyQuery) =>
  member.get<CommentPage & { Total: number }>(url`/v3.34/Discussion/Comment/${query.Id}/Comments`, query)

export const getDiscussionCommentByFloorTag = ({ Id, FloorTag }: { Id: Id; FloorTag: string }) =>
  member.get<{ Exist: boolean; Comment: DiscussionComment | null }>(
    url`/v3.34/Discussion/${Id}/FloorTag/${FloorTag}/Comment`,
  )
