/*
 * Runs the ballot page, from the restored draft to the sent vote. nextStep checks the answers,
 * asks for consent unless it is ticked, and then either sends at once or opens the contact form,
 * whose data goes to sendInfo. sendInfo is the one place that sends; success sets `isCast` and
 * drops the draft, after which the page can only lead on to the result or the vote list. The vote
 * itself must already be in the notice store when this is called.
 */
import { reactive, ref } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import { votingInsertVotingRecord, votingResult, type VoteResultRecord } from '@/backend/endpoints/votes'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $confirm, $errorAlert } from '@/shell/dialogs/dialogs'
import { offerToCheck, reloadBehind } from '@/shell/dialogs/lostResponse'
import { sendOnce } from '@/shell/dialogs/sendOnce'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { keepDraft } from '@/shell/forms/keepDraft'
import { useAction } from '@/shell/page/useAction'
import { useAgreement, type Fact } from '@/shell/page/useAgreement'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useBackKey } from '@/shell/router/backKey'
import { linkTo } from '@/shell/router/views'
import { repeatAtTop } from '@/ui/topTip'
import { useNoticeStore } from '../../noticeStore'
import { t } from '../texts'
import { ballotPath, plainText } from '../voteRecords'
import { answersOf, emptyBallot, findGap } from './answers'
import { contactRows, noContact, type Contact } from './contactForm'

/**
 * Gives one fact per chosen option, so a question with two choices yields two facts with the same
 * label.
 */
const chosenIn = ({ QuestionList }: VoteResultRecord): Fact[] =>
  listOf(QuestionList).flatMap(({ Topic, CandidateList }) =>
    CandidateList.filter(({ Vote }) => Vote).map(({ Content }) => ({ label: Topic, value: plainText(Content) })),
  )

/** `showGap` brings the first unanswered question into view. */
export function useBallot(id: string, tabletId: string, showGap: () => unknown) {
  const page = usePageNavigation()
  // useVoteDetail stores the vote under the same path before it opens this page. Without it `vote`
  // is null, `asked` stays empty, and pageAfterIn goes back.
  const vote = useNoticeStore().ballotVotes[ballotPath(id, tabletId)] ?? null
  const asked = listOf(vote?.QuestionList)

  /** The household's ballot, if a new one would replace it. Null also if that can't be read, which stops nobody. */
  const readEarlierBallot = () =>
    votingResult({ vid: id, tabletID: tabletId })
      .then(dataOf)
      .then(
        (result) => (result.Revote === 1 ? chosenIn(result) : null),
        () => null,
      )

  const store = useAppStore()
  // The question ids are part of the key, for example `ballot/5/7,8`, so answers are not restored
  // into a vote that asks other questions.
  const { state: draft, forget: forgetDraft } = keepDraft(
    `ballot/${tabletId}/${asked.map(({ QuestionID }) => QuestionID).join()}`,
    () => ({
      questions: reactive(emptyBallot(asked)),
      contactInfo: reactive(contactRows(vote?.View ?? null, store.loginStatus ? store.personalInfo : null)),
      allowData: ref(false),
      earlierBallot: vote && readEarlierBallot(),
    }),
  )
  const { questions, contactInfo, allowData, earlierBallot } = draft
  const memberInfoShow = ref(false)
  const isCast = ref(false)

  usePageEvents({
    pageBeforeIn: () => $firebaseSetCurrentScreen('vote_issue'),
    pageAfterIn() {
      // Coming back to this page after sending, for instance from the result, must not show the
      // ballot again.
      if (isCast.value) leaveSentBallot()
      else if (!vote) page.back()
    },
  })

  function checkAnswer() {
    const gap = findGap(questions)
    if (!gap) return true
    // `gap.place` is either a question without a choice or a chosen option without its note. Only
    // the question has a CandidateList, which selects the message. The warning is also stored on
    // that place.
    const text = 'CandidateList' in gap.place ? 'Voting.NotChoose' : 'Voting.NotType'
    gap.place.warning = t(text, { option: gap.number })
    repeatAtTop(gap.place.warning)
    showGap()
    return false
  }

  const leaveSentBallot = () => page.backTo('/vote/voteList')

  async function successConfirm() {
    memberInfoShow.value = false
    const question = { confirmText: t('Voting.SuccessTitle'), confirmButton: t('Voting.CheckResult') }
    const wantsResult = await $confirm(question)
    if (wantsResult) page.open('voteResult', { id, tabletId })
    // The answer has three cases: true has opened the result, false goes on to the list, and
    // undefined leaves the page as it is.
    if (wantsResult !== false) return
    void $firebaseLogEvent('vote', 'vote_Alert查看投票結果')
    leaveSentBallot()
  }

  /** The list shows for which households a vote was cast: also by somebody at home, or without a response. */
  async function offerVoteList(question: Promise<boolean | undefined>) {
    if (!(await question)) return
    memberInfoShow.value = false
    leaveSentBallot()
  }
  const tellVoted = () => {
    const [confirmText, confirmButton] = [t('Voting.AlreadyVoted'), t('VoteList.Title')]
    return offerVoteList(reloadBehind($confirm({ confirmText, confirmButton, cancelButton: t('General.Back') })))
  }

  /** Somebody at home may have voted, or the first try may count, and trying again would not help. */
  async function explainRefusal(_: unknown, retry: () => unknown) {
    // A failed read becomes null, so `hasVoted` is false and the ordinary error alert with its
    // retry follows.
    const result = await whileWaiting(votingResult({ vid: id, tabletID: tabletId }).then(dataOf)).catch(() => null)
    const hasVoted = listOf(result?.QuestionList).some(({ CandidateList }) => CandidateList.some(({ Vote }) => Vote))
    // An existing vote blocks a new one only while Revote is not 1. If it may be replaced, the
    // refusal had another cause and a retry makes sense.
    await (hasVoted && result?.Revote !== 1 ? tellVoted() : $errorAlert(retry))
  }

  const { stillAgreed } = useAgreement<Fact[]>({
    // readEarlierBallot gives null when nothing can be replaced or read. Falling back to `shown`
    // then compares the facts with themselves, so no change is reported.
    read: async (shown) => (await readEarlierBallot()) ?? shown,
    facts: (chosen) => chosen,
  })

  const { run: sendInfo } = useAction(
    async (contact: Contact) => {
      if (isCast.value) return
      // The answers are collected before the first await, so changes made on the page while
      // waiting do not get into this request.
      const Detail = { VotingID: id, QuestionList: answersOf(questions) }
      // The read began when the draft was created, so this waits only for what is left of it.
      // Without a vote the value is plain null, which Promise.resolve also accepts.
      const replaced = await whileWaiting(Promise.resolve(earlierBallot))
      const ballot = {
        subject: `ballot ${id} ${tabletId}`,
        title: t('VoteList.Title'),
        page: linkTo('voteList'),
        spinner: true,
        isRecognised: true, // a household has one ballot
        // `replaced` is the ballot as it was when the draft was created. If it is null there is
        // nothing to agree on, and stillAgreed is not called.
        check: async () => replaced && stillAgreed(replaced), // somebody at home may have voted meanwhile
      }
      await sendOnce(ballot, () => votingInsertVotingRecord({ TabletID: tabletId, ...contact, Detail }))
      // Reached only if sendOnce resolves. After a failure the draft and the answers stay, so that
      // the member can try again.
      isCast.value = true
      forgetDraft()
      return successConfirm
    },
    {
      errors: {
        unknown: () => offerVoteList(offerToCheck(t('VoteList.Title'))),
        default: explainRefusal,
      },
    },
  )

  async function submit() {
    // An empty list asks for no contact details, so the ballot goes out with blank ones. Otherwise
    // the opened form has to call sendInfo.
    if (vote?.View === '[]') await sendInfo(noContact)
    else memberInfoShow.value = true
  }

  const { run: checkAndSubmit } = useAction(async () => {
    if (!checkAnswer()) return
    const question = { confirmText: t('Voting.AgreeTitle'), confirmButton: t('Voting.Agree') }
    if (allowData.value || (await $confirm(question))) await submit()
  })

  function nextStep() {
    void $firebaseLogEvent('vote', 'vote_完成投票')
    void checkAndSubmit()
  }

  // Also bound to the back key. A sent ballot is left without a question; an unsent one loses its
  // draft only once the member confirms.
  async function voteBack() {
    if (isCast.value) return leaveSentBallot()
    const buttons = { confirmButton: t('Voting.BackConfirm'), cancelButton: t('Voting.BackCancel') }
    if (!(await $confirm({ confirmText: t('Voting.BackText'), ...buttons }))) return
    forgetDraft()
    page.back()
  }
  useBackKey(voteBack)

  return { vote, questions, contactInfo, allowData, memberInfoShow, isCast, nextStep, sendInfo, voteBack }
}
