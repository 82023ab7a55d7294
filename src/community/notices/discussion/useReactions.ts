import {
  deleteDiscussionCommentReact,
  putDiscussionCommentReact,
  type DiscussionComment,
  type ReactType,
} from '@/backend/endpoints/discussion'
import { LostWrite, type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { reportIfBug } from '@/shell/page/reportIfBug'
import { reloadPages } from '@/shell/page/useLoad'
import { loginScreenOpen } from '@/shell/router/screens'
import { copiesOf, withReaction, type Thread } from './threads'

/** Runs the action for a member, and opens the login screen for a visitor. */
export const signedInOnly =
  <Values extends unknown[]>(action: (...values: Values) => Promise<void>) =>
  (...values: Values) =>
    useAppStore().loginStatus ? action(...values) : loginScreenOpen()

/** Returns the handler of a tap on like or unlike. A failure changes nothing and shows nothing. */
export function useReactions(shownThreads: () => Thread[], onChanged: () => unknown) {
  const pending = new Set<Id>()

  return signedInOnly(async (comment: DiscussionComment, tapped: ReactType) => {
    const CommentId = comment.Id
    if (pending.has(CommentId)) return
    pending.add(CommentId)
    const Type = comment.ReactType === tapped ? null : tapped
    try {
      await (Type ? putDiscussionCommentReact({ CommentId }, { Type }) : deleteDiscussionCommentReact({ CommentId }))
      for (const copy of copiesOf(shownThreads(), CommentId)) Object.assign(copy, withReaction(copy, Type))
      onChanged()
    } catch (error) {
      reportIfBug(error)
      if (error instanceof LostWrite) reloadPages()
    } finally {
      pending.delete(CommentId)
    }
  })
}
