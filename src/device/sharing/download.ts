import { element } from '../dialogs/element'

/** Saves a file in the browser's downloads. */
export function downloadFile(file: File) {
  const href = URL.createObjectURL(file)
  element('a', { href, download: file.name }).click()
  setTimeout(() => URL.revokeObjectURL(href), 60_000)
}
