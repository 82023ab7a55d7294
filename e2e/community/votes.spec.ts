/*
 * Drives the community voting pages in a browser and checks what the resident sees against the
 * requests that were sent. A test starts as a member on some route, goes from the list through the
 * question form with the helpers below, and ends on the list, the result page or a request body.
 * Failures are simulated by intercepting a request, and the interception has to be in place before
 * the click that sends it. Listeners such as `waitForRequest` are likewise started before the
 * click and awaited after it. The tests lean on fixture data: vote ids, household ids and titles
 * have to match the sandbox.
 */
import { expect, type Page } from '@playwright/test'
import { act, calls, currentPage, inApp, loseResponse, refuse, settled, startAs, startWithPushes, tab } from '../app.ts'
import { press } from '../member/steps.ts'
import { test } from '../test.ts'
import { button, switchTo } from './hubSteps.ts'

/**
 * Reads the recorded ballot requests. Their number shows what the screen cannot: that a double
 * click sent one ballot, or that a cancelled one was not sent.
 */
const ballots = (page: Page) => calls(page, '/Voting/InsertVotingRecord')
/**
 * The options marked as the resident's own on the result page. Comparing this locator with an
 * array also checks the count, so one extra marked option fails the test.
 */
const chosen = (page: Page) => currentPage(page).locator('.option').filter({ hasText: '我的選擇' })
const title = (page: Page) => currentPage(page).getByRole('heading', { level: 1 })

/**
 * Opens a vote from the list and returns once its form can be filled in. Pass `household` only
 * where the member is asked which home to vote for; without it nothing answers that question, and
 * the wait for the start button times out.
 */
async function startVoting(page: Page, vote: RegExp, household?: string) {
  await button(page, vote).click()
  if (household) await press(page, household)
  await button(page, /開始投票/).click()
  await expect(button(page, '下一步')).toBeVisible()
}

test('a household votes by name, sees its choice, comments, and returns to the list', async ({ page }) => {
  await startAs(page, 'yijun', '/#/vote/voteList')
  await startVoting(page, /中庭改造/, 'B 棟 12 樓之 3')
  await currentPage(page)
    .getByRole('radio', { name: /親子遊戲場/ })
    .check()
  await button(page, '下一步').click()
  // Question 1 has its answer by now, so the alert names question 2. Once 其他 is ticked without a
  // text, the same question is reported as not filled in rather than not chosen.
  await expect(currentPage(page).getByRole('alert')).toHaveText('第2題尚未選擇')
  const other = currentPage(page).getByRole('checkbox', { name: '其他' })
  const before = await other.boundingBox()
  await other.check()
  expect((await other.boundingBox())?.y).toBe(before?.y) // or a double tap would choose another option
  await button(page, '下一步').click()
  await expect(currentPage(page).getByRole('alert')).toHaveText('第2題尚未填寫')
  await currentPage(page).getByPlaceholder('請寫下您的建議').fill('洗手台')
  await button(page, '下一步').click()
  // The checkbox with this label was left unticked, so the form asks for the confirmation here.
  // Tests that tick it beforehand go straight on from 下一步.
  await press(page, '我瞭解了')

  await expect(page.getByRole('textbox', { name: '姓名' })).toHaveValue('林怡君')
  await press(page, '送出')
  // The empty household size stops the submission and receives the focus, so the form is still
  // open for the next two fields.
  await expect(page.getByRole('textbox', { name: '同住人數' })).toBeFocused()
  await page.getByRole('textbox', { name: '同住人數' }).fill('4')
  await page.getByRole('textbox', { name: '方便聯絡的時段' }).fill('晚上')
  // Both clicks happen in one synchronous call inside the page, so neither a response nor a
  // promise callback can run between them. That is stricter than a double click from outside; the
  // count of one ballot below depends on it.
  await page.getByRole('button', { name: '送出' }).evaluate((send: HTMLElement) => [send.click(), send.click()])
  await press(page, '查看結果')
  await expect(chosen(page)).toHaveText([/親子遊戲場.*投票數 32.*38\.1%/, /其他.*請寫下您的建議 : 洗手台/])
  expect(await ballots(page)).toHaveLength(1)

  // The tags are part of the text on purpose. If the page rendered them as markup, they would
  // vanish from the item's text and the filter below would find nothing. The count of 1 also
  // covers the double click on the send button.
  await currentPage(page).getByPlaceholder('我要留言').fill('<b>期待</b>完工')
  await button(page, '送出').dblclick()
  await expect(currentPage(page).getByRole('listitem').filter({ hasText: '<b>期待</b>完工' })).toHaveCount(1)
  await expect(currentPage(page).getByRole('heading', { name: '4則留言' })).toBeVisible()
  await button(page, '關閉').click()
  await expect(button(page, /中庭改造/)).toContainText(/已投\s*看結果/)
})

test('a refused ballot is not confirmed, and Back never returns to a sent one', async ({ page }) => {
  await startAs(page, 'jiahao', '/')
  await page.getByRole('navigation').getByRole('button', { name: '社區' }).click()
  await button(page, /線上投票/).click()
  await startVoting(page, /垃圾集中場/)
  await currentPage(page).getByRole('radio', { name: '不同意' }).check()
  await currentPage(page).getByRole('checkbox', { name: '我瞭解了' }).check()
  // Answers have been given, so Back asks first. Choosing 留下 has to keep both of them, because the
  // form is sent below without filling anything in again.
  await button(page, '返回').click()
  await press(page, '留下')

  // The refusal stays in force until `unroute`, which therefore has to come before 再試一次. Otherwise
  // the second attempt would be refused as well.
  await refuse(page, '**/InsertVotingRecord')
  await button(page, '下一步').click()
  await expect(page.getByRole('dialog', { name: '請再試一次' })).toBeVisible()
  await page.unroute('**/InsertVotingRecord')
  await press(page, '再試一次')
  await expect(page.getByText('投票完成')).toBeVisible()
  await press(page, '取消')
  await expect(button(page, /垃圾集中場/)).toContainText('已投')
  // From the list, one Back has to reach the community page with its 線上投票 button. If the sent form
  // were still in the history, Back would show that instead.
  await settled(page)
  await button(page, '返回').click()
  await expect(button(page, /線上投票/)).toBeVisible()
})

test('a ballot that is refused after a lost response leads to the list, as the first one counts', async ({ page }) => {
  await startAs(page, 'jiahao', '/#/vote/voteList')
  await startVoting(page, /垃圾集中場/)
  await currentPage(page).getByRole('radio', { name: '不同意' }).check()
  await currentPage(page).getByRole('checkbox', { name: '我瞭解了' }).check()
  // The first ballot reaches the backend, but the page does not learn of it. Sending the same form
  // again is then refused, and the dialog offers the way to the list, where the vote is marked as
  // cast.
  await loseResponse(page, '/InsertVotingRecord')
  await button(page, '下一步').click()
  await page.getByRole('dialog').getByRole('button', { name: '返回' }).click()
  await button(page, '下一步').click()
  await press(page, '線上投票')
  await expect(button(page, /垃圾集中場/).last()).toContainText('已投')
})

test('after a restart while a ballot is sent, the resident learns that it may count', async ({ page }) => {
  await startAs(page, 'jiahao', '/#/vote/voteList')
  await startVoting(page, /垃圾集中場/)
  await currentPage(page).getByRole('radio', { name: '不同意' }).check()
  await currentPage(page).getByRole('checkbox', { name: '我瞭解了' }).check()
  // Resolves once the backend has answered the intercepted request. The route is neither fulfilled
  // nor continued, so for the page the ballot stays under way.
  const counted = new Promise<void>((resolve) => {
    void page.route('**/InsertVotingRecord', async (route) => {
      await route.fetch()
      resolve() // and no answer comes
    })
  })
  await button(page, '下一步').click()
  // Leaving earlier could cut the request off before the backend has recorded it, and the last
  // expectation would then fail at random.
  await counted
  // This address has no fragment, so the browser loads the app anew. Moving from one `#` route to
  // another would keep the running app and its memory.
  await page.goto('/')
  await expect(page.getByRole('dialog', { name: '線上投票' })).toContainText('可能已經成功')
  await press(page, '查看')
  await expect(button(page, /垃圾集中場/).last()).toContainText('已投')
})

test("voting again replaces the ballot of the result page's household", async ({ page }) => {
  await startAs(page, 'yijun', '/#/vote/voteResult/901/801')
  await button(page, '重新投票').click()
  await button(page, /開始投票/).click()
  await currentPage(page).getByRole('radio', { name: '長輩陪同就醫' }).check()
  await button(page, '下一步').click()
  // Started before the press, because a request that has already gone out is not reported
  // afterwards. The body has to carry household 801, the one in the address of the result page.
  const sent = page.waitForRequest('**/InsertVotingRecord')
  await press(page, '我瞭解了')
  expect((await sent).postDataJSON()).toMatchObject({ TabletID: '801' })
  await press(page, '查看結果')
  await expect(chosen(page)).toHaveText([/長輩陪同就醫/])
  await button(page, '關閉').click()
  await expect(button(page, /新服務/)).toContainText('已投') // one vote per person, for both households
})

test('a linked official vote opens once, however late the list arrives', async ({ page }) => {
  // Holds the official list back for a second, so the linked vote 901 has to be opened after the
  // page itself is already there.
  await page.route('**/Official/InProgressV2*', (route) => setTimeout(() => void route.continue(), 1000))
  await startAs(page, 'jiahao', '/#/vote/voteList?voteId=901')
  await button(page, '取消提醒').click()
  await expect(page.getByText('取消提醒成功')).toBeVisible()
  await expect(button(page, '取消提醒')).toBeHidden()
  await settled(page)
  await button(page, '返回').click()
  await button(page, /垃圾集中場/).click()
  await expect(button(page, /開始投票/)).toBeVisible()
  // Proves that the vote just clicked is the one that opened. Reopening the linked vote 901 on the
  // return to the list would show another heading.
  await expect(currentPage(page).getByRole('heading', { name: /垃圾集中場/ })).toBeVisible()
  await button(page, /開始投票/).click()
  await expect(button(page, '下一步')).toBeVisible()
  await button(page, '返回').click()
  await press(page, '離開')
  await expect(button(page, /開始投票/)).toBeVisible()
  await settled(page)
  await button(page, '返回').click()
  // An expired vote is still listed, but a tap leads to a notice and from there to the result
  // instead of the form.
  await button(page, /地下室清洗/).click()
  await expect(page.getByText('該投票已過期')).toBeVisible()
  await press(page, '查看結果')
  await expect(title(page)).toHaveText('投票結果')
})

test('a tapped push about the vote that somebody is filling in leaves it as it is', async ({ page }) => {
  await startWithPushes(page, 'jiahao', '/#/vote/voteList?voteId=901')
  await button(page, /開始投票/).click()
  const choice = currentPage(page).getByRole('radio', { name: '長輩陪同就醫' })
  await choice.check()
  const additionalData = { FeatureName: 'vote', Details: { voteId: 901 } }
  // The push names vote 901, the same one whose form is open with a choice made.
  await page.request.post('/sandbox/pushes', { data: { title: '投票', message: '快投票', additionalData } })
  await page.getByRole('status').getByRole('button', { name: '快投票' }).click()
  await expect(page.getByRole('status').getByRole('button', { name: '快投票' })).toBeHidden()
  await page.waitForTimeout(1000) // the list would have opened
  await settled(page)
  await expect(choice).toBeChecked()
  // Checks the history as well as the radio button: a second list or form opened by the push would
  // add an entry even if the choice survived underneath.
  expect(await inApp(page, async () => (await import('@/shell/router/views')).routerOf('main').history)).toHaveLength(4)
})

test('own comments can be edited and deleted, and a failed reload is not a failed post', async ({ page }) => {
  await startAs(page, 'yijun', '/#/vote/voteResult/301/801')
  await button(page, '編輯或刪除留言').click()
  await press(page, '編輯')
  await currentPage(page).getByRole('textbox', { name: '編輯' }).fill('桂花樹請留著')
  await button(page, '更新').click()
  // `nth` counts from 0, so this is the second comment. The edited text has to appear in its old
  // place and not at the end.
  await expect(currentPage(page).getByRole('listitem').nth(1)).toContainText('桂花樹請留著')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await button(page, '編輯或刪除留言').click()
  await press(page, '刪除')
  await press(page, '確認')
  await expect(currentPage(page).getByRole('heading', { name: '2則留言' })).toBeVisible()

  // Only the reload of the comment count is refused; the post itself goes through. The page
  // therefore has to offer a retry of the loading and must not claim that posting failed.
  await refuse(page, '**/GetVotingCommentsCount*')
  await currentPage(page).getByPlaceholder('我要留言').fill('謝謝管委會')
  await button(page, '送出').click()
  await expect(button(page, '再試一次')).toBeVisible()
  // `toBeHidden` passes at once for a text that is not there yet, so this check means something
  // only after the retry button has appeared.
  await expect(page.getByText('留言失敗')).toBeHidden()
  await page.unroute('**/GetVotingCommentsCount*')
  await button(page, '再試一次').click()
  await expect(currentPage(page).getByRole('listitem').last()).toContainText('謝謝管委會')
})

test('an edited comment is saved although the response is lost, and a refused one keeps its text', async ({ page }) => {
  await startAs(page, 'yijun', '/#/vote/voteResult/301/801')
  await button(page, '編輯或刪除留言').click()
  await press(page, '編輯')
  const text = currentPage(page).getByRole('textbox', { name: '編輯' })
  await text.fill('桂花樹請留著')
  // `once` ends the refusal after one request, so the second click on 更新 meets the lost response
  // set up below and not another refusal.
  await refuse(page, '**/UpdateVotingComment', { once: true })
  await button(page, '更新').click()
  await expect(page.getByText('修改失敗')).toBeVisible()
  await expect(text).toHaveValue('桂花樹請留著')
  await loseResponse(page, '/UpdateVotingComment')
  await button(page, '更新').click()
  // The edit field has to close although no response came. The list then shows the new text,
  // whereas after the refusal above the field stayed open with the text in it.
  await expect(text).toHaveCount(0)
  await expect(currentPage(page).getByRole('listitem').nth(1)).toContainText('桂花樹請留著')
})

test('a new comment name can be copied into the profile', async ({ page }) => {
  await startAs(page, 'yijun', '/#/vote/voteResult/302/1203')
  await button(page, /留言姓名/).click()
  await page.getByRole('dialog').getByRole('textbox').fill('怡君媽媽')
  await press(page, '確認')
  // Writes the account data behind the page's back. The copy made below has to send this birthday
  // and gender along with the new name; values the page had loaded earlier must not overwrite
  // them.
  await inApp(page, async () => {
    const accounts = await import('@/backend/endpoints/memberAccounts')
    const onAnotherPhone = { userName: '林怡君', birthday: '1988-05-18', gender: 'female' }
    await accounts.serviceAccountSetUpdateServiceAccountTransferEndByAccountData(onAnotherPhone)
  })
  // Has to come after the call above, which uses the same endpoint: an earlier listener could pick
  // up that request, with the old name, instead of the page's own.
  const saved = page.waitForRequest('**/UpdateServiceAccountTransferEndByAccountData')
  await press(page, '是')
  expect((await saved).postDataJSON()).toEqual({ userName: '怡君媽媽', birthday: '1988-05-18', gender: 'female' })
  await expect(page.getByText('同步成功')).toBeVisible()
  await expect(button(page, /怡君媽媽/)).toBeVisible()
})

test('a member whose profile has no gender can copy the comment name too', async ({ page }) => {
  await startAs(page, 'meiling', '/#/vote/voteResult/302/801')
  await press(page, '下次提醒')
  await button(page, /留言姓名/).click()
  await page.getByRole('dialog').getByRole('textbox').fill('陳奶奶')
  await press(page, '確認')
  await press(page, '是')
  await expect(page.getByText('同步成功')).toBeVisible()
})

test('after declining the result, the list is where it was, and Back leaves it', async ({ page }) => {
  await startAs(page, 'yijun')
  await tab(page, '社區').click()
  await button(page, /線上投票/).click()
  const vote = button(page, /垃圾集中場/)
  // Moves the list away from its initial position, so that the comparison of `place` further down
  // can tell a kept scroll position from a list that was opened afresh.
  await vote.evaluate((card) => card.scrollIntoView())
  const place = await vote.boundingBox()
  await startVoting(page, /垃圾集中場/, 'B 棟 12 樓之 3')
  await currentPage(page).getByRole('radio', { name: '不同意' }).check()
  await currentPage(page).getByRole('checkbox', { name: '我瞭解了' }).check()
  await button(page, '下一步').click()
  await press(page, '取消')
  await expect(title(page)).toHaveText('線上投票')
  await settled(page)
  expect(await vote.boundingBox()).toEqual(place)
  await vote.click()
  // The list kept its place but not its old data: the household that has just voted is now marked
  // in the question.
  await expect(page.getByRole('button', { name: 'B 棟 12 樓之 3 (已投)' })).toBeVisible()
  await press(page, '取消')
  await button(page, '返回').click()
  await expect(tab(page, '社區')).toHaveAttribute('aria-current', 'page')
})

test('a half-filled ballot outlives the vote of a tapped push, which is cast meanwhile', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/vote/voteList')
  await startVoting(page, /中庭改造/, 'B 棟 12 樓之 3')
  // A locator is looked up anew at each use, so `choice` and `household` can still be used after
  // the form has been closed and opened again.
  const choice = currentPage(page).getByRole('radio', { name: /親子遊戲場/ })
  await choice.check()
  await currentPage(page).getByRole('checkbox', { name: '其他' }).check()
  await currentPage(page).getByPlaceholder('請寫下您的建議').fill('洗手台')
  await currentPage(page).getByRole('checkbox', { name: '我瞭解了' }).check()
  await button(page, '下一步').click()
  const household = page.getByRole('textbox', { name: '同住人數' })
  await household.fill('4')

  // From here another vote is opened and cast on top of the unfinished one. Finishing it must
  // clear only its own answers.
  await act(page, 'remindOfOfficialVote')
  await page
    .getByRole('status')
    .getByRole('button', { name: /新服務/ })
    .click()
  await press(page, 'B 棟 12 樓之 3')
  await button(page, /開始投票/).click()
  await currentPage(page).getByRole('radio', { name: '陽台植栽養護' }).check()
  await currentPage(page).getByRole('checkbox', { name: '我瞭解了' }).check()
  await button(page, '下一步').click()
  await press(page, '取消') // the result
  await expect(title(page)).toHaveText('線上投票')

  // Opening the same vote for the same household brings back the choice and, one step later, the 4
  // typed into the popup.
  await startVoting(page, /中庭改造/, 'B 棟 12 樓之 3')
  await expect(choice).toBeChecked()
  await button(page, '下一步').click()
  await expect(household).toHaveValue('4')
  await page.goBack() // closes the popup
  await button(page, '返回').click()
  await press(page, '留下')
  await expect(choice).toBeChecked()

  // 留下 kept the answers, while 離開 gives them up: the form opened next starts empty.
  await button(page, '返回').click()
  await press(page, '離開')
  await button(page, /開始投票/).click()
  await expect(choice).not.toBeChecked() // as the question has said
})

test('a refusal to stop the reminders is not reported as done', async ({ page }) => {
  await startAs(page, 'jiahao', '/#/vote/voteDetail/302/1204')
  await refuse(page, '**/v3.33/Voting/302')
  await button(page, '取消提醒').click()
  await press(page, '取消')
  // Neither the message of success nor the loss of the button may follow a refusal; the button has
  // to stay so that the resident can try again.
  await expect(page.getByText('已設定取消提醒')).toBeHidden()
  await expect(button(page, '取消提醒')).toBeVisible()
})

test('after a community switch, the ballot is that of the household there', async ({ page }) => {
  await startAs(page, 'yijun', '/#/vote/voteList')
  await expect(button(page, /中庭改造/)).toBeVisible()
  await switchTo(page, '青禾居')
  // Waits until the list of the other community has replaced the first one. No household is passed
  // below, so the ballot's 307 has to come from the switch alone.
  await expect(currentPage(page).getByText('目前尚無資料')).toBeVisible()
  await startVoting(page, /新服務/)
  await currentPage(page).getByRole('radio', { name: '寵物到府照顧' }).check()
  await button(page, '下一步').click()
  const sent = page.waitForRequest('**/InsertVotingRecord')
  await press(page, '我瞭解了')
  expect((await sent).postDataJSON()).toMatchObject({ TabletID: '307' })
  await press(page, '查看結果')
  await expect(chosen(page)).toHaveCount(1)
  await button(page, '關閉').click()
  await expect(button(page, /新服務/)).toContainText('已投')
  await expect(button(page, '切換社區')).toContainText('青禾居')
})

test('a push adds its vote to the list, and the reader stays on the tab', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/vote/voteList')
  const closed = page.getByRole('tab', { name: '已截止' })
  await closed.click()
  await act(page, 'publishVote')
  await expect(page.getByText('新的投票：大廳增設雨傘架')).toBeVisible()
  // Checked only after the new vote has been announced, as the tab was selected before the push
  // anyway. The vote then has to be on the first tab without a reload.
  await expect(closed).toHaveAttribute('aria-selected', 'true')
  await page.getByRole('tab').first().click()
  await expect(button(page, /大廳增設雨傘架/)).toBeVisible()
})

test('a ballot replaces the one that somebody at home has sent meanwhile only after a question', async ({ page }) => {
  await startAs(page, 'yijun', '/#/vote/voteResult/901/801')
  await button(page, '重新投票').click()
  await button(page, /開始投票/).click()
  await currentPage(page).getByRole('radio', { name: '長輩陪同就醫' }).check()
  // Casts a ballot for the same household while the form is open, using the first option of the
  // first question. The form was opened before this, so only a fresh look at the backend can
  // reveal it.
  await inApp(page, async () => {
    const { votingDetail, votingInsertVotingRecord } = await import('@/backend/endpoints/votes')
    const [question] = (await votingDetail({ vid: 901 })).Data?.QuestionList ?? []
    const [choice] = question?.CandidateList ?? []
    // Stops with a clear message if the fixture has no option, rather than sending a ballot
    // without a choice.
    if (!question || !choice) throw new Error('The vote has no choice')
    const CandidateList = [{ CandidateID: choice.CandidateID, Note: '' }]
    const Detail = { VotingID: 901, QuestionList: [{ QuestionID: question.QuestionID, CandidateList }] }
    await votingInsertVotingRecord({ TabletID: 801, Name: '', Phone: '', Email: '', Expansion: '[]', Detail })
  })
  await button(page, '下一步').click()
  await press(page, '我瞭解了')
  await expect(page.locator('dialog[open]').last()).toContainText('現在 寵物到府照顧')
  await press(page, '取消')
  // The one request is the ballot sent through `inApp` above. The resident's own was cancelled at
  // the question, so a second entry would mean that it went out regardless.
  expect(await ballots(page)).toHaveLength(1)
})
