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

/** Encodes lower case as upper case; rejects when the text has other characters that CODE39 lacks. */
export async function code39Shape(text: string) {
  const { default: encode } = await import('jsbarcode')
  const result: { encodings?: { data: string }[] } = {}
  encode(result, text, { format: 'CODE39' })
  return toShape([quietZone + (result.encodings ?? []).map(({ data }) => data).join('') + quietZone])
}
