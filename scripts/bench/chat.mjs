const room = 'vendor-203-yijun'
const rounds = 9

/**
 * Fills a chat room with this many messages, loads them all and sends a few more. Gives the median time in
 * milliseconds from the tap on "send" until the message has been drawn.
 * @param {import('@playwright/test').Page} page signed in as a sample person
 * @param {string} address
 * @param {number} count
 */
async function timeNewMessage(page, address, count) {
  await page.request.post(`${address}sandbox/reset`)
  await page.request.post(`${address}sandbox/actions/chatHistory`, { data: { room, count: String(count) } })
  await page.goto('about:blank')
  await page.goto(`${address}#/chat/chatDetail/${room}/EcConsultation`)
  const scroller = page.locator('.page-current .page-content:has(.message-bubble)')
  const bubbles = scroller.locator('.message-bubble')
  await bubbles.first().waitFor()
  const list = await scroller.elementHandle()
  for (let tries = 0; tries < 400 && (await bubbles.count()) < count; tries++) {
    await list.evaluate((list) => list.scrollTo(0, -list.scrollHeight))
    await page.waitForTimeout(50)
  }
  if ((await bubbles.count()) < count) throw new Error(`Only ${await bubbles.count()} of ${count} messages are shown`)
  await list.evaluate((list) => list.scrollTo(0, 0))

  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  const times = []
  for (let round = 0; round < rounds; round++) {
    await page.locator('.page-current textarea').fill(`第 ${round} 次`)
    const time = await page.evaluate(
      () =>
        new Promise((resolve, reject) => {
          const list = document.querySelector('.page-current .message-list [role=list]')
          const send = document.querySelector('.page-current .message-bar textarea + button')
          if (!list || !(send instanceof HTMLElement)) return reject(new Error('The page has no list or send button'))
          const start = performance.now()
          new MutationObserver((_, observer) => {
            observer.disconnect()
            requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - start)))
          }).observe(list, { childList: true, subtree: true })
          send.click()
        }),
    )
    times.push(Number(time))
    await page.waitForTimeout(3000) // until the answer has been shown
  }
  await devTools.detach()
  return times.sort((a, b) => a - b)[Math.floor(rounds / 2)] ?? NaN
}

/**
 * How much longer a new message takes in a room of 1,000 than in a room of 20.
 * @param {import('@playwright/test').Page} page signed in as a sample person
 * @param {string} address
 */
export async function measureChat(page, address) {
  const short = await timeNewMessage(page, address, 20)
  return (await timeNewMessage(page, address, 1000)) / short
}
