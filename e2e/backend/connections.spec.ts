/*
 * Checks that three kinds of lasting connection recover after the sandbox cuts them: the chat hub,
 * the check for maintenance messages, and the realtime database. Inside the app, `listen` turns
 * whatever each one receives into a console line; the test collects these lines and waits for the
 * expected ones, in whatever order they come.
 */
import { expect, type Page } from '@playwright/test'
import { inApp, startAs } from '../app.ts'
import { test } from '../test.ts'

/** Opens each kind of lasting connection inside the running app, and writes what they tell into its console. */
const listen = (page: Page) =>
  inApp(page, async () => {
    const { initChatConnection } = await import('@/backend/live/chatHub')
    const { userSubscribe } = await import('@/backend/endpoints/chatRooms')
    const { startMqMessageCheck } = await import('@/backend/live/maintenanceMessages')
    const { noticeControlRef } = await import('@/backend/live/realtimeDatabase')
    const hub = await initChatConnection()
    const subscribe = () => userSubscribe({ ConnectionId: hub.connectionId ?? '' })
    hub.on('User-OnSubscribed', () => console.log('聊天'))
    // A reconnected hub has a new connection id, so `subscribe` reads the id at each call and must
    // run again here.
    hub.onreconnected(() => void subscribe())
    await subscribe()
    startMqMessageCheck(undefined, (messages) => console.log(messages[0]?.title))
    noticeControlRef.listen((value) => console.log(value?.notice?.[0]?.title))
  })

test('lost connections come back, and tell what has changed meanwhile', async ({ page }) => {
  const publish = (title: string) =>
    page.request.post('/sandbox/announcements', { data: { topic: 'System', title, message: '請稍後再回來。' } })
  const notify = (title: string) =>
    page.request.put('/sandbox/nodes', {
      data: { node: 'database/Bulletin/dovrinNoticeControl/android/notice/0/title', json: JSON.stringify(title) },
    })
  const heard: string[] = []
  page.on('console', (message) => heard.push(message.text()))

  await startAs(page, 'yijun')
  await publish('維護')
  await listen(page)
  await expect.poll(() => heard).toEqual(expect.arrayContaining(['聊天', '維護', '系統公告']))

  // Emptied before the cut, so that the second '聊天' can only come from a renewed subscription.
  heard.length = 0
  const answer = await page.request.delete('/sandbox/connections')
  // One for each kind of connection; with fewer, the test would not show that all of them come
  // back.
  expect(((await answer.json()) as { cut: number }).cut).toBeGreaterThanOrEqual(3)
  await publish('延長維護')
  await notify('停水')
  await expect.poll(() => heard, { timeout: 15_000 }).toEqual(expect.arrayContaining(['聊天', '延長維護', '停水']))
})
