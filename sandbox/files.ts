import { randomUUID } from 'node:crypto'
import type { World } from './world/world.ts'

/** A picture or document on the file host. */
export interface StoredFile {
  type: string
  body: string | Buffer
  /** The name under which it was uploaded. */
  name?: string
}

export const isStoredFile = (value: unknown): value is StoredFile =>
  typeof value === 'object' && value !== null && 'body' in value && Buffer.isBuffer(value.body)

/** Returns the new file's path on the file host. Only the extension of its name is kept. */
export function addUpload({ uploads }: World, file: StoredFile) {
  const path = `/uploads/${randomUUID()}${/\.\w+$/.exec(file.name ?? '')?.[0] ?? ''}`
  uploads.set(path, file)
  return path
}

/** A drawn picture. Browsers go by the content type, so its path may end in .png or .jpg. */
export const picture = (width: number, height: number, content: string): StoredFile => ({
  type: 'image/svg+xml',
  body: `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${content}</svg>`,
})

const utf16Hex = (text: string) => Buffer.from(text, 'utf16le').swap16().toString('hex')

/** A one-page PDF with a title and lines of up to 35 characters, in the reader's own Chinese font. */
export function pdf(title: string, lines: string[]): StoredFile {
  const text = `BT /F 22 Tf 64 760 Td <${utf16Hex(title)}> Tj /F 13 Tf 0 -16 Td 26 TL ${lines.map((line) => `<${utf16Hex(line)}> '`).join(' ')} ET`
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F 5 0 R >> >> >>',
    `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
    '<< /Type /Font /Subtype /Type0 /BaseFont /MSung-Light /Encoding /UniCNS-UCS2-H /DescendantFonts [6 0 R] >>',
    '<< /Type /Font /Subtype /CIDFontType0 /BaseFont /MSung-Light /FontDescriptor 7 0 R /W [1 95 500] /CIDSystemInfo << /Registry (Adobe) /Ordering (CNS1) /Supplement 0 >> >>',
    '<< /Type /FontDescriptor /FontName /MSung-Light /Flags 6 /FontBBox [0 -200 1000 900] /ItalicAngle 0 /Ascent 880 /Descent -120 /CapHeight 880 /StemV 93 >>',
  ]
  let body = '%PDF-1.4\n'
  let index = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`
  for (const [position, object] of objects.entries()) {
    index += `${String(body.length).padStart(10, '0')} 00000 n \n`
    body += `${position + 1} 0 obj\n${object}\nendobj\n`
  }
  const trailer = `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${body.length}\n%%EOF\n`
  return { type: 'application/pdf', body: body + index + trailer }
}
