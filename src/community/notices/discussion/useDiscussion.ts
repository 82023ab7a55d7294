/*
 * Runs the comment area of one discussion: reading, replying, reacting and deleting. Each comment
 * read becomes a thread, and a single floor can be read into a sheet as a thread of its own.
 * Actions change the shown threads in place and then call `keepChange`, so that a reading under
 * way can't bring back the older state. A sent reply is appended to its thread if that is in the
 * list; otherwise the list loads again, and for a top-level comment it first switches to newest
 * first.
 */
import { ref, shallowRef, watch } from 'vue'
import { listOf } from '@/base/data'
import {
  deleteDiscussionComment,
  getDiscussionCommentByFloorTag,
  getDiscussionCommentReplies,
  getDiscussionComments,
  postDiscussionComment,
  type DiscussionComment,
} from '@/backend/endpoints/discussion'
import { dataOf, type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $alert, $confirm, $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import { sendOnce } from '@/shell/dialogs/sendOnce'
import { keepDraft } from '@/shell/forms/keepDraft'
import { useAction } from '@/shell/page/useAction'
import { useLatestRequest } from '@/shell/page/useLoad'
import { linkTo } from '@/shell/router/views'
import { usePagedLoad } from '@/shell/page/usePagedLoad'
import { t } from './texts'
import { appendReply, copiesOf, foldBefore, prependReplies, toThread, type Thread } from './threads'
import { signedInOnly, useReactions } from './useReactions'

export const newestFirst = 1
export const oldestFirst = 2
export const maxCommentLength = 300

/** A token belongs to the order that it was issued for. */
interface Cursor {
  OrderBy: number
  PageToken: string
}

const silently = { errors: { default: () => undefined } }

/** `onNewFloor` runs when the member's new top-level comment is about to appear at the top, `onNewReply` for a reply. */
export function useDiscussion(discussionId: string, onNewFloor: () => void, onNewReply: (id: Id) => void) {
  const store = useAppStore()
  const order = ref(newestFirst)

  // Extends the thread in place, starting from its oldest reply, so a thread without replies has
  // nothing to start from and is left alone. The token is replaced together with the replies,
  // because the next call continues from both.
  async function loadEarlierReplies(thread: Thread) {
    const {
      AllComment: [oldest],
      NextPageToken,
    } = thread.Child
    if (!oldest) return
    const query = { Id: thread.Id, 'LastSubComment.Id': oldest.Id, MaxCount: 10, PageToken: NextPageToken || undefined }
    const { Comments, Pagination, Total } = dataOf(await getDiscussionCommentReplies(query))
    prependReplies(thread, Comments)
    Object.assign(thread.Child, { Total, NextPageToken: Pagination?.NextPageToken ?? '' })
  }

  /** When the page reads again, each thread begins where it did, and new replies come below. */
  async function withShownReplies(comment: DiscussionComment): Promise<Thread> {
    const thread = toThread(comment)
    const first = comments.items.find(({ Id }) => Id === comment.Id)?.Child.AllComment[0]
    if (!first || !store.loginStatus) return thread // a visitor may read the latest reply only
    // Reads backwards until the reply that used to be first turns up. `count` is the length before
    // each round: a thread of 1 reply that grows to 11 goes on, but a round that adds nothing ends
    // the loop. Without it, a first reply that the host no longer returns would be sought forever.
    let count = 0
    while (count < thread.Child.AllComment.length && !copiesOf([thread], first.Id).length) {
      count = thread.Child.AllComment.length
      await loadEarlierReplies(thread)
    }
    // The last round can bring replies older than the former first one.
    foldBefore(thread, first.Id)
    return thread
  }

  // The order comes with the cursor for a further page, and from `order` only for the first one.
  async function getComments({ OrderBy, PageToken }: Cursor = { OrderBy: order.value, PageToken: '' }) {
    const { Comments, Pagination } = dataOf(
      await getDiscussionComments(discussionId, { OrderBy, MaxCount: 10, PageToken }),
    )
    // A host that returns the token it was just sent would otherwise make the list ask for the
    // same page again and again.
    const token = Pagination?.HasNextPage && Pagination.NextPageToken
    return {
      items: await Promise.all(listOf(Comments).map(withShownReplies)),
      next: token && token !== PageToken ? { OrderBy, PageToken: token } : null,
    }
  }

  const comments = usePagedLoad(getComments, { id: ({ Id }) => Id })
  watch(() => store.loginStatus, comments.load) // own comments and reactions are marked by the host

  /** A reading that started before a thread was changed would undo that change on screen. */
  function keepChange() {
    if (comments.waiting) void comments.load()
    else comments.items = [...comments.items] // an unnoticed one then starts again
  }

  function selectOrder(chosen: number) {
    if (chosen === order.value) return
    order.value = chosen
    // `order` must be set by now, because a load from the start reads it.
    void comments.load()
  }

  /** The floor in the floor sheet; null if it doesn't exist. */
  const floor = shallowRef<Thread | null>(null)
  const isFloorOpen = ref(false)
  // The floor's thread is an object of its own, even if the same comment is in the list, so a
  // change has to reach both copies.
  const shownThreads = () => (floor.value ? [...comments.items, floor.value] : comments.items)

  const floorRequest = useLatestRequest(() => store.onLineType || $disconnectionShowToast())
  // An answer opens the sheet, so one that arrived after closing would open it again.
  watch(isFloorOpen, (isOpen) => isOpen || floorRequest.cancel())

  const openFloor = (FloorTag: string) =>
    floorRequest.send(
      async () => dataOf(await getDiscussionCommentByFloorTag({ Id: discussionId, FloorTag })),
      ({ Exist, Comment }) => {
        // Set before opening, so that the sheet doesn't show the previous floor.
        floor.value = Exist && Comment ? toThread(Comment) : null
        isFloorOpen.value = true
      },
    )

  const { run: showMore } = useAction(async (thread: Thread) => {
    await loadEarlierReplies(thread)
    keepChange()
  }, silently)

  const { draft, replyTo } = keepDraft(`discussion/${discussionId}`, () => ({
    draft: ref(''),
    replyTo: shallowRef<{ floor: string; parentId: Id } | null>(null),
  })).state

  function tagFloor(floor: string, parentId: Id) {
    replyTo.value = { floor, parentId }
    const tagged = `${draft.value && `${draft.value} `}@${floor} `
    if (floor && tagged.length <= maxCommentLength) draft.value = tagged // a cut mention could name another floor
  }

  const showBan = () =>
    $alert({ alertTitle: t('Discussion.ErrorAlertTitle'), alertText: t('Discussion.ErrorAlertText') })

  // Does nothing for a reply, which belongs in its thread and not at the top of the list.
  function goToNewComment(parentId?: Id) {
    if (parentId !== undefined) return
    order.value = newestFirst
    onNewFloor()
  }

  const { run: post, busy: isSending } = useAction(
    async () => {
      // Taken before the wait, because the user can go on typing. Afterwards only the sent text is
      // cut off: if "Hi" was sent and the draft is now "Hi there", "there" remains.
      const [Content, reply] = [draft.value, replyTo.value]
      const ParentId = reply?.parentId
      const comment = {
        subject: `comment ${discussionId} ${ParentId ?? ''} ${Content}`,
        title: t('Discussion.CommentArea'),
        page: linkTo('discussion', { id: discussionId }),
        isRecognised: true,
      }
      const sent = await sendOnce(comment, (IdempotencyKey) =>
        postDiscussionComment(discussionId, { IdempotencyKey, Content, ParentId }),
      )
      // The user may have begun the next comment.
      if (draft.value.startsWith(Content)) draft.value = draft.value.slice(Content.length).trimStart()
      // Compared as objects: `tagFloor` makes a new one on each call, so a target chosen during
      // the sending is kept, even for the same floor.
      if (replyTo.value === reply) replyTo.value = null
      // Finds nothing for a top-level comment, or for a reply whose thread is not in the list.
      // Both then need a new load.
      const parent = comments.items.find(({ Id }) => Id === ParentId)
      if (parent && sent?.Comment) {
        appendReply(parent, sent.Comment)
        onNewReply(sent.Comment.Id)
        keepChange()
      } else {
        goToNewComment(ParentId)
        void comments.load()
      }
    },
    {
      errors: {
        403004: showBan,
        // The comment may have arrived, so the list is put in the order that would show it at the
        // top. The draft is not cut, since that happens only after a confirmed sending.
        unknown() {
          goToNewComment(replyTo.value?.parentId)
          return reloadToCheck()
        },
      },
    },
  )
  // A blank draft stops here, before a visitor would be sent to the login screen.
  const sendComment = () => draft.value.trim() && signedInOnly(post)()

  /** The member's own comment that the edit sheet is open for. */
  const editId = ref<Id | null>(null)

  const { run: deleteComment } = useAction(
    async (id: Id) => {
      await deleteDiscussionComment(id)
      // The comment keeps its place in the thread and only its status changes, in the list and in
      // the floor sheet alike.
      for (const copy of copiesOf(shownThreads(), id)) copy.Status = { Id: 2, Reason: 1 }
      keepChange()
    },
    { spinner: true },
  )

  async function checkDeleteComment() {
    // Held from before the question, so that the answer applies to the comment it was asked about.
    const id = editId.value
    if (id === null) return
    const question = {
      confirmTitle: t('Discussion.DeleteCommentAlertTitle'),
      confirmText: t('Discussion.DeleteCommentAlertContent'),
      confirmButton: t('Discussion.DeleteCommentAlertButton1'),
      cancelButton: t('Discussion.DeleteCommentAlertButton2'),
      isDestructive: true,
    }
    if (await $confirm(question)) {
      await deleteComment(id)
      editId.value = null
    }
  }

  return {
    comments,
    order,
    selectOrder,
    floor,
    isFloorOpen,
    openFloor: signedInOnly(openFloor),
    showMore: signedInOnly(showMore),
    clickReact: useReactions(shownThreads, keepChange),
    draft,
    replyTo,
    tagFloor,
    isSending,
    sendComment,
    editId,
    checkDeleteComment,
  }
}
