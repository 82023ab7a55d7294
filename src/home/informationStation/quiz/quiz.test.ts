/*
 * Checks the quiz texts by calling `deadlineOf`, `contributorOf` and `commenterOf` directly, and
 * the card and the home section by mounting them with requests, browser and login screen mocked.
 * The tests share one store and one base quiz, unanswered and due far in the future; a case
 * overrides just the fields that matter to it. The store's `loginStatus` decides what a tap may
 * do.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { getQuiz } from '@/backend/endpoints/quizzes'
import { refusalWith } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { Browser } from '@/navigation/browser/browser'
import { loginScreenOpen } from '@/shell/router/screens'
import QuizCard from './QuizCard.vue'
import { commenterOf, contributorOf, deadlineOf, type Quiz } from './quizLines'
import QuizSection from './QuizSection.vue'

vi.mock('@/base/analytics')
vi.mock('@/backend/endpoints/quizzes')
vi.mock('@/navigation/browser/browser')
vi.mock('@/shell/router/screens')
enableAutoUnmount(afterEach)

const store = useAppStore()
const quiz: Quiz = { Id: 1, Title: '陽台種什麼？', Due: '2999-01-01 00:00:00', Answered: false, CommentEnabled: true }

beforeEach(() => {
  // Clears the calls and answers left by the test before, so that the call counts below start at
  // zero.
  vi.resetAllMocks()
  store.loginStatus = false
})

it.each([
  ['2030-05-01 19:00:00', '已結束'],
  ['2030-05-02 06:00:00', '今日結束'],
  ['2030-05-04 01:00:00', '2天後結束'],
])('at 20:00 on 1 May, a quiz due %s reads %s', (Due, text) => {
  // Months count from 0, so 4 is May. The quiz due on 2 May at 06:00 is 10 hours away, which
  // rounds down to 0 days and reads as ending today; 53 hours round down to 2 days.
  expect(deadlineOf({ ...quiz, Due }, new Date(2030, 4, 1, 20).getTime())).toBe(text)
})

it.each([
  [{ City: '台北市', Area: '大安區', Name: '小安' }, '台北市大安區 小安'],
  [{ City: '台北市' }, '台北市的住戶'],
  [{ Area: '大安區', Name: '小安' }, '小安'],
  [undefined, 'Dovrin社區住戶'],
])('names the contributor %o', (Contributor, text) => {
  expect(contributorOf({ ...quiz, Contributor })).toBe(text)
})

it.each([
  [{ Type: 2, ShareSettings: { HideMemberInformation: true } }, 'Dovrin小編', false],
  [{ ShareSettings: { HideMemberInformation: true } }, '浮潛中的住戶', false],
  [{ Community: { City: '新北市' } }, '新北市 阿哲', true],
  [{}, '四處悠遊 阿哲', true],
  [{ Name: '' }, '四處悠遊的住戶', true],
])('names the commenter %o', (user, text, showsOwnPicture) => {
  // The case's fields are spread last, so they replace the defaults: the empty name in the last
  // case really is empty.
  const { name, picture } = commenterOf({ Type: 1, Name: '阿哲', ProfileImageUrl: 'own.png', ...user })
  expect([name, picture === 'own.png']).toEqual([text, showsOwnPicture])
})

it('asks a visitor to sign in for an open quiz, but shows a closed one, once for a double tap', async () => {
  await mount(QuizCard, { props: { quiz, place: 'home' } }).trigger('click')
  expect(loginScreenOpen).toHaveBeenCalledOnce()
  expect(Browser).not.toHaveBeenCalled()

  const closed = mount(QuizCard, { props: { quiz: { ...quiz, Due: '2020-01-01 00:00:00' }, place: 'home' } })
  await closed.get('button').trigger('click')
  await closed.trigger('click')
  expect(Browser).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/quiz\/detail\/1$/))
})

it('forgets the vote on a home card at sign-out, even if the reload fails', async () => {
  store.loginStatus = true
  vi.mocked(getQuiz).mockRejectedValue(refusalWith())
  const card = mount(QuizCard, { props: { quiz: { ...quiz, Answered: true }, place: 'home' } })
  expect(card.text()).toContain('去討論')
  // The vote is dropped before the reload is sent, so the rejected request can't keep it on the
  // card.
  store.loginStatus = false
  await flushPromises()
  expect(card.text()).toContain('去投票')
})

it('skips an unreadable item of the home section, and follows new counts', async () => {
  const sectionWith = (NumberOfAnswers: number) => ({
    SubComponents: [{ Description: ['{broken'] }, { Description: [JSON.stringify({ ...quiz, NumberOfAnswers })] }],
  })
  const section = mount(QuizSection, { props: { section: sectionWith(1) } })
  expect(section.findAll('article')).toHaveLength(1)
  // A new record of the same quiz must replace the counts on the card that is mounted already.
  await section.setProps({ section: sectionWith(12345) })
  expect(section.text()).toContain('12,345 投票・0 留言')
})
