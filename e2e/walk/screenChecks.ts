import { readdirSync, readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import axe from 'axe-core'

// Each check returns what is wrong with the screen as it is now. Few calls to the browser: the walk makes 2,400 visits.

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

/**
 * Finds controls that no finger reaches: beside or below the screen where nothing scrolls, or under something else. Each
 * is scrolled to the middle first. All scrolling is undone before the app hears of it.
 */
export const findUnreachableControls = (page: Page) =>
  page.evaluate(() => {
    // A swipe or a button brings the rest of these onto the screen, and so does the Tab key.
    const unfolding = '.swiper-slide:not(.swiper-slide-active), .station-sheet .body, .collapsed'
    const top =
      [...document.querySelectorAll('dialog:modal')].at(-1) ??
      [...document.querySelectorAll('.modal-in')].at(-1) ??
      document.body
    const controls = [
      ...top.querySelectorAll<HTMLElement>('a[href], button, input, select, textarea, [role=button], [tabindex="0"]'),
    ].filter(
      (control) =>
        control.checkVisibility({ contentVisibilityAuto: true, opacityProperty: true, visibilityProperty: true }) &&
        control.offsetWidth > 1 &&
        !control.matches(':disabled') &&
        !control.closest(
          `[inert], [aria-hidden=true], .page-previous, .toolbar-hidden, .away, .v-leave-active, ${unfolding}`,
        ),
    )
    for (const animation of document.getAnimations())
      if (animation instanceof CSSAnimation && /^(no-taps|cover)$/.test(animation.animationName)) animation.finish()
    const scrolled = new Map<Element, [number, number]>()

    function bringIntoView(control: Element) {
      for (let box = control.parentElement; box; box = box.parentElement) {
        const { overflowX, overflowY } = getComputedStyle(box)
        if (!/auto|scroll/.test(overflowX + overflowY)) continue
        if (!scrolled.has(box)) scrolled.set(box, [box.scrollLeft, box.scrollTop])
        const [inner, outer] = [control.getBoundingClientRect(), box.getBoundingClientRect()]
        box.scrollBy({
          left: /auto|scroll/.test(overflowX) ? inner.left + inner.width / 2 - outer.left - outer.width / 2 : 0,
          top: /auto|scroll/.test(overflowY) ? inner.top + inner.height / 2 - outer.top - outer.height / 2 : 0,
          behavior: 'instant',
        })
      }
    }

    const problems = controls.flatMap((control) => {
      bringIntoView(control)
      const [{ left, top, width, height } = new DOMRect()] = control.getClientRects() // a link may take several lines
      const [x, y] = [left + width / 2, top + height / 2]
      const name = `<${control.localName} class="${control.className}"> ${control.ariaLabel ?? control.innerText.slice(0, 40)}`
      if (left < -1 || left + width > document.documentElement.clientWidth + 1 || y < 0 || y > innerHeight)
        return [`off the screen: ${name}`]
      const hit = document.elementFromPoint(x, y)
      const isHit = hit?.closest('.device-notices') || control.contains(hit) || hit?.closest('label')?.contains(control)
      return isHit ? [] : [`covered by <${hit?.localName} class="${hit?.getAttribute('class')}">: ${name}`]
    })
    for (const [box, [left, top]] of scrolled) box.scrollTo({ left, top, behavior: 'instant' })
    return problems
  })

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
