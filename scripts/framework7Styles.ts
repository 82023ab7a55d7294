import type { Plugin } from 'vite'

/** The iOS theme, and pages that move back behind a popup or sheet. */
const unused = /\.ios\b|-push-(in|closing)\b|\.(popup|sheet-modal)-push\b/

/** The app uses views, pages that slide or fade, a toolbar at the bottom, and modals. */
const usedClass =
  /^(md|framework7-root|device-.*|view|page|page-(content|next|previous|current|transitioning)|router-transition-(custom|(f7-fade-)?(forward|backward))|toolbar|toolbar-(bottom|inner|hidden|transitioning)|(popup|sheet|login-screen|modal|backdrop|not-animated).*)$/

/** These slow down every change of a long page: for a new row, `~ *` looks at each row before it. */
const costly = /~ \*$|^html:has\(|\[class\*=/

/** Our own code and styles look for these. */
const neededClasses = [
  ...['page-content', 'page-previous', 'page-current', 'page-next'],
  ...['router-transition-forward', 'router-transition-backward', 'router-transition-custom', 'toolbar-bottom'],
  ...['sheet-modal', 'sheet-modal-inner', 'popup', 'login-screen', 'modal-in', 'modal-out'],
]

const classesOf = (selector: string) =>
  [...selector.replace(/:not\([^)]*\)/g, '').matchAll(/\.([a-z][\w-]*)/gi)].map(([, name = '']) => name)

const isUsed = (selector: string) => !unused.test(selector.replace(/:not\([^)]*\)/g, ''))

const isUsedByApp = (selector: string) =>
  isUsed(selector) && !costly.test(selector) && classesOf(selector).every((name) => usedClass.test(name))

/**
 * Leaves out the styles of framework7 that the app doesn't use. They are most of them, and would delay the first paint.
 * With `allComponents`, only those go that no page here uses. A build fails if an update has taken away what this and
 * the app rely on.
 */
export function framework7Styles({ allComponents = false } = {}): Plugin {
  const missing = new Set(['material-colors.js', ...neededClasses])
  return {
    name: 'framework7-styles',
    load(id) {
      if (!id.endsWith('/framework7/shared/material-colors.js')) return
      missing.delete('material-colors.js')
      // styles.css has the colours. framework7 would work them out at every launch.
      return 'export const materialColors = undefined'
    },
    config: () => ({
      css: {
        postcss: {
          plugins: [
            {
              postcssPlugin: 'framework7-styles',
              Once(root) {
                if (!root.source?.input.file?.includes('/node_modules/framework7/')) return
                root.walkRules((rule) => {
                  for (const name of rule.selectors.flatMap(classesOf)) missing.delete(name)
                  const used = rule.selectors.filter(allComponents ? isUsed : isUsedByApp)
                  if (used.length) rule.selectors = used
                  else rule.remove()
                })
              },
            },
          ],
        },
      },
    }),
    generateBundle() {
      if (missing.size) this.error(`framework7 has no ${[...missing].join(', ')} any more. See docs/framework7.md.`)
    },
  }
}
