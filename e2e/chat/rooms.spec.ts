/*
 * Plays chat scenes in a real browser: sending, receiving, losing the connection, scrolling and
 * attachments. A test starts the app as a member, lets the sandbox speak for the other side
 * through act, and breaks hosts with setFault, refuse or a route before it looks at the page in
 * front. The shared room id links the opened address with the messages sent into it. Faults and
 * routes have to be set before the step they should hit, and promises for events are created
 * before the click or start that triggers them.
 */
import { expect, type Page } from '@playwright/test'
import { act, button, calls, inApp, refuse, returnToApp, setFault, startAs, startWithPushes } from '../app.ts'
import { press } from '../member/steps.ts'
import { test } from '../test.ts'

const room = 'vendor-403-yijun'
const openRoom = (page: Page) => startAs(page, 'yijun', `/#/chat/chatDetail/${room}/EcConsultation`)

/**
 * Looks in the page in front and matches a part of the text, so texts must not contain one
 * another. 第 10 則 does not find 第 100 則, because a space follows the number.
 */
const bubbles = (page: Page, text: string | RegExp) =>
  page.locator('.page-current .message-bubble').filter({ hasText: text })
const field = (page: Page) => page.getByRole('textbox', { name: '請輸入訊息內容' })

async function send(page: Page, text: string) {
  await field(page).fill(text)
  await button(page, '送出').click()
}

const receive = (page: Page, text: string) => act(page, 'chatText', { room, text })

/**
 * Found by its text, since another dialog can be open at the same time.
 */
const lostConnection = (page: Page) => page.getByRole('dialog').filter({ hasText: '連線中斷，是否嘗試重新連線' })

/** Cuts the hub off until the room gives up. Needs `page.clock.install()` before the start. */
async function loseConnection(page: Page) {
  // A message that arrives first proves that the live connection stands before it is cut.
  await receive(page, '馬上到')
  await expect(bubbles(page, '馬上到')).toBeVisible()
  // The fault comes before the open connections are dropped, so that an attempt to reconnect meets
  // it.
  await setFault(page, 'chat', 'offline')
  await page.request.delete('/sandbox/connections')
  // Each round moves the page's clock on by 30 seconds and then gives the app half a second of
  // real time. The number of rounds is left open, because failed attempts need real time between
  // the timers.
  await expect(async () => {
    await page.clock.fastForward(30_000)
    await expect(lostConnection(page)).toBeVisible({ timeout: 500 })
  }).toPass()
  // Callers get a room that has given up while its hub can be reached again, so what they do next
  // has to revive it.
  await setFault(page, 'chat')
}

test('a message is read and answered, and moves its room to the top', async ({ page }) => {
  await startAs(page, 'yijun', '/#/chat/chatList/')
  await button(page, /^家電延長保固/).click()
  await send(page, '保固可以轉讓嗎？')
  await expect(bubbles(page, '保固可以轉讓嗎？')).toContainText('已讀')
  await expect(page.getByText('正在輸入')).toBeVisible()
  // The question sent above has none of these words, so the match has to be an answer from the
  // other side.
  await expect(bubbles(page, /收到|好的|謝謝|了解/).last()).toBeInViewport()
  await page.goBack()
  await expect(page.locator('.page-current .chat-room-row').first()).toContainText('家電延長保固')
  // This goes to the room titled 室內油漆諮詢, as the attachment test below shows, not to the one just
  // written in. A different row therefore has to take the first place.
  await act(page, 'chatText', { room, text: '明天見' })
  await expect(page.locator('.page-current .chat-room-row').first()).toContainText('明天見')
})

test('a message that comes below a web page counts as read once that is closed', async ({ page }) => {
  await openRoom(page)
  // Counts the read marks sent so far: one for opening the room, and a second once the new message
  // can really be seen.
  const readMarks = async () => (await calls(page, '/Room/ReadCursor')).length
  await expect.poll(readMarks).toBe(1)
  await inApp(page, async () => {
    await (await import('@/navigation/browser/browser')).Browser(`${location.origin}/favicon.svg`)
  })
  await receive(page, '到樓下了')
  // Attached, not visible, is all that can be asked while the web page covers the room.
  await expect(bubbles(page, '到樓下了')).toBeAttached()
  // A mark that must not be sent cannot be polled for, so the test gives a wrong one half a second
  // to show up.
  await page.waitForTimeout(500)
  expect(await readMarks()).toBe(1)
  await page.goBack()
  await expect.poll(readMarks).toBe(2)
})

test('rooms and messages show while the hub does not answer', async ({ page }) => {
  // A handler that does nothing leaves the request pending for good. That differs from an abort,
  // which the app would notice at once.
  await page.route('**/ChatHub/negotiate*', () => {})
  await startAs(page, 'yijun', '/#/chat/chatList/')
  await button(page, /^家電延長保固/).click()
  await send(page, '有人在嗎？')
  await expect(bubbles(page, '有人在嗎？').locator('time')).toBeVisible()
})

test('a room opens without its service hours and quick messages', async ({ page }) => {
  await refuse(page, /ChatRoom\/(ServiceTimes|Consumer)/, { code: 500_001 })
  await openRoom(page)
  await send(page, '有人在嗎？')
  await expect(bubbles(page, '有人在嗎？').locator('time')).toBeVisible()
})

test('a word that the keyboard is still composing is sent too', async ({ page }) => {
  await openRoom(page)
  await field(page).fill('請問')
  // Fill leaves 請問 as finished text. The composition then adds 價格 without committing it, with the
  // cursor after its two characters, as an input method does before the word is confirmed.
  await field(page).focus()
  const keyboard = await page.context().newCDPSession(page)
  await keyboard.send('Input.imeSetComposition', { text: '價格', selectionStart: 2, selectionEnd: 2 })
  await button(page, '送出').click()
  await expect(bubbles(page, '請問價格')).toContainText('已讀')
  // The composed word must not stay behind in the field after it has been sent.
  await expect(field(page)).toHaveValue('')
})

test('each message is there once and in order, though the hub is cut and the hosts fail', async ({ page }) => {
  // Triples the time limit, as the test waits for a reconnection and scrolls through the history.
  test.slow()
  await openRoom(page)
  await send(page, '第一則')
  await expect(bubbles(page, '第一則')).toContainText('已讀')

  // Only sending fails here. The hub still works, so 第二則 stays behind with its button to send it
  // again.
  await setFault(page, 'ecommerce', 'error')
  await send(page, '第二則')
  await expect(button(page, /重傳/)).toBeVisible()

  // From here the page misses what arrives: its connection is gone and no new one can be made.
  await setFault(page, 'chat', 'offline')
  await page.request.delete('/sandbox/connections')
  for (let number = 1; number <= 12; number++) await receive(page, `漏掉 ${number} 號`)
  await setFault(page, 'ecommerce', '')
  await send(page, '第三則')
  // 第三則 has to be accepted by the host before the hub returns. This fixes its place after the
  // twelve missed messages, although the page shows it before them.
  await expect(bubbles(page, '第三則').locator('.sending')).toHaveCount(0)
  await setFault(page, 'chat', '')

  // The app reconnects in its own time, hence the longer limit. The last missed message stands for
  // the whole gap being filled.
  await expect(bubbles(page, '漏掉 12 號')).toHaveCount(1, { timeout: 30_000 })
  await button(page, /重傳/).click()
  await expect(bubbles(page, '第二則')).toContainText('已讀')
  await expect(button(page, /重傳/)).toBeHidden()

  // Keeps the texts of this test and drops the room's older messages, so the whole order can be
  // compared in one go.
  const texts = async () =>
    (await page.locator('.page-current .message-bubble .text').allInnerTexts()).filter((text) =>
      /^第.則|^漏掉/.test(text),
    )
  const missed = Array.from({ length: 12 }, (_, index) => `漏掉 ${index + 1} 號`)
  // This is the order in which the host accepted them. 第二則 was written second but comes last,
  // because it got through only when it was sent again.
  const expected = ['第一則', ...missed, '第三則', '第二則']
  expect(await texts()).toEqual(expected)
  await page.reload()
  await bubbles(page, '第二則').waitFor()
  await page.locator('.page-current .page-content').hover()
  // After the reload, older messages load on scrolling up, so the wheel turns until the first one
  // is in the page.
  while (!(await bubbles(page, '第一則').count())) await page.mouse.wheel(0, -2000)
  expect(await texts()).toEqual(expected)
})

test('a half-typed message is still there after a restart', async ({ page }) => {
  await openRoom(page)
  await field(page).fill('還沒寫完')
  await page.reload()
  await expect(field(page)).toHaveValue('還沒寫完')
  await button(page, '送出').click()
  await expect(bubbles(page, '還沒寫完')).toContainText('已讀')
  await page.reload()
  // An empty field would also pass before the room has loaded, so the sent message is awaited
  // first.
  await bubbles(page, '還沒寫完').waitFor()
  await expect(field(page)).toHaveValue('')
})

test('the tapped push of a new message revives a room whose connection has been given up', async ({ page }) => {
  await page.clock.install()
  await startWithPushes(page, 'yijun', `/#/chat/chatDetail/${room}/EcConsultation`)
  await expect(bubbles(page, '移開牆邊')).toBeVisible()
  await loseConnection(page)
  // Sent while the room is cut off, so its bubble can appear only after the tapped push has
  // revived the room.
  await receive(page, '師傅到了')
  // The details name the same room and service as the opened address, so the tap leads to the room
  // that is already in front.
  const push = {
    title: '家電延長保固',
    message: '您有新訊息',
    additionalData: { FeatureName: 'ChatRoom', Details: { roomId: room, Service: 'EcConsultation' } },
  }
  await page.request.post('/sandbox/pushes', { data: push })
  await button(page, push.message).click()
  await expect(bubbles(page, '師傅到了')).toBeVisible()
  await expect(lostConnection(page)).toHaveCount(0)
  // The message before could have come with a reload of the room. This one shows that live
  // delivery works again.
  await receive(page, '在一樓')
  await expect(bubbles(page, '在一樓')).toBeVisible()
})

test('the question about a lost connection ends once the connection works again', async ({ page }) => {
  await page.clock.install()
  const subscribed = page.waitForResponse('**/Room/Subscribe')
  await openRoom(page)
  await subscribed
  await loseConnection(page)
  // Not awaited, because the call ends only when the question is answered, which happens further
  // down. The second question must survive when the first one goes.
  void inApp(page, async () => (await import('@/shell/dialogs/dialogs')).$confirm('關閉警報？'))
  await expect(page.getByText('關閉警報？')).toBeVisible()
  await returnToApp(page)
  await expect(lostConnection(page)).toHaveCount(0)
  await press(page, '取消') // which is about something else
  await receive(page, '師傅到了')
  await expect(bubbles(page, '師傅到了')).toBeVisible()
})

test('the same question ends in a room that could not connect when it was entered', async ({ page }) => {
  const hub = '**/ChatHub/negotiate*'
  // An abort fails the very first connection at once, so this test needs no installed clock.
  await page.route(hub, (route) => route.abort())
  await openRoom(page)
  await expect(lostConnection(page)).toBeVisible()
  await page.unroute(hub)
  await returnToApp(page)
  await expect(lostConnection(page)).toHaveCount(0)
  await receive(page, '師傅到了')
  await expect(bubbles(page, '師傅到了')).toBeVisible()
})

test('the notice of a failed message leaves its button to send it again in sight', async ({ page }) => {
  await openRoom(page)
  // Waits for the room's messages first, so that the fault hits the sending and not the loading.
  await bubbles(page, /./).first().waitFor()
  await setFault(page, 'ecommerce', 'error')
  await send(page, '聽得到嗎？')
  // The fault still holds, so this second attempt fails too and shows the notice.
  await button(page, /重傳/).click()
  const toast = await page.getByText('傳送訊息失敗').evaluate((element) => element.getBoundingClientRect().bottom)
  // The lower edge of the notice has to lie above the upper edge of the button.
  expect(toast).toBeLessThan(await button(page, /重傳/).evaluate((element) => element.getBoundingClientRect().top))
})

test('a message whose answer is lost is not sent twice', async ({ page }) => {
  await openRoom(page)
  await page.route(
    '**/ChatRoom/SendMessage',
    async (route) => {
      // The host receives and handles the message, then the app is told that the request failed.
      // The route works once, so a repeat gets through and must not add a second bubble.
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
  await send(page, '只有一次')
  await expect(bubbles(page, '只有一次')).toContainText('已讀')
  await expect(bubbles(page, '只有一次')).toHaveCount(1)
  await expect(button(page, /重傳/)).toBeHidden()
})

test('older messages appear above without moving the others', async ({ page }) => {
  await openRoom(page)
  const scroller = page.locator('.page-current .page-content')
  await bubbles(page, '移開牆邊').waitFor()
  await scroller.hover()
  const rows = page.locator('.page-current .message-bubble')
  const before = await rows.count()
  // Runs inside the page and is not awaited yet, so the observer is in place before older messages
  // can arrive.
  const moved = scroller.evaluate(
    (scroller) =>
      new Promise<number>((resolve) => {
        const list = scroller.querySelector('[role=list]')
        if (!list) return
        // The newest message is at 0 and older ones at negative values. With a height of 2000 and
        // a view of 700 the top is at -1300, and this goes to -1000, which is 300 pixels short of
        // it.
        scroller.scrollTop = -(scroller.scrollHeight - scroller.clientHeight - 300)
        const marked = list.querySelectorAll('[role=listitem]')[2]
        const top = marked?.getBoundingClientRect().top ?? 0
        new MutationObserver(() => {
          // Measures in the next frame, after the app had a chance to correct the position. A
          // missing row gives NaN, which fails the comparison below.
          requestAnimationFrame(() => resolve((marked?.getBoundingClientRect().top ?? NaN) - top))
        }).observe(list, { childList: true, subtree: true })
      }),
  )
  expect(Math.abs(await moved)).toBeLessThan(1)
  expect(await rows.count()).toBeGreaterThan(before)

  const reading = bubbles(page, '這兩天會送到管理室')
  await reading.scrollIntoViewIfNeeded()
  const top = (await reading.boundingBox())?.y ?? 0
  await receive(page, '新的訊息')
  await expect(bubbles(page, '新的訊息')).toHaveCount(1)
  // A message that arrives while the member reads further up may shift the row by less than two
  // pixels. Her own message, further down, does bring the end into view.
  expect(Math.abs(((await reading.boundingBox())?.y ?? 0) - top)).toBeLessThan(2)
  await button(page, /前往最新訊息/).click()
  await expect(bubbles(page, '新的訊息')).toBeInViewport()

  await reading.scrollIntoViewIfNeeded()
  await send(page, '我再看一下')
  await expect(bubbles(page, '我再看一下')).toBeInViewport()
})

test('scrolling back down a long room does not jump after the phone has been turned', async ({ page }) => {
  test.slow()
  await act(page, 'chatHistory', { room, count: '300' })
  await openRoom(page)
  await bubbles(page, '第 300 則').waitFor()
  const scroller = page.locator('.page-current .page-content')
  await scroller.hover()
  while (!(await bubbles(page, '第 10 則').count())) await page.mouse.wheel(0, -2000)

  // The new width breaks lines differently, so the heights measured before no longer hold.
  await page.setViewportSize({ width: 600, height: 390 })
  const heights = await scroller.evaluate(async (scroller) => {
    const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve, 50)))
    // A busy machine takes a while to measure the room.
    for (let calm = 0, height = 0; calm < 10; calm++) {
      await nextFrame()
      // A change sets the count back to 0 and the loop makes it 1, so nine unchanged looks in a
      // row are needed to go on.
      if (height !== scroller.scrollHeight) calm = 0
      height = scroller.scrollHeight
    }
    const found = new Set<number>()
    // Walks down in steps of 1000 pixels until the newest message at 0 and notes each total height
    // it meets. More than one height means that the content was measured anew on the way, which
    // makes it jump.
    while (scroller.scrollTop < 0) {
      found.add(scroller.scrollHeight)
      scroller.scrollTop += 1000
      await nextFrame()
    }
    return [...found]
  })
  expect(heights).toHaveLength(1)
})

test('a picture is sent and opens in the viewer', async ({ page }) => {
  await openRoom(page)
  const chooser = page.waitForEvent('filechooser')
  await button(page, '選擇照片').click()
  await (await chooser).setFiles('public/static/img/wombix/wombix-thank@2x.png')
  const sent = page.locator('.page-current .message-bubble.own').last()
  await expect(sent).toContainText('已讀')
  await sent.getByRole('button').click()
  await expect(page.getByRole('dialog', { name: '照片' })).toBeVisible()
})

test('a document shows by its name, and a message of an unknown kind says that it cannot be shown', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/chat/chatList/')
  // The title opens the same room that the attachments below are sent to. The field is awaited so
  // that they arrive in an open room.
  await button(page, /^室內油漆諮詢/).click()
  await expect(field(page)).toBeEditable()
  await act(page, 'chatAttachment', { room, kind: 'document' })
  await expect(bubbles(page, '報價單.pdf').getByRole('button')).toBeVisible()
  await act(page, 'chatAttachment', { room, kind: 'sticker' })
  await expect(bubbles(page, '無法顯示這則訊息')).toBeVisible()
  await page.goBack()
  await expect(button(page, /^室內油漆諮詢.*無法顯示這則訊息/)).toBeVisible()
})

test('Back closes the bubble about whom to chat with, and only then leaves the list', async ({ page }) => {
  await startAs(page, 'jiahao', '/#/chat/chatList/')
  await button(page, '我可以跟誰聊天？').click()
  await expect(page.getByRole('tooltip')).toBeVisible()
  // The first Back takes away the bubble alone. The list must still be there for the next tap.
  await page.goBack()
  await expect(page.getByRole('tooltip')).toHaveCount(0)
  await button(page, '我可以跟誰聊天？').click()
  await page.getByRole('tooltip').getByRole('button', { name: '關閉' }).click()
  // Closing the bubble by its button must leave no step behind in the history, or this Back would
  // stay on the list.
  await page.goBack()
  await expect(button(page, '我可以跟誰聊天？')).toHaveCount(0)
})
