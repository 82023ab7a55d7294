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

/** Compresses a photo. Returns the original if it can't be made smaller. */
export async function getCompressedImage(photo: File, { quality = 0.6 } = {}) {
  try {
    const bitmap = await createImageBitmap(photo)
    const canvas = Object.assign(document.createElement('canvas'), { width: bitmap.width, height: bitmap.height })
    canvas.getContext('2d')?.drawImage(bitmap, 0, 0)
    const smaller = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, photo.type, quality))
    if (!smaller || smaller.type !== photo.type || smaller.size >= photo.size) return photo
    return new File([smaller], photo.name, { type: smaller.type })
  } catch {
    return photo
  }
}
