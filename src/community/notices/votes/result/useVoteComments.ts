/*
 * Manages the comments below a vote's result: reading, posting, editing and deleting. Posting
 * reloads the whole list, since the new comment's id comes from the server, while edits and
 * deletions change the loaded rows locally once the request has succeeded. `msgInput` holds the
 * new comment and `editInfo` the one being edited, so the two texts don't mix. A change of the
 * login status empties both and reads the list again.
 */
import { ref, watch } from 'vue'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import {
  votingDeleteVotingComment,
  votingGetVotingComments,
  votingGetVotingCommentsCount,
  votingInsertVotingComment,
  votingUpdateVotingComment,
  type VoteComment,
} from '@/backend/endpoints/votes'
import { listFrom, type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { unlessDone } from '@/backend/writeOnce'
import { chooseAction } from '@/device/dialogs/pickers'
import { $alert, $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { sendOnce } from '@/shell/dialogs/sendOnce'
import { keepDraft } from '@/shell/forms/keepDraft'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { linkTo } from '@/shell/router/views'
import { showToptip } from '@/ui/topTip'
import { t } from '../texts'
import { useCommentName } from './useCommentName'

/** The list endpoint wants a row count, so the count is read first. */
async function readComments(vid: string, tabletID: string) {
  const count = (await votingGetVotingCommentsCount({ vid, tabletID })).Data
  // Without comments there is no row count to ask for, so the second request is skipped.
  if (!count) return []
  const deviceCode = $getLocalStorageControl('code')
  return listFrom(await votingGetVotingComments({ deviceCode, vid, tabletID, 'pp.page': 0, 'pp.row': count }))
}

interface Handlers {
  /** A new comment is in the list. */
  onPosted: () => unknown
  /** The list failed to load. */
  onError: (error: unknown) => unknown
}

export function useVoteComments(VotingID: string, TabletID: string, { onPosted, onError }: Handlers) {
  const store = useAppStore()
  const { userName, editName } = useCommentName()
  // The key names the vote but not the household, so an unfinished comment is shared by the
  // households of one vote.
  const { state: msgInput } = keepDraft(`voteComment/${VotingID}`, () => ref(''))
  const editInfo = ref<{ id: Id; text: string } | null>(null)
  const { data: comments, failure, load } = useLoad(() => readComments(VotingID, TabletID), [], { onError })

  // Which comments are one's own depends on who is signed in.
  watch(
    () => store.loginStatus,
    () => {
      msgInput.value = ''
      editInfo.value = null
      void load()
    },
  )

  const { run: sendComment, busy: isSending } = useAction(
    async () => {
      if (!msgInput.value) return void showToptip(t('VoteResult.Alert2'))
      // Without a name this run only asks for one. The text stays in the field, and the member has
      // to send again.
      if (!userName.value) return editName()
      // Copied before sending, so that the subject and the request hold the same text even if the
      // field changes meanwhile.
      const [UserName, Message] = [userName.value, msgInput.value]
      // The message is part of the subject, so two different comments on one vote count as
      // separate submissions.
      const comment = {
        subject: `vote comment ${VotingID} ${Message}`,
        title: t('VoteResult.Comment'),
        page: linkTo('voteResult', { id: VotingID, tabletId: TabletID }),
      }
      await sendOnce(comment, () => votingInsertVotingComment({ VotingID, TabletID, UserName, Message }))
      // Cleared only after a successful send; after an error the text is still there for another
      // try.
      msgInput.value = ''
      await load()
      return onPosted
    },
    {
      errors: { default: () => $showToast(t('VoteResult.Alert1')) },
      cooldown: 500,
    },
  )

  const { run: remove } = useAction(
    async (CommentID: Id) => {
      const sent = votingDeleteVotingComment({ VotingID, TabletID, CommentID })
      // The check reads the comments afresh and is true when none has this id any more, which
      // means that the deletion has taken effect.
      await unlessDone(sent, async () =>
        (await readComments(VotingID, TabletID)).every(({ CommentsID }) => CommentsID !== CommentID),
      )
      comments.value = comments.value.filter(({ CommentsID }) => CommentsID !== CommentID)
    },
    {
      spinner: true,
      errors: { default: () => $showToast(t('VoteResult.Alert4')) },
    },
  )

  const { run: editMsg } = useAction(async ({ CommentsID, Content }: VoteComment) => {
    // Only one comment can be edited at a time, so starting another can't overwrite unsaved text.
    if (editInfo.value) return $alert(t('VoteResult.Alert3'))
    const action = await chooseAction({
      title: t('VoteResult.ModeConfirmTitle'),
      options: [t('VoteResult.ModeBtn1'), t('VoteResult.ModeBtn2')],
    })
    // The index follows the order of `options`: 0 edits and 1 deletes after a question. A
    // dismissed picker matches neither.
    if (action === 0) editInfo.value = { id: CommentsID, text: Content }
    const question = {
      confirmText: t('VoteResult.DeleteText'),
      confirmButton: t('General.Confirm'),
      isDestructive: true,
    }
    if (action === 1 && (await $confirm(question))) await remove(CommentsID)
  })

  const cancelEdit = () => (editInfo.value = null)

  const { run: updateMsg, busy: isUpdating } = useAction(
    async () => {
      // Covers both cases, no edit in progress and an emptied text; neither sends a request.
      if (!editInfo.value?.text) return $alert(t('VoteResult.Alert6'))
      // Taken out before the request, because cancelEdit sets `editInfo` to null while `id` and
      // `text` are still needed for the row.
      const { id, text } = editInfo.value
      await votingUpdateVotingComment({ VotingID, TabletID, CommentID: id, Message: text })
      cancelEdit()
      // Builds a new list with a new object for the changed row, and keeps the other rows as they
      // are.
      comments.value = comments.value.map((row) => (row.CommentsID === id ? { ...row, Content: text } : row))
    },
    { errors: { default: () => $showToast(t('VoteResult.Alert5')) } },
  )

  const writing = { userName, msgInput, isSending, editName, sendComment }
  const editing = { editInfo, isUpdating, editMsg, cancelEdit, updateMsg }
  return { comments, failure, load, ...writing, ...editing }
}
