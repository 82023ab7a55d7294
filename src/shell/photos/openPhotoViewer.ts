/*
 * Loads the viewer component on demand and shows it as an overlay, or offers another try if the
 * loading fails. `isOpening` is shared by all calls and drops those made during the loading.
 */
import { $errorAlert } from '../dialogs/dialogs'
import { showOverlay } from '../dialogs/showOverlay'
import type { Photo, ViewerOptions } from './photo'

let isOpening = false

/** Shows photos full screen, to swipe through and zoom into. */
export async function openPhotoViewer(photos: readonly Photo[], options: ViewerOptions = {}) {
  if (isOpening || !photos.length) return
  isOpening = true
  try {
    const { default: PhotoViewer } = await import('./PhotoViewer.vue')
    showOverlay(PhotoViewer, { photos: [...photos], ...options })
  } catch {
    void $errorAlert(() => openPhotoViewer(photos, options))
  } finally {
    // Also needed after a failure, or every later call would return at the first check.
    isOpening = false
  }
}
