import { FileViewer } from '@capacitor/file-viewer'
import { succeeded } from '../platform'

/** Extracts the native file path from a Capacitor file URL. */
const pathOf = (address: string) => /\/_capacitor_file_(\/[^?]+)/.exec(address)?.[1]

/** Opens a document in a native viewer. False if no app can show it. */
export function openDocument(address: string) {
  const path = pathOf(address)
  return succeeded(
    path
      ? FileViewer.openDocumentFromLocalPath({ path: `file://${path}` })
      : FileViewer.openDocumentFromUrl({ url: address }),
  )
}
