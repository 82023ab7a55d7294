/*
 * Shows one vote's details, switches off its reminders and hands the vote over to the ballot page.
 * The household comes from the route or, failing that, from what the previous page left in the
 * notice store. Vote and reminder state load together on entry, and again on later entries only
 * while there is no vote.
 */
import { computed } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { postVoting, votingDetail, votingGetVotingDropNotify } from '@/backend/endpoints/votes'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useNoticeStore } from '../noticeStore'
import { t } from './texts'
import { ballotPath } from './voteRecords'

export function useVoteDetail(id: string, routeTabletId?: string) {
  const page = usePageNavigation()
  const notices = useNoticeStore()

  const handedOver = notices.voteData
  const tabletId = routeTabletId ?? handedOver.tabletId
  // The stored name may belong to another household, so it is used only if the ids match. They are
  // compared as text, since a route can give '5' where the store has 5.
  const tabletName = String(tabletId) === String(handedOver.tabletId) ? handedOver.tabletName : undefined

  const {
    data: vote,
    waiting,
    failure,
    load,
  } = useLoad(async () => dataOf(await votingDetail({ vid: id })), null, {
    immediate: false,
    onError: () => page.backIfOffline(300),
  })
  const { data: remindersOn, load: getNotify } = useLoad(
    async () => dataOf(await votingGetVotingDropNotify({ sn: id })) === 0,
    true,
    { immediate: false },
  )

  usePageEvents({
    pageBeforeIn() {
      void $firebaseSetCurrentScreen('vote_content')
      if (!vote.value) void Promise.all([load(), getNotify()])
    },
  })

  const { run: stopReminders } = useAction(
    async () => {
      const answer = dataOf(await postVoting(Number(id)))
      // The state is read again before the answer is judged, because the check on `remindersOn`
      // below depends on the new value.
      await getNotify()
      if (answer === 'success') return () => $showToast(t('VoteDetail.Alert1'))
      // Any other answer means "already off" or is a refusal: the reminder state tells which.
      if (remindersOn.value) throw new Error('The reminders are still on')
      return () => $showToast(t('VoteDetail.Alert2'))
    },
    { spinner: true },
  )

  function cancelRemind() {
    void $firebaseLogEvent('vote', 'vote_取消提醒')
    void stopReminders()
  }

  function goVote() {
    void $firebaseLogEvent('vote', 'vote_開始投票')
    if (!useAppStore().onLineType) return $disconnectionShowToast()
    if (!vote.value || tabletId === undefined) return
    // Both entries must be stored before the page opens: useBallot looks the vote up by this path
    // as soon as it is set up, and goes back if it is missing.
    notices.voteData = { tabletId, tabletName }
    notices.ballotVotes[ballotPath(id, tabletId)] = vote.value
    page.open('voting', { id, tabletId })
  }

  // `remindersOn` starts as true, so the loaded vote is required too; otherwise the action would
  // be offered before anything is known.
  const canCancelRemind = computed(() => !!vote.value && remindersOn.value)
  const canVote = computed(() => !!vote.value && tabletId !== undefined)
  return { vote, waiting, failure, load, tabletName, canCancelRemind, canVote, cancelRemind, goVote }
}
