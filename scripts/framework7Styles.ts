import { colorThemeCSSStyles } from 'framework7/shared/utils.js'
import type { Plugin } from 'vite'

declare module 'framework7/shared/utils.js' {
  export function colorThemeCSSStyles(colors: { primary: string }): string
}

const primary = '#0a746b'
const styleSheet = 'virtual:framework7-colors.css'

/** The iOS theme, and pages that move back behind a popup or sheet: `html:has(…)` makes each change of page costly. */
const unused = /\.ios\b|-push-(in|closing)\b|\.(popup|sheet-modal)-push\b/

const isUsed = (selector: string) => !unused.test(selector.replace(/:not\([^)]*\)/g, ''))

/**
 * framework7 works out its colour theme at every launch; this writes it into a style sheet of the build instead, and
 * leaves out the styles that the app doesn't use.
 */
export const framework7Styles = (): Plugin => ({
  name: 'framework7-styles',
  resolveId: (id) => (id === styleSheet ? `\0${styleSheet}` : undefined),
  load(id) {
    if (id === `\0${styleSheet}`) return colorThemeCSSStyles({ primary })
    if (id.endsWith('/framework7/shared/material-colors.js')) return 'export const materialColors = undefined'
  },
  config: () => ({
    css: {
      postcss: {
        plugins: [
          {
            postcssPlugin: 'framework7-styles',
            Rule(rule) {
              if (!rule.source?.input.file?.includes('/node_modules/framework7/')) return
              const used = rule.selectors.filter(isUsed)
              if (!used.length) rule.remove()
              else if (used.length < rule.selectors.length) rule.selectors = used
            },
          },
        ],
      },
    },
  }),
})
