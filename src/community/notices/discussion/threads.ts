import { reactive } from 'vue'
import { listOf, type SentList } from '@/base/data'
import type { DiscussionComment, ReactType } from '@/backend/endpoints/discussion'
import type { Id } from '@/backend/http'

/** A comment with the replies that are loaded so far, oldest first. Threads are changed in place. */
export interface Thread extends DiscussionComment {
  Child: { Total: number; NextPageToken: string; AllComment: DiscussionComment[] }
}

export const toThread = ({ Child, ...comment }: DiscussionComment): Thread =>
  reactive({
    ...comment,
    Child: {
      Total: Child?.Total ?? 0,
      NextPageToken: Child?.NextPageToken ?? '',
      AllComment: Child?.LastComment ? [Child.LastComment] : [],
    },
  })

export const isVisible = ({ Status }: DiscussionComment) => Status?.Id === 1

/** Every loaded copy of a comment or reply: the list and the floor sheet each have their own. */
export const copiesOf = (threads: Thread[], id: Id) =>
  threads.flatMap((thread) => [thread, ...thread.Child.AllComment]).filter(({ Id }) => String(Id) === String(id))

/** A comment's reactions after the member has chosen `type`, or taken the choice back with null. */
export function withReaction(comment: Pick<DiscussionComment, 'Reacts' | 'ReactType'>, type: ReactType | null) {
  const Reacts = listOf(comment.Reacts).map(({ Type, Count }) => ({
    Type,
    Count: Count + Number(Type === type) - Number(Type === comment.ReactType),
  }))
  return { Reacts, ReactType: type }
}

const isNewTo = (thread: Thread) => (reply: DiscussionComment) => !copiesOf([thread], reply.Id).length

/** `replies` come nearest first. */
export function prependReplies(thread: Thread, replies: SentList<DiscussionComment>) {
  thread.Child.AllComment.unshift(...listOf(replies).filter(isNewTo(thread)).reverse())
}

/** Without its page token, the host continues from the oldest reply that is left. */
export function foldBefore({ Child }: Thread, id: Id) {
  const place = Child.AllComment.findIndex(({ Id }) => String(Id) === String(id))
  if (place > 0) Object.assign(Child, { AllComment: Child.AllComment.slice(place), NextPageToken: '' })
}

export function appendReply(thread: Thread, reply: DiscussionComment) {
  if (!isNewTo(thread)(reply)) return // a reload has brought it already
  thread.Child.AllComment.push(reply)
  thread.Child.Total++
}
