import { Share } from '@capacitor/share'
import { isNative } from '../platform'
import { downloadFile } from './download'
import { isCancelled } from './share'

type SharedFile = { outcome: 'shared' | 'downloaded' | 'cancelled' | 'failed' }

const toBase64 = (file: File) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve((reader.result as string).replace(/^.*,/s, ''))
    reader.onerror = () => reject(new Error(`${file.name} can't be read`))
    reader.readAsDataURL(file)
  })

async function shareOnPhone(file: File): Promise<SharedFile> {
  const { Directory, Filesystem } = await import('@capacitor/filesystem')
  const path = file.name.replace(/[/\\]/g, '_')
  const { uri } = await Filesystem.writeFile({ path, directory: Directory.Cache, data: await toBase64(file) })
  await Share.share({ files: [uri] })
  return { outcome: 'shared' }
}

async function shareInBrowser(file: File): Promise<SharedFile> {
  const content = { files: [file] }
  try {
    if ('canShare' in navigator && navigator.canShare(content)) {
      await navigator.share(content)
      return { outcome: 'shared' }
    }
  } catch (error) {
    // Browsers also refuse to share once the user's tap has expired (user activation); the download still works then.
    if (isCancelled(error)) throw error
  }
  downloadFile(file)
  return { outcome: 'downloaded' }
}

/** Opens the share sheet with one file. A browser that can't share files downloads it. */
export const shareFile = (file: File) =>
  (isNative ? shareOnPhone(file) : shareInBrowser(file)).catch((error: unknown): SharedFile => ({
    outcome: isCancelled(error) ? 'cancelled' : 'failed',
  }))
