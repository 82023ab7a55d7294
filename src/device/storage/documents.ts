import { FileViewer } from '@capacitor/file-viewer'
import { succeeded } from '../platform'

/** The path of a file on this phone, out of the address under which pages load it. */
const pathOf = (address: string) => /\/_capacitor_file_(\/[^?]+)/.exec(address)?.[1]

/** Shows a document in an app of this phone that can; false when there is none. */
export function openDocument(address: string) {
  const path = pathOf(address)
  return succeeded(
    path
      ? FileViewer.openDocumentFromLocalPath({ path: `file://${path}` })
      : FileViewer.openDocumentFromUrl({ url: address }),
  )
}
