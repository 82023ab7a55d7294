/*
 * Lists the residents' quizzes, shows one and takes votes. The routes for one quiz are given both
 * to the core host and to the quiz page's own host, and all handlers work on the quizzes of the
 * world, so a vote or an early closing shows up in later answers.
 */
import type { Area } from '../../area.ts'
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { site } from '../../site.ts'
import { quizRecord, quizzesIn } from '../../world/quizzes.ts'

function quizOf({ world, number }: Request) {
  const quiz = quizzesIn(world).find(({ id }) => id === number('quizId'))
  if (!quiz) throw new Refusal(404000, '找不到這則問答')
  return quiz
}

function listQuizzes({ world, device, number, text }: Request) {
  const status = number('Status')
  // The comparison with > binds first, so this reads as (due > now) === (status === 2). Status 1
  // lists everything, 2 those still open, and other values those that have ended.
  const quizzes = quizzesIn(world).filter(({ due }) => status === 1 || due > Date.now() === (status === 2))
  // The token holds the index of the next quiz: from-20 gives 20, and an empty token gives 0.
  const start = Number(text('PageToken').replace('from-', ''))
  const end = start + number('MaxCount')
  // With 25 quizzes, a start of 20 and a MaxCount of 10, the end is 30, so there is no next page
  // and the token is empty.
  const HasNextPage = end < quizzes.length
  return {
    Quizzes: quizzes.slice(start, end).map((quiz) => quizRecord(quiz, device.member)),
    Pagination: { HasNextPage, NextPageToken: HasNextPage ? `from-${end}` : '' },
  }
}

/** The app and the quiz site both call these. */
const quizRoutes: Route[] = [
  {
    method: 'GET',
    path: '/v3.22/Quiz/{quizId}',
    scheme: ['CommunityUserTokenOrAnonymous', undefined],
    answer(request) {
      const quiz = quizOf(request)
      // This route also accepts requests without a login, so the member is read only when the
      // header is there.
      const person = request.header('harvoauth') ? request.member.id : undefined
      // An option's Id is its position, which the vote below uses as its index. Reordering the
      // options would change what an Id means.
      const Options = quiz.options.map(({ title, votes }, Id) => ({ Id, Title: title, NumberOfAnswers: votes }))
      return { Quiz: { ...quizRecord(quiz, person), Options } }
    },
  },
  {
    method: 'POST',
    path: '/v3.22/Quiz/{quizId}/Answer',
    scheme: 'CommunityUserToken',
    body: { OptionId: 'number' },
    answer(request) {
      const quiz = quizOf(request)
      const option = quiz.options[request.number('OptionId')]
      // An unknown option, a quiz past its time and a second vote get the same refusal. The checks
      // come before both changes, so a refused vote alters nothing.
      if (!option || quiz.due < Date.now() || quiz.voters.includes(request.member.id))
        throw new Refusal(400000, '這則問答已無法投票')
      option.votes++
      quiz.voters.push(request.member.id)
    },
  },
]

export default {
  title: '交流廳：住戶問答',
  hosts: { quiz: site(`${import.meta.dirname}/quiz.html`, '住戶問答', quizRoutes) },
  routes: {
    core: [
      ...quizRoutes,
      {
        method: 'GET',
        path: '/v3.34/Quiz/List',
        scheme: ['CommunityUserToken', 'CommunityUser'],
        query: { Status: 'number', MaxCount: 'number', PageToken: 'text?' },
        answer: listQuizzes,
      },
    ],
  },
  actions: {
    closeQuizzes: {
      title: '結束所有投票中的問答',
      run({ world }) {
        // Quizzes that ended earlier keep their time. The others end one second ago, so they count
        // as past at once.
        for (const quiz of quizzesIn(world)) quiz.due = Math.min(quiz.due, Date.now() - 1000)
        return '「投票中」現在是空的'
      },
    },
  },
  samples: [
    { title: '住戶問答', address: '/informationStation/0', as: 'yijun' },
    { title: '住戶問答，訪客', address: '/informationStation/0', as: 'visitor' },
  ],
} satisfies Area
