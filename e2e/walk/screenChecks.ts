import { readdirSync, readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import axe from 'axe-core'

// Each check returns what is wrong with the screen as it is now. Few calls to the browser: the walk makes 1,600 visits.

const catalogues = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.json'))
  .map((file) => JSON.parse(readFileSync(`src/${file}`, 'utf8')) as { General?: { ErrorMessage?: string } })

const sections = [...new Set(catalogues.flatMap((catalogue) => Object.keys(catalogue)))]

const textKey = new RegExp(`\\b(?:${sections.join('|')})\\.\\w[\\w.]*`, 'g')
/** The last alternative is a placeholder that got no value. */
const brokenValue = /undefined|\bnull\b|NaN|Invalid Date|\[object \w+\]|\{\w+[}|]/g

const generalErrors = catalogues.flatMap(({ General }) => General?.ErrorMessage ?? [])

/**
 * Checks the texts that are shown, typed in, or announced by a screen reader, and the width. With `allowsErrors`, the
 * page may show the text of `LoadState` after a failed load, or the error dialog.
 */
export async function findScreenFaults(page: Page, allowsErrors: boolean) {
  const [shown, extras, scrolling] = await page.evaluate(() => {
    const names = ['aria-label', 'placeholder', 'alt', 'title']
    const extras = [...document.body.querySelectorAll(`input, textarea, [${names.join('], [')}]`)]
      .filter((element) => element.checkVisibility())
      .flatMap((element) => [
        ...names.map((name) => element.getAttribute(name)),
        'value' in element ? element.value : '',
      ])
    // Strips and carousels may scroll sideways; pages, sheets and dialogs may not.
    const scrolling = [...document.querySelectorAll('html, .page-current .page-content, .modal-in, dialog[open]')]
      .filter((box) => box.scrollWidth > box.clientWidth + 1)
      .filter((box) => box.matches('html') || /auto|scroll/.test(getComputedStyle(box).overflowX))
      .map(
        (box) =>
          `scrolls sideways by ${box.scrollWidth - box.clientWidth} px: <${box.localName} class="${box.className}">`,
      )
    return [document.body.innerText, extras.join('\n'), scrolling] as const
  })
  const text = `${shown}\n${extras}`
  const errors = allowsErrors ? [] : generalErrors.filter((message) => shown.includes(message))
  return [
    ...errors.map((message) => `shows the error "${message}"`),
    ...(text.match(textKey) ?? []).map((key) => `raw text key ${key}`),
    ...(text.match(brokenValue) ?? []).map((value) => `"${value}" on the screen`),
    ...scrolling,
  ]
}

/** WCAG 2.2, levels A and AA. */
export async function findAccessibilityViolations(page: Page) {
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source)
  return page.evaluate(async () => {
    // Text that is still fading in has too little contrast. The end of one transition can start those of its children.
    const findRunning = () =>
      document
        .getAnimations()
        .filter(({ effect, playState }) => playState === 'running' && effect?.getComputedTiming().endTime !== Infinity)
    for (let running = findRunning(); running.length; running = findRunning())
      for (const animation of running) animation.finish()
    const { violations } = await (window as unknown as { axe: typeof axe }).axe.run(
      { exclude: ['.page-previous'] },
      {
        runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
        resultTypes: ['violations'],
        iframes: false,
      },
    )
    return violations.flatMap(({ id, nodes }) =>
      nodes.map(({ html, failureSummary }) => `WCAG ${id}: ${html.slice(0, 150)}\n${failureSummary}`),
    )
  })
}
