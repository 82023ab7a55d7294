import { FileViewer } from '@capacitor/file-viewer'
import { succeeded } from '../platform'
import { nativeUriOf } from './files'

/** Opens a document in a native viewer. False if no app can show it. */
export function openDocument(address: string) {
  const path = nativeUriOf(address)
  return succeeded(
    path ? FileViewer.openDocumentFromLocalPath({ path }) : FileViewer.openDocumentFromUrl({ url: address }),
  )
}
