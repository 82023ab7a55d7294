/** The dark modules of a code as an SVG path. The size is in modules and includes the quiet zone. */
export interface Shape {
  width: number
  height: number
  path: string
}

export type ErrorCorrection = 'L' | 'M' | 'Q' | 'H'

/** `rows` are strings of 0 and 1. */
const toShape = (rows: string[]): Shape => ({
  width: rows[0]?.length ?? 0,
  height: rows.length,
  path: rows
    .flatMap((row, y) =>
      [...row.matchAll(/1+/g)].map(({ index, 0: run }) => `M${index} ${y}h${run.length}v1H${index}z`),
    )
    .join(''),
})

/** Rejects when the text is too long for a QR code. */
export async function qrShape(text: string, ecc: ErrorCorrection) {
  const { encode } = await import('uqr')
  return toShape(encode(text, { ecc, border: 4 }).data.map((row) => row.map(Number).join('')))
}

const quietZone = '0'.repeat(10)

/** The last one starts and ends a code, and can't be part of its text. */
const code39Characters = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ-. $/+%*'

/** By character: which of the five bars and four spaces between them are wide, the first in the highest of nine bits. */
const code39Wide = [
  0x034, 0x121, 0x061, 0x160, 0x031, 0x130, 0x070, 0x025, 0x124, 0x064, 0x109, 0x049, 0x148, 0x019, 0x118, 0x058, 0x00d,
  0x10c, 0x04c, 0x01c, 0x103, 0x043, 0x142, 0x013, 0x112, 0x052, 0x007, 0x106, 0x046, 0x016, 0x181, 0x0c1, 0x1c0, 0x091,
  0x190, 0x0d0, 0x085, 0x184, 0x0c4, 0x0a8, 0x0a2, 0x08a, 0x02a, 0x094,
]

function code39Modules(character: string) {
  const wide = code39Wide[code39Characters.indexOf(character)] ?? 0
  const widths = Array.from({ length: 9 }, (_, index) => (wide & (0x100 >> index) ? 3 : 1))
  return widths.map((width, index) => (index % 2 ? '0' : '1').repeat(width)).join('')
}

/** Whether a barcode can show the text. Lower case becomes upper case. */
export const fitsCode39 = (text: string) => /^[0-9A-Z\-. $/+%]+$/.test(text.toUpperCase())

export function code39Shape(text: string) {
  const upper = text.toUpperCase()
  if (!fitsCode39(text)) throw new Error(`CODE39 can't encode "${text}"`)
  return toShape([quietZone + Array.from(`*${upper}*`, code39Modules).join('0') + quietZone])
}
