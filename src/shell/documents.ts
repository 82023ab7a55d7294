import { cacheFile, type CacheOptions } from '@/backend/cache/fileCache'
import { useAppStore } from '@/backend/store/appStore'
import { openDocument } from '@/device/storage/documents'
import { isWeb, openInSystem, parseAddress } from '@/device/openAddress'
import { isNative } from '@/device/platform'
import { simulatedSetting } from '@/device/simulatedPhone'
import { t } from '@/i18n/messages'
import { $disconnectionShowToast, $showToast } from './dialogs/dialogs'
import { whileWaiting } from './dialogs/whileWaiting'

interface DocumentCache {
  /** Cache folder of the feature: "rules", "vote". */
  subFolder?: string
  cacheExpiryTime?: CacheOptions['expiryTime']
}

/** Servers send file names unescaped; the "%" in "5%.pdf" has to be encoded. */
const readAddress = (address: string) => parseAddress(address.replace(/%(?![\da-f]{2})/gi, '%25'))

async function showInViewer(address: string, cache?: DocumentCache) {
  const { subFolder, cacheExpiryTime: expiryTime } = cache ?? {}
  const folder = subFolder ? `/file/${subFolder}` : '/file'
  const copy = cache && (await cacheFile(address, { subFolder: folder, expiryTime }))
  return openDocument(copy ?? address)
}

/**
 * Opens an attachment: in a native viewer on phones (from the file cache if `cache` is given), else in the browser.
 * If no viewer can show it, `onNoViewer` runs, which by default opens the browser too.
 */
export async function openFile(
  address: string,
  cache?: DocumentCache,
  onNoViewer: (address: string) => unknown = openInSystem,
) {
  if (!useAppStore().onLineType) return $disconnectionShowToast()
  const url = readAddress(address)
  if (!url || !isWeb(url)) return $showToast(t('Browser.InvalidLink'))
  if (isNative) {
    if (!(await whileWaiting(showInViewer(url.href, cache)))) onNoViewer(url.href)
  } else if (onNoViewer !== openInSystem && (await simulatedSetting('documents'))?.lacksViewer) onNoViewer(url.href)
  else openInSystem(url.href)
}
