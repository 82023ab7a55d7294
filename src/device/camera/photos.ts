import { element } from '../dialogs/element'
import { ownPlugin } from '../platform'

export interface PhotoRequest {
  source: 'camera' | 'library'
  /** Also saves a new photo in the phone's album. Browsers can't. */
  saveToAlbum?: boolean
}

export type PickedPhoto = { outcome: 'picked'; file: File } | { outcome: 'cancelled' | 'denied' | 'failed' }

const inBrowser = {
  pick: ({ source }: PhotoRequest) =>
    new Promise<PickedPhoto>((resolve) => {
      const input = element('input', { type: 'file', accept: 'image/*', hidden: '' })
      if (source === 'camera') input.setAttribute('capture', 'environment')
      const finish = () => {
        const file = input.files?.[0]
        input.remove()
        if (!file) resolve({ outcome: 'cancelled' })
        else resolve(file.type.startsWith('image/') ? { outcome: 'picked', file } : { outcome: 'failed' })
      }
      input.addEventListener('change', finish)
      input.addEventListener('cancel', finish)
      document.body.append(input) // Safari fires no events on a detached input
      input.click()
    }),
}

const Photos = ownPlugin<{ pick(request: PhotoRequest): Promise<PickedPhoto> }>(
  'Photos',
  inBrowser,
  async () => (await import('./photos.phone')).photos,
)

/**
 * Takes a photo or picks one from the library. Safari before 16.4 doesn't report a cancelled picker, so don't block the
 * screen while this is pending.
 */
export const pickPhoto = (request: PhotoRequest) =>
  Photos.pick(request).catch((): PickedPhoto => ({ outcome: 'failed' }))
