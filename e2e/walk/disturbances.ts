/*
 * Disturbs the page in front and tells what a later event did to it. typeAndScroll fills empty
 * fields and moves the scroll boxes; watchFrontPage then records that state and returns a function
 * that lists the differences. Call it after typing and scrolling, or those changes count as
 * differences themselves.
 */
import type { Page } from '@playwright/test'

/** Types into the empty text fields of the page in front, and scrolls it. */
export const typeAndScroll = (page: Page) =>
  page.evaluate(() => {
    // More than one page can be marked as current, so the last visible one in document order
    // counts as the front.
    const front = [...document.querySelectorAll('.page-current')].filter((element) => element.checkVisibility()).at(-1)
    const fields = front?.querySelectorAll<HTMLInputElement>('input:not([type]), input[type=text], textarea') ?? []
    for (const field of fields) {
      if (field.value || field.readOnly || field.disabled || !field.checkVisibility()) continue
      field.value = '1'
      // Setting a value from a script fires no event, so the app would not notice the text without
      // this one.
      field.dispatchEvent(new Event('input', { bubbles: true }))
    }
    for (const box of front?.querySelectorAll('.page-content') ?? []) box.scrollTop = 150
  })

/** Returns a function that tells what has become of typed text, scroll positions and shown content since. */
export async function watchFrontPage(page: Page) {
  // The handle keeps the returned function and its remembered values alive inside the browser
  // page. Reloading the document would destroy them.
  const end = await page.evaluateHandle(() => {
    const front = [...document.querySelectorAll('.page-current')].filter((element) => element.checkVisibility()).at(-1)
    const typed = () =>
      [...(front?.querySelectorAll<HTMLInputElement>('input, textarea') ?? [])].map(({ value }) => value)
    const scrolled = () => [...(front?.querySelectorAll('.page-content') ?? [])].map(({ scrollTop }) => scrollTop)
    const before = { typed: typed().join(), scrolled: scrolled().join() }
    let flickers = false
    const observer = new MutationObserver((changes) => {
      const added = changes.flatMap(({ addedNodes }) => [...addedNodes])
      // Once true it stays true, so a spinner that came and went before the final call is still
      // reported.
      flickers ||= added.some((node) => node instanceof Element && node.matches('.waiting, .device-spinner'))
    })
    observer.observe(document.body, { childList: true, subtree: true })
    return () => {
      observer.disconnect()
      return [
        ...(typed().join() === before.typed ? [] : [`typed "${before.typed}" has become "${typed().join()}"`]),
        ...(scrolled().join() === before.scrolled
          ? []
          : [`has scrolled from ${before.scrolled} to ${scrolled().join()}`]),
        ...(flickers ? ['has shown a skeleton or a spinner'] : []),
      ]
    }
  })
  return () => end.evaluate((tell) => tell())
}
