/*
 * Redraws a photo on a canvas, encodes it as a JPEG and hands the file to the phone's share
 * function. A failure on the way, from loading to sharing, ends in one alert that can start it all
 * again.
 */
import { shareFile } from '@/device/sharing/shareFile'
import { $errorAlert } from '../dialogs/dialogs'
import { whileWaiting } from '../dialogs/whileWaiting'

/** Many apps accept no WebP, so every photo is shared as a JPEG. */
async function convertToJpeg(address: string) {
  // `crossOrigin` has to be set before `src` starts the loading. Without it, a photo from another
  // host would taint the canvas and `toBlob` would throw.
  const image = Object.assign(new Image(), { crossOrigin: 'anonymous', src: address })
  await image.decode()
  const { naturalWidth: width, naturalHeight: height } = image
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const context = canvas.getContext('2d')
  if (!context) throw new Error('The photo is too large for a canvas')
  context.fillStyle = 'white' // transparent pixels would turn black
  context.fillRect(0, 0, width, height)
  context.drawImage(image, 0, 0)
  const jpeg = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.95))
  // `toBlob` gives null when it can't encode the picture; `sharePhoto` treats that like an error.
  return jpeg && new File([jpeg], `cache_${Date.now()}.jpg`, { type: jpeg.type })
}

export async function sharePhoto(address: string) {
  const file = await whileWaiting(convertToJpeg(address)).catch(() => null)
  if (!file || (await shareFile(file)).outcome === 'failed') await $errorAlert(() => sharePhoto(address))
}
