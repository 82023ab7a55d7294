/** A sentence in pieces, of which some are highlighted or links. */
export type Note = { text: string; isStrong?: boolean; open?: () => unknown }[]

/** `strong` are the positions of the highlighted pieces. */
export const note = (pieces: string | string[], ...strong: number[]): Note =>
  [pieces].flat().map((text, position) => ({ text, isStrong: strong.includes(position) }))

export const withLink = (pieces: string[], link: number, open: () => unknown): Note =>
  pieces.map((text, position) => (position === link ? { text, open } : { text }))
