/*
 * Holds the state and the taps of one quiz card. The card's copy of the record starts from
 * `given`, is replaced whenever `given` changes, and takes over fields from reloads in between;
 * `places` decides which fields, and where the comment count comes from. On the home page a change
 * of sign-in or a page reload can fetch the quiz again; in both places the exit or hiding of the
 * opened browser can.
 */
import { computed, shallowRef, watch } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { listOf } from '@/base/data'
import { EnvConfig } from '@/base/env'
import { getQuiz } from '@/backend/endpoints/quizzes'
import { dataOf, url } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { Browser } from '@/navigation/browser/browser'
import { shareOrCopy } from '@/shell/dialogs/shareOrCopy'
import { oneTap, useAction } from '@/shell/page/useAction'
import { onReloadPages, useLatestRequest } from '@/shell/page/useLoad'
import { loginScreenOpen } from '@/shell/router/screens'
import { t } from '../texts'
import { isDue, type Quiz } from './quizLines'

export type QuizPlace = 'home' | 'station'

type FullQuiz = Quiz & { Options: { NumberOfAnswers: number }[] }

interface PlaceRules {
  /** The analytics category. */
  event: string
  comments: (quiz: Quiz) => { count?: number; enabled?: boolean }
  /** The fields that a card takes over from a reloaded quiz. */
  changes: (reloaded: FullQuiz) => Partial<Quiz>
}

const places: Record<QuizPlace, PlaceRules> = {
  home: {
    event: '首頁_Main_Quiz',
    comments: (quiz) => ({ count: quiz.NumberOfComments, enabled: quiz.CommentEnabled }),
    changes: (reloaded) => reloaded,
  },
  station: {
    event: '住戶問答',
    comments: ({ Discussion }) => ({ count: Discussion?.NumberOfComments, enabled: Discussion?.Enabled }),
    // An unanswered quiz changes nothing here. For an answered one the total is summed from the
    // options: 3 and 4 votes give 7, and a missing count adds 0.
    changes({ Answered, Options }) {
      const NumberOfAnswers = listOf(Options).reduce((sum, option) => sum + (option.NumberOfAnswers || 0), 0)
      return Answered ? { Answered, NumberOfAnswers } : {}
    },
  },
}

export function useQuizCard(given: () => Quiz, place: QuizPlace) {
  const store = useAppStore()
  const rules = places[place]
  const request = useLatestRequest()
  const quiz = shallowRef(given())
  // Puts a new object in place, because a `shallowRef` doesn't notice a change to a field of the
  // old one.
  const change = (fields: Partial<Quiz>) => (quiz.value = { ...quiz.value, ...fields })
  watch(given, (record) => (quiz.value = record))

  const address = () => EnvConfig.QuizWebUrl + url`quiz/detail/${quiz.value.Id}`
  const label = () => `${quiz.value.Id}_${quiz.value.Title ?? ''}`

  const updateQuizDetail = () =>
    request.send(
      async () => dataOf(await getQuiz(quiz.value.Id)).Quiz,
      (reloaded) => reloaded && change(rules.changes(reloaded)),
    )

  if (place === 'home') {
    watch(
      () => store.loginStatus,
      (isSignedIn) => {
        // Happens before the request, so the former member's vote disappears even if the reload
        // fails.
        if (!isSignedIn) change({ Answered: false })
        void updateQuizDetail()
      },
    )
    onReloadPages(() => quiz.value.Answered || updateQuizDetail()) // it may have been answered at the station
  }

  function reloadIfOpen() {
    // Once the quiz is both answered and over, the reload is skipped; an answered quiz that is
    // still open may have gained votes.
    if (!(quiz.value.Answered && isDue(quiz.value, Date.now()))) void updateQuizDetail()
  }

  const { run: open } = useAction(async () => {
    // A visitor who isn't signed in can open a quiz only after its deadline; before that, the tap
    // leads to the login screen.
    const mayOpen = store.loginStatus || isDue(quiz.value, Date.now())
    void $firebaseLogEvent(rules.event, mayOpen ? label() : '未登入者參與')
    if (!mayOpen) return loginScreenOpen()
    const browser = await Browser(address())
    if (browser) browser.addEventListener('exit', reloadIfOpen).addEventListener('hide', reloadIfOpen)
  }, oneTap)

  const { run: share } = useAction(() => {
    void $firebaseLogEvent('分享問答', label())
    const text = t('InfoQuiz.ShareDefaultText', { quizTitle: quiz.value.Title ?? '' })
    return Promise.resolve(() => shareOrCopy({ text, url: address() }))
  }, oneTap)

  return { quiz, comments: computed(() => rules.comments(quiz.value)), open, share }
}
