import { colorThemeCSSStyles } from 'framework7/shared/utils.js'
import type { Plugin } from 'vite'

declare module 'framework7/shared/utils.js' {
  export function colorThemeCSSStyles(colors: { primary: string }): string
}

const primary = '#0a746b'
const styleSheet = 'virtual:framework7-colors.css'

/** framework7 works out its colour theme at every launch; this writes it into a style sheet of the build instead. */
export const framework7Colors = (): Plugin => ({
  name: 'framework7-colors',
  resolveId: (id) => (id === styleSheet ? `\0${styleSheet}` : undefined),
  load(id) {
    if (id === `\0${styleSheet}`) return colorThemeCSSStyles({ primary })
    if (id.endsWith('/framework7/shared/material-colors.js')) return 'export const materialColors = undefined'
  },
})
