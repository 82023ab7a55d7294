import { $sleep } from './data'

const loaded = (image: HTMLImageElement) =>
  new Promise<boolean>((resolve) => {
    image.addEventListener('load', () => resolve(true), { once: true })
    image.addEventListener('error', () => resolve(false), { once: true })
  })

/** Rejects if the image can't be loaded. */
export async function $checkImageLoad(address: string) {
  const image = new Image()
  image.src = address
  if (!(await loaded(image))) throw new Error(`圖片載入失敗: ${address}`)
}

/** Resolves when all images have loaded or failed, or after a 10 s timeout. */
export async function $imageLoading(images: (HTMLImageElement | null | undefined)[]) {
  const waiting = images.filter((image) => image && !image.complete) as HTMLImageElement[]
  await Promise.race([Promise.all(waiting.map(loaded)), $sleep(10_000)])
}

/** Fetches a URL (a picked photo, for example) as a File named after it. */
export async function $uriToblob(address: string) {
  const answer = await fetch(address)
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
  const content = await answer.blob()
  const name = address.replace(/[?#].*/s, '').replace(/.*\//s, '')
  return new File([content], name, { type: content.type })
}

/** In megabytes, with two decimals. */
export const getImageSize = ({ size }: Blob) => Math.round((size / 1_048_576) * 100) / 100

interface Encoding {
  type: string
  quality: number
  /** By default the picture keeps its size. */
  sizeFor?: (picture: Size) => Size
}

export interface Size {
  width: number
  height: number
}

/** Encodes a picture again, which also drops its metadata. Rejects if it can't be read. */
export async function encodePicture(picture: Blob, { type, quality, sizeFor = (size) => size }: Encoding) {
  const bitmap = await createImageBitmap(picture)
  const { width, height } = sizeFor(bitmap)
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const context = canvas.getContext('2d')
  if (!context) throw new Error('Failed to draw image')
  context.imageSmoothingQuality = 'high'
  context.drawImage(bitmap, 0, 0, width, height)
  bitmap.close()
  const encoded = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, quality))
  if (!encoded) throw new Error('Failed to compress image')
  return encoded
}

/** Compresses a photo. Returns the original if it can't be made smaller. */
export async function getCompressedImage(photo: File, { quality = 0.6 } = {}) {
  try {
    const smaller = await encodePicture(photo, { type: photo.type, quality })
    if (smaller.type !== photo.type || smaller.size >= photo.size) return photo
    return new File([smaller], photo.name, { type: smaller.type })
  } catch {
    return photo
  }
}
