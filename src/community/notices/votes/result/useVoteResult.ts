/*
 * Loads a vote's result for one household and controls the ways out of the page. The result is
 * read on each entry, so it is current after a repeated vote. A result that the server withholds
 * makes the page leave with a message, whereas other errors are passed on as failures of the load.
 */
import { computed } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { votingResult } from '@/backend/endpoints/votes'
import { dataOf, errorCode } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useBackKey } from '@/shell/router/backKey'
import { t } from '../texts'

export function useVoteResult(id: string, tabletId: string) {
  const store = useAppStore()
  const page = usePageNavigation()

  /** Never returns to a ballot that has been sent. */
  const handleBack = () => (page.cameFrom('voting') ? page.backTo('/vote/voteList') : page.back())
  useBackKey(handleBack)

  const isHidden = (error: unknown) => errorCode(error) === 403000

  function onError(error: unknown) {
    // The hidden case comes first because it applies online too. Being offline ends the page only
    // while there is no result to show.
    if (isHidden(error)) page.toastAndBack(t('VoteResult.Optimization'), 1000, handleBack)
    else if (!store.onLineType && !result.value) page.toastAndBack(t('General.NetworkError'), 1000, handleBack)
  }

  /** A hidden result is no failure, which one could try again: the page leaves. */
  function leaveIfHidden(error: unknown) {
    // Rethrowing lets useLoad treat other errors as failures. For a hidden result, null stands in
    // and onError is called here, since the promise no longer rejects.
    if (!isHidden(error)) throw error
    onError(error)
    return null
  }
  const read = () => votingResult({ vid: id, tabletID: tabletId }).then(dataOf).catch(leaveIfHidden)
  const { data: result, waiting, failure, load } = useLoad(read, null, { immediate: false, onError })

  usePageEvents({
    pageBeforeIn() {
      void $firebaseSetCurrentScreen('vote_result')
      void load()
    },
  })

  // Both flags must be 1; until the result has loaded this is false.
  const canRevote = computed(() => result.value?.Revote === 1 && result.value.IsCheck === 1)

  function revote() {
    void $firebaseLogEvent('vote', 'vote_重新投票')
    // Opens the details rather than the ballot, because goVote there stores the vote that the
    // ballot page needs.
    if (store.onLineType) page.open('voteDetail', { id, tabletId })
    else $disconnectionShowToast()
  }

  return { result, waiting, failure, load, onError, canRevote, revote, handleBack }
}
