/*
 * Gets a photo through the Capacitor camera plugin and hands it on as a `File`. The plugin's
 * `webPath` is fetched into a blob, and whatever is thrown on the way becomes an outcome, so
 * `pick` doesn't reject.
 */
import { Camera, CameraErrorCode } from '@capacitor/camera'
import type { PhotoRequest, PickedPhoto } from './photos'

const outcomes: Record<string, 'cancelled' | 'denied'> = {
  [CameraErrorCode.TakePhotoCancelled]: 'cancelled',
  [CameraErrorCode.ChooseMediaCancelled]: 'cancelled',
  [CameraErrorCode.CameraPermissionDenied]: 'denied',
  [CameraErrorCode.GalleryPermissionDenied]: 'denied',
}

async function takeOrChoose({ source, saveToAlbum = false }: PhotoRequest) {
  if (source === 'camera') return Camera.takePhoto({ saveToGallery: saveToAlbum })
  // Undefined if nothing was chosen, which `pick` reports as cancelled.
  return (await Camera.chooseFromGallery({})).results[0]
}

export const photos = {
  async pick(request: PhotoRequest): Promise<PickedPhoto> {
    try {
      const photo = await takeOrChoose(request)
      if (!photo?.webPath) return { outcome: 'cancelled' }
      const content = await (await fetch(photo.webPath)).blob()
      const type = content.type.startsWith('image/') ? content.type : 'image/jpeg'
      // The file is named after the last part of the path: "a/b/1.jpg" gives "1.jpg".
      return { outcome: 'picked', file: new File([content], photo.webPath.replace(/.*\//, ''), { type }) }
    } catch (error) {
      const { code = '' } = error as { code?: string }
      return { outcome: outcomes[code] ?? 'failed' }
    }
  },
}
