import { pickPhoto, type PhotoRequest } from '@/device/camera/photos'
import { chooseAction } from '@/device/dialogs/pickers'
import { openAppSettings } from '@/device/otherApps/appSettings'
import { $alert, $showToast } from '../dialogs/dialogs'
import { t } from './texts'

/** Asks "camera or library?" and returns the photo, or undefined. Shows its own error messages. */
export async function choosePhoto({ saveToAlbum = false } = {}) {
  const choice = await chooseAction({
    title: t('Photos.ChooseSource'),
    options: [t('Photos.Camera'), t('Photos.Library')],
  })
  if (choice === null) return undefined
  return getPhoto(choice === 0 ? { source: 'camera', saveToAlbum } : { source: 'library' })
}

/** For a page with a button for each source. Shows its own error messages too. */
export async function getPhoto(request: PhotoRequest) {
  const picked = await pickPhoto(request)
  if (picked.outcome === 'picked') return picked.file
  if (picked.outcome === 'denied') $alert(t('Photos.Denied'), openAppSettings)
  if (picked.outcome === 'failed') $showToast(t('Photos.PickFailed'))
  return undefined
}
