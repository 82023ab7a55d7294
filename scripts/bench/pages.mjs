/**
 * Signs a sample person in on the sandbox, with the records of an earlier start.
 * @param {import('@playwright/test').BrowserContext} context
 * @param {string} address
 * @param {string} person
 */
export async function signIn(context, address, person) {
  const page = await context.newPage()
  await page.goto(`${address}sandbox/`)
  const session = await page.request.post(`${address}sandbox/session`, { data: { person } })
  await page.evaluate(
    (text) => Object.assign(localStorage, Reflect.get(Object(JSON.parse(text)), 'localStorage')),
    await session.text(),
  )
  return page
}

/**
 * Opens a page. Gives the milliseconds until it has been drawn for the first time.
 * @param {import('@playwright/test').Page} page
 * @param {string} href
 */
export const openPage = (page, href) =>
  page.evaluate(
    (href) =>
      /** @type {Promise<number>} */ (
        new Promise((resolve, reject) => {
          const view = document.querySelector('.view-main')
          if (!view) return reject(new Error('The app has not started'))
          new MutationObserver((changes, observer) => {
            const added = changes.flatMap(({ addedNodes }) => [...addedNodes])
            if (!added.some((node) => node instanceof HTMLElement && node.matches('.page'))) return
            observer.disconnect()
            const finish = () => {
              clearTimeout(limit)
              resolve(performance.now() - start)
            }
            // Runs right after the frame, before the timers with which a page mounts the rest of its content.
            requestAnimationFrame(() => void scheduler.postTask(finish, { priority: 'user-blocking' }))
          }).observe(view, { childList: true })
          const limit = setTimeout(() => reject(new Error(`${href} did not open`)), 10_000)
          const start = performance.now()
          Reflect.get(view, 'f7View').router.navigate(href)
        })
      ),
    href,
  )

/**
 * Leaves the current page, and waits until the one below it has taken its place.
 * @param {import('@playwright/test').Page} page
 */
export async function goBack(page) {
  await page.waitForFunction(() => !document.querySelector('.router-transition'))
  const left = await page.locator('.view-main > .page-current').elementHandle()
  await left.evaluate((page) => Reflect.get(page.parentElement ?? {}, 'f7View').router.back())
  await page.waitForFunction(
    (left) => !left.matches('.page-current') && !document.querySelector('.router-transition'),
    left,
  )
  await left.dispose()
}
