import { picture } from '../../files.ts'

/** A line drawing on a grid of 24, optionally on a coloured square. */
export const lineIcon = (path: string, stroke: string, ground?: string) =>
  picture(
    ground ? 56 : 24,
    ground ? 56 : 24,
    `${ground ? `<rect width="56" height="56" fill="${ground}"/>` : ''}
    <path d="${path}" ${ground ? 'transform="translate(14.8 14.8) scale(1.1)"' : ''} fill="none" stroke="${stroke}"
      stroke-width="1.6" stroke-linecap="round" stroke-linejoin="round"/>`,
  )
