/*
 * Covers articles and their comment threads: liking, replying, deleting, opening a floor from a
 * notification, and the way back through the pages. Most tests use discussion 81, which can be
 * read below its article or on a page of its own. Many of them hold, lose or refuse an answer and
 * act meanwhile, to see that late or missing answers do not undo what the member did. Such a hold
 * has to be set up before the action that sends the request, and the function it returns has to be
 * called to let the answer through.
 */
import { expect, type Page } from '@playwright/test'
import {
  act,
  calls,
  currentPage,
  goBack,
  inApp,
  loseResponse,
  refuse,
  refuseOnce,
  returnToApp,
  settled,
  startAs,
  startWithPushes,
} from '../app.ts'
import { button } from './hubSteps.ts'
import { test } from '../test.ts'
import { answer, scrollToEnd } from './noticeSteps.ts'

/**
 * Matches a part of the text. A tap needs exactly one match, so the text has to belong to a single
 * comment.
 */
const comment = (page: Page, text: string) => currentPage(page).getByRole('article').filter({ hasText: text })
const heading = (page: Page, name: string) => currentPage(page).getByRole('heading', { name })

/** Holds back the next answer from this address. The returned function runs its steps and then lets it through. */
async function holdAnswer(page: Page, address: string) {
  let release: () => void
  // The function given to a promise runs at once, so release is set before anyone can call it.
  const released = new Promise<void>((resolve) => (release = resolve))
  let markRead: () => void
  const read = new Promise<void>((resolve) => (markRead = resolve))
  await page.route(
    address,
    async (route) => {
      // The host answers right away, before the steps in between run. What the app gets later is
      // therefore older than those steps.
      const response = await route.fetch()
      markRead()
      await released
      await route.fulfill({ response })
    },
    { times: 1 },
  )
  return async (meanwhile: () => Promise<unknown>) => {
    // Waits until the host has answered. Without this the steps could run first and the held
    // answer would already contain them.
    await read
    await meanwhile()
    release()
    await page.waitForTimeout(500) // for the app to handle the answer
  }
}

test('a reply that is begun while a comment is being sent is kept', async ({ page }) => {
  await startAs(page, 'yijun', '/#/adDetail/25062501')
  await button(page, '前往留言區').click()
  await expect(heading(page, '全部留言')).toBeVisible()
  const field = currentPage(page).getByRole('textbox')
  await field.fill('請問幾點開始？')
  const whileSending = await holdAnswer(page, '**/Discussion/81/Comment')
  await button(page, '送出').click()
  // The reply is begun while the comment is still on its way.
  await whileSending(() => comment(page, '繳費提醒').getByRole('button', { name: '回覆' }).click())
  await expect(comment(page, '請問幾點開始？')).toBeVisible()
  // The end of the sending must not empty the field, which by now holds the mention of the new
  // reply.
  await expect(field).toHaveValue('@25F ')
})

test('a member likes, replies, follows a mention and deletes her own comment', async ({ page }) => {
  await startAs(page, 'yijun', '/#/adDetail/25062501')
  await comment(page, '換什麼').getByRole('button', { name: '蚌' }).click()
  await button(page, '前往留言區').click()
  await expect(heading(page, '全部留言')).toBeVisible()
  // The like was given below the article and has to show on the comment page too.
  await expect(comment(page, '換什麼').getByRole('button', { pressed: true })).toHaveText('1顆蚌')

  // Of the 14 replies one is shown at first. The first tap adds ten and leaves 3, and the second
  // adds those.
  await button(page, '顯示 13 則之前的回覆').click()
  await button(page, '顯示 3 則之前的回覆').click()
  await expect(currentPage(page).locator('.reply .floor')).toHaveText(
    Array.from({ length: 14 }, (_, index) => `24F-${index + 1}`),
  )

  await comment(page, '繳費提醒').getByRole('button', { name: '回覆' }).click()
  // Typed without touching the field, because the reply button has focused it and put in the
  // mention. The tags must appear as plain text.
  await page.keyboard.type('<i>ok</i>')
  // The second click must not send the reply again; the count of calls below proves it.
  await button(page, '送出').dblclick()
  await expect(comment(page, '@25F <i>ok</i>')).toContainText('25F-1')
  expect(await calls(page, '/v3.34/Discussion/81/Comment')).toHaveLength(1)

  await comment(page, '繳費提醒').getByRole('button', { name: '@24F-2' }).click()
  const sheet = page.getByRole('dialog')
  await sheet.getByRole('button', { name: '前往24F查看所有討論' }).click()
  // The sheet shows the like given earlier. Taking it back here must also change the comment on
  // the page behind.
  await sheet.getByRole('button', { name: '1顆蚌', pressed: true }).click()
  await expect(sheet.getByRole('button', { pressed: true })).toHaveCount(0)
  await sheet.getByRole('button', { name: '關閉' }).click()
  await expect(comment(page, '換什麼').getByRole('button', { pressed: true })).toHaveCount(0)

  await comment(page, '<i>ok</i>').getByRole('button', { name: '管理留言' }).click()
  await sheet.getByRole('button', { name: '刪除' }).click()
  await answer(page, '刪除')
  // The floor keeps its place, with a note instead of the text.
  await expect(comment(page, '25F-1')).toContainText('留言已被本人刪除')
})

test('a like and a deleted comment show although the responses are lost', async ({ page }) => {
  await startAs(page, 'yijun', '/#/discussion/81')
  // Set up twice, so that a repeated request loses its answer too.
  for (let tries = 0; tries < 2; tries++) await loseResponse(page, '/React')
  await comment(page, '換什麼').getByRole('button', { name: '蚌' }).click()
  await expect(comment(page, '換什麼').getByRole('button', { pressed: true })).toHaveText('1顆蚌')

  await loseResponse(page, '/v3.32/Discussion/Comment/*')
  await comment(page, '23F').getByRole('button', { name: '管理留言' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '刪除' }).click()
  await answer(page, '刪除')
  // The app cannot know whether the deletion worked and says so, yet the comment shows as deleted.
  await expect(page.getByText('可能已經成功')).toBeVisible()
  await expect(comment(page, '23F')).toContainText('留言已被本人刪除')
})

test('a long press on her own comment opens its sheet, and two quick likes count once', async ({ page }) => {
  await page.route('**/React', async (route) => {
    // Keeps the first like pending for 400 ms, so that the second click falls into that time.
    await new Promise((resolve) => setTimeout(resolve, 400))
    await route.continue()
  })
  await startAs(page, 'yijun', '/#/discussion/81')
  await comment(page, '換什麼').getByRole('button', { name: '蚌' }).dblclick()
  await expect(comment(page, '換什麼').getByRole('button', { pressed: true })).toHaveText('1顆蚌')
  expect(await calls(page, '/v3.32/Discussion/Comment/124/React')).toHaveLength(1)

  const author = comment(page, '照顧爸媽家').getByText('林怡君')
  // The touch below uses positions within the visible window, so the name has to be scrolled there
  // before it is measured.
  await author.scrollIntoViewIfNeeded()
  const { x = 0, y = 0 } = (await author.boundingBox()) ?? {}
  const devTools = await page.context().newCDPSession(page)
  // A touch that starts without ending is a long press. Playwright's own tap lets go at once, so
  // the browser's debugging protocol is used. The ten pixels move the finger from the corner onto
  // the name.
  await devTools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: x + 10, y: y + 10 }] })
  await expect(page.getByRole('dialog')).toContainText('刪除')
  await devTools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await page.getByRole('dialog').getByRole('button', { name: '刪除' }).tap()
  await answer(page, '取消')
  // Cancelling the question leads back to the sheet and does not close both.
  await expect(page.getByRole('dialog', { name: '管理留言' })).toBeVisible()
})

test('in English, a comment has its reactions and "Reply" on one line of a small phone', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 740 })
  // Runs before the app's own scripts, so the first page is already in English.
  await page.addInitScript(() => localStorage.setItem('language', 'en'))
  await startAs(page, 'yijun', '/#/discussion/81')
  const reply = comment(page, '24F-14')
  const like = await reply.getByRole('button', { name: '2 likes' }).boundingBox()
  // The same upper edge means the same line; a wrapped button would lie lower.
  expect((await reply.getByRole('button', { name: 'Reply' }).boundingBox())?.y).toBe(like?.y)
})

test('a change of order replaces a page that is still loading, and a new comment comes first', async ({ page }) => {
  // This page is never answered, so it is still loading when the order changes.
  await page.route('**/Comments?OrderBy=1*PageToken=1*', () => undefined)
  await startAs(page, 'yijun', '/#/discussion/81')
  await expect(heading(page, '全部留言')).toBeVisible()
  // Starts listening before the scroll, or a quick request could be missed.
  await Promise.all([
    page.waitForRequest('**/Comments?OrderBy=1*PageToken=1*'),
    currentPage(page)
      .locator('.page-content')
      .evaluate((list) => list.scrollTo(0, list.scrollHeight)),
  ])
  await button(page, '由新到舊').click()
  await page.getByRole('dialog').getByRole('button', { name: '由舊到新' }).click()
  await scrollToEnd(page)
  // The first child of a thread is the comment itself, so floors of replies are left out.
  const floors = currentPage(page).locator('.comment-thread > :first-child .floor')
  await expect(floors).toHaveText(Array.from({ length: 25 }, (_, index) => `${index + 1}F`))

  await page.getByRole('textbox').fill('我也來蓋一樓')
  await button(page, '送出').click()
  // The oldest come first in this order, yet the member's new comment is put on top, where she can
  // see it.
  await expect(floors.first()).toHaveText('26F')
  await expect(comment(page, '我也來蓋一樓')).toBeInViewport()
})

test('a reply comes into view below a long thread', async ({ page }) => {
  await startAs(page, 'yijun', '/#/discussion/81')
  for (const rest of [13, 3]) await button(page, `顯示 ${rest} 則之前的回覆`).click()
  await comment(page, '換什麼').getByRole('button', { name: '回覆' }).click()
  await page.keyboard.type('換洗衣券')
  await button(page, '送出').click()
  await expect(comment(page, '換洗衣券')).toBeInViewport()
})

test('replies stay unfolded and a like stays when the app returns', async ({ page }) => {
  await startAs(page, 'yijun', '/#/discussion/81')
  // Steps up from the comment to the thread around it, which holds the replies as well.
  const thread = comment(page, '換什麼').locator('xpath=ancestor::*[contains(@class, "comment-thread")]')
  for (const rest of [13, 3]) await thread.getByRole('button', { name: `顯示 ${rest} 則之前的回覆` }).click()
  await expect(thread.getByText('我都存著還沒用。')).toBeVisible()

  await page.waitForTimeout(1000) // the app notices returns from a moment after its start
  // The reload's answer is fetched before the like and arrives after it, so it still says that
  // nothing was liked. The like must survive it.
  const meanwhile = await holdAnswer(page, '**/Comments?OrderBy=1*')
  await returnToApp(page)
  await meanwhile(() => comment(page, '換什麼').getByRole('button', { name: '蚌' }).click())
  await expect(comment(page, '換什麼').getByRole('button', { pressed: true })).toHaveText('1顆蚌')
  await expect(thread.getByText('我都存著還沒用。')).toBeVisible()
})

test('new replies unfold no earlier ones above the reader', async ({ page }) => {
  await startAs(page, 'yijun', '/#/discussion/81')
  const thread = comment(page, '換什麼').locator('xpath=ancestor::*[contains(@class, "comment-thread")]')
  await comment(page, '換什麼').getByRole('button', { name: '回覆' }).click()
  await page.keyboard.type('換洗衣券')
  await button(page, '送出').click()
  // The new reply joins the one that was already shown, and the 13 earlier ones stay folded.
  await expect(thread.locator('.floor')).toHaveText(['24F', '24F-14', '24F-15'])

  await inApp(page, async () => {
    const { postDiscussionComment } = await import('@/backend/endpoints/discussion')
    // Posts through the endpoint, past the page, as if the reply came from another device. The
    // page learns of it on the return below. The parent 124 is the comment on floor 24F.
    await postDiscussionComment(81, { IdempotencyKey: 1, Content: '好主意', ParentId: 124 })
  })
  await returnToApp(page)
  await expect(thread.getByText('好主意')).toBeVisible()
  await expect(thread.locator('.floor')).toHaveText(['24F', '24F-14', '24F-15', '24F-16'])
  await thread.getByRole('button', { name: '顯示 13 則之前的回覆' }).click()
  // Ten more are unfolded above 14, 15 and 16, so the thread now runs from 24F-4 to 24F-16, and
  // three stay folded.
  await expect(thread.locator('.floor')).toHaveText(['24F', ...Array.from({ length: 13 }, (_, at) => `24F-${at + 4}`)])
})

test('a visitor reads, and is asked to sign in to take part', async ({ page }) => {
  await startAs(page, 'visitor', '/#/adDetail/25062501')
  await expect(comment(page, '繳費提醒')).toBeVisible()
  await button(page, '前往留言區').click()
  // A visitor may read the comments, but going on to the comment page leads to the sign-in.
  await expect(page.locator('#memberlogin-screen')).toBeVisible()
})

test('a banned member is told why, and keeps the text', async ({ page }) => {
  await startAs(page, 'guohua', '/#/discussion/82')
  await page.getByRole('textbox').fill('大家好')
  await button(page, '送出').click()
  await expect(page.locator('dialog[open]')).toContainText('您已多次違反《互動守則》')
  await answer(page, '確定')
  // The refused text stays in the field, so nothing has to be typed again.
  await expect(page.getByRole('textbox')).toHaveValue('大家好')
})

test("a notification's floor opens once, and not again on the way back", async ({ page }) => {
  await startAs(page, 'yijun', '/#/adDetail/25062501?floorTag=99F')
  await page.getByRole('dialog', { name: '該樓層不存在' }).getByRole('button', { name: '關閉' }).click()
  // The floor opened above the comment page, so one step back reaches the article with the links
  // used below.
  await goBack(page)
  await page.getByText('怎麼線上繳管理費').click()
  await expect(heading(page, '管理費，用手機就能繳')).toBeVisible()
  await goBack(page)
  await page.getByText('如何開通社區').click()
  await expect(heading(page, '開通您的社區')).toBeVisible()
  await button(page, '前往留言區').click()
  await expect(page.getByRole('textbox')).toBeVisible()
  await goBack(page)
  await goBack(page)
  await expect(comment(page, '繳費提醒')).toBeVisible()
  // The article's address still names the floor when the member comes back to it. One call shows
  // that the floor was not asked for again.
  expect(await calls(page, '/v3.34/Discussion/81/FloorTag/99F/Comment')).toHaveLength(1)
})

test('Back still works after a notification about the article that is being read', async ({ page }) => {
  await startAs(page, 'yijun', '/#/adDetail/25062501')
  await expect(button(page, '前往留言區')).toBeVisible()
  await settled(page)
  // Opens the article that is already in front, as a tapped notification would.
  await inApp(page, async () => {
    const { openPage } = await import('@/shell/router/views')
    await openPage('adDetail', { BdId: 25062501 }, { query: { floorTag: '3F' } })
  })
  await page.getByRole('dialog', { name: '3F' }).getByRole('button', { name: '關閉' }).click()
  // One step leads from the comments to the article and the next one out of it, so the article is
  // not stacked twice.
  await goBack(page)
  await expect(button(page, '前往留言區')).toBeVisible()
  await goBack(page)
  await expect(page.getByRole('navigation')).toBeInViewport()
})

test('tapped replies open above the comments that are in front, which stay one step from their article', async ({
  page,
}) => {
  await startWithPushes(page, 'yijun')
  for (const message of ['我也是', '真的很方便']) {
    await act(page, 'replyToComment', { message })
    await page.getByRole('status').getByRole('button', { name: message }).click()
    // Floors end in F, like 3F, or have F- inside, like 24F-2. This tells the reply's sheet from
    // other dialogs.
    const reply = page.getByRole('dialog', { name: /F$|F-/ })
    await expect(reply).toContainText(message)
    await reply.getByRole('button', { name: '關閉' }).click()
    // Typed between the two notifications. The text survives only if the second reply opens above
    // the same comment page.
    if (message === '我也是') await page.getByRole('textbox').fill('謝謝')
  }
  await expect(page.getByRole('textbox')).toHaveValue('謝謝')
  await goBack(page)
  await expect(button(page, '前往留言區')).toBeVisible()
  await goBack(page)
  await expect(page.getByRole('navigation')).toBeInViewport()
})

test('late answers neither reopen a closed floor nor undo a like or a deletion', async ({ page }) => {
  await startAs(page, 'yijun', '/#/discussion/81?floorTag=24F-2')
  const sheet = page.getByRole('dialog')
  await expect(sheet).toContainText('清潔折價券')
  const beforeFloor = await holdAnswer(page, '**/FloorTag/24F/Comment')
  await sheet.getByRole('button', { name: '前往24F查看所有討論' }).click()
  // The floor's answer arrives after the sheet was closed and must not open it again.
  await beforeFloor(() => sheet.getByRole('button', { name: '關閉' }).click())
  await expect(sheet).toBeHidden()

  // Sending a comment makes the app load the comments again. The steps run while that answer is
  // held, so it knows nothing of them when it arrives.
  async function duringReload(steps: () => Promise<unknown>) {
    const beforeReload = await holdAnswer(page, '**/Comments?OrderBy=1*')
    await page.getByRole('textbox').fill('再蓋一樓')
    await button(page, '送出').click()
    await beforeReload(steps)
  }

  const like = comment(page, '換什麼').getByRole('button', { name: '蚌' })
  await duringReload(async () => {
    await like.click()
    await expect(like).toHaveText('1顆蚌')
  })
  // The check within the steps sees the like at once; this one sees that the late answer has not
  // removed it.
  await expect(like).toHaveText('1顆蚌')

  await duringReload(async () => {
    await comment(page, '23F').getByRole('button', { name: '管理留言' }).click()
    await sheet.getByRole('button', { name: '刪除' }).click()
    await answer(page, '刪除')
    await expect(comment(page, '23F')).toContainText('留言已被本人刪除')
  })
  await expect(comment(page, '23F')).toContainText('留言已被本人刪除')
})

test('a failed article offers a retry, a missing one does not, and offline none opens', async ({ page, context }) => {
  await refuseOnce(page, '**/GetAdDetail*')
  await startAs(page, 'yijun', '/#/adDetail/26020902')
  await button(page, '再試一次').click()
  await expect(heading(page, '用 Mobbo 幣換好康')).toBeVisible()

  // An article that does not exist shows a short message without a retry and leaves the one before
  // in front.
  await inApp(page, async () => (await import('@/shell/router/views')).openPage('adDetail', { BdId: 1 }))
  // A locator would first wait until the app takes taps again, and the message is gone by then.
  await page.waitForFunction(() => document.querySelector('.empty-state')?.textContent.includes('噢不！此內容不存在'))
  await expect(page.locator('.empty-state')).toHaveCount(0)
  await expect(heading(page, '用 Mobbo 幣換好康')).toBeVisible()

  // Both parts have to be in the page before the network goes, so that being offline affects just
  // the next article.
  await expect(page.locator('#service-screen')).toBeAttached()
  await expect(page.locator('.view-main .page-previous')).toBeAttached()
  await context.setOffline(true)
  await button(page, '邀請好友賺更多').click()
  await expect(page.getByText('網路狀態異常').first()).toBeVisible()
  await expect(heading(page, '用 Mobbo 幣換好康')).toBeVisible()
})

test('the close button leaves a stack of articles in one step', async ({ page }) => {
  await startAs(page, 'yijun', '/#/walletIndex/')
  await button(page, '用Mobbo幣換好康').click()
  await expect(button(page, '邀請好友賺更多')).toBeVisible()
  await settled(page)
  // A single article has no close button. It comes with the second one and leaves both at once.
  await expect(button(page, '關閉')).toHaveCount(0)
  await button(page, '邀請好友賺更多').click()
  await button(page, '關閉').click()
  await expect(heading(page, '錢包')).toBeVisible()
})

test('an expired article says so once and leads back, not to its closed thread', async ({ page }) => {
  await startAs(page, 'yijun', '/#/adDetail/24090101?floorTag=1F')
  await answer(page, '我知道了')
  await expect(page.getByRole('navigation')).toBeInViewport()
  // The address names a floor, but the comments of an expired article must not even be requested.
  expect(await calls(page, '/v3.34/Discussion/84/Comments')).toEqual([])
})

test('a comment that the host fails to delete is not silently kept', async ({ page }) => {
  await startAs(page, 'yijun', '/#/discussion/81')
  await refuse(page, '**/v3.32/Discussion/Comment/*', { code: 500001 })
  await comment(page, '23F').getByRole('button', { name: '管理留言' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '刪除' }).click()
  await answer(page, '刪除')
  // The last open dialog is the newest one, above the sheet that the deletion started from.
  await expect(page.locator('dialog[open]').last()).toContainText('請再試一次')
})
