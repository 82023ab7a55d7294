import { Capacitor } from '@capacitor/core'
import { accessIndexedDb } from './indexedDb'
import { isWeb, parseAddress } from '../openAddress'
import { isNative, platform } from '../platform'
import { withTimeout } from '../timeout'

/** The app's private files by path. Returns URLs that the web view can load: the source URL if storing fails. */
interface Files {
  find: (path: string) => Promise<string | undefined>
  download: (address: string, path: string) => Promise<string>
  remove: (path: string) => Promise<unknown>
}

/** Gateways and captive portals send their error pages with status 200. Such a download must not be cached. */
async function rejectErrorPage(file: Blob, path: string) {
  const start = await file.slice(0, 256).text()
  // A phone's download has no content type, and its error page can start with any tag or a comment.
  const isHtml = file.type.startsWith('text/html') || (/^\s*<(?!svg)/.test(start) && !file.type.startsWith('image/svg'))
  const isJson = /^\s*\{\s*"/.test(start) && !path.endsWith('.json')
  if (!file.size || isHtml || isJson) throw new Error(`An error page came for ${path}`)
}

// On phones the web view serves stored files on the app's own origin. If a web page in a frame could navigate to a
// downloaded file, scripts in that file would run with the app's rights. So the folder's name can't be guessed, and file
// types that can hold scripts, such as HTML and SVG, are not stored.
const storedTypes =
  /\.(jpe?g|png|gif|webp|avif|heic|bmp|css|pdf|docx?|xlsx?|pptx?|od[tsp]|rtf|txt|csv|zip|mp[34]|mov)$/i

/** Finds this installation's folder, or picks a random name for a new one. */
async function openFolder() {
  const { Directory, Filesystem } = await import('@capacitor/filesystem')
  const directory = platform === 'android' ? Directory.External : Directory.Documents
  const { files } = await Filesystem.readdir({ path: '', directory }).catch(() => ({ files: [] }))
  const existing = files.find(({ name }) => name.startsWith('files-'))
  const folder = existing?.name ?? `files-${crypto.getRandomValues(new Uint32Array(4)).join('-')}`
  return { Filesystem, locate: (path: string) => ({ path: `${folder}/${path}`, directory }) }
}

let opened: ReturnType<typeof openFolder> | undefined
const phoneFolder = () => (opened ??= openFolder())

const nativeUris = new Map<string, string>()

/** The native URI of a file that `deviceFiles` returned. Other URLs can name the app's private files, so they have none. */
export const nativeUriOf = (address: string) => nativeUris.get(address)

const onPhone: Files = {
  async find(path) {
    const { Filesystem, locate } = await phoneFolder()
    const file = await Filesystem.stat(locate(path)).catch(() => undefined)
    if (!file) return undefined
    // The modification time busts the web view's cache.
    const address = `${Capacitor.convertFileSrc(file.uri)}?${file.mtime}`
    nativeUris.set(address, file.uri)
    return address
  },

  async download(address, path) {
    if (!storedTypes.test(path)) return address
    const [{ Filesystem, locate }, { FileTransfer }] = await Promise.all([
      phoneFolder(),
      import('@capacitor/file-transfer'),
    ])
    const parent = locate(path.slice(0, path.lastIndexOf('/')))
    await Filesystem.mkdir({ ...parent, recursive: true }).catch(() => undefined) // it may already exist
    const unfinished = locate(`${path}.part`)
    try {
      const { uri } = await Filesystem.getUri(unfinished)
      await FileTransfer.downloadFile({ url: address, path: uri })
      const content = await (await fetch(Capacitor.convertFileSrc(uri), { cache: 'no-store' })).arrayBuffer()
      await rejectErrorPage(new Blob([content]), path)
    } catch (error) {
      await Filesystem.deleteFile(unfinished).catch(() => undefined)
      throw error
    }
    const { path: to, directory } = locate(path)
    await Filesystem.rename({ from: unfinished.path, to, directory, toDirectory: directory })
    const found = await onPhone.find(path)
    if (!found) throw new Error(`${path} was not written`)
    return found
  },

  async remove(path) {
    const { Filesystem, locate } = await phoneFolder()
    if (await onPhone.find(path)) await Filesystem.deleteFile(locate(path))
  },
}

const shown = new Map<string, string>()

function show(path: string, file: Blob) {
  const address = URL.createObjectURL(file)
  shown.set(path, address)
  return address
}

const inBrowser: Files = {
  async find(path) {
    const known = shown.get(path)
    if (known) return known
    const file = await accessIndexedDb<Blob>(path).catch(() => undefined)
    return file && show(path, file)
  },

  download: (address, path) =>
    withTimeout(60_000, async (signal) => {
      const answer = await fetch(address, { signal }).catch(() => fetch(address, { signal, mode: 'no-cors' }))
      // Without CORS the file can be displayed but not read, so it isn't cached.
      if (answer.type === 'opaque') return address
      if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
      const file = await answer.blob()
      await rejectErrorPage(file, path)
      await accessIndexedDb(path, () => file).catch(() => undefined) // show it even if caching fails
      return show(path, file)
    }),

  async remove(path) {
    await accessIndexedDb(path, () => undefined)
    shown.delete(path)
  },
}

const platformFiles = isNative ? onPhone : inBrowser
const downloads = new Map<string, Promise<string>>()

/** Cross-origin files are always downloaded over https. */
function sourceOf(address: string) {
  const url = parseAddress(address, document.baseURI)
  if (!url || !isWeb(url)) throw new Error(`${address} is not on the web`)
  if (url.origin !== location.origin) url.protocol = 'https:'
  return url.href
}

export const deviceFiles: Files = {
  ...platformFiles,
  /** Concurrent downloads of the same file share one request. */
  async download(address, path) {
    const source = sourceOf(address)
    const running =
      downloads.get(path) ?? platformFiles.download(source, path).finally(() => void downloads.delete(path))
    downloads.set(path, running)
    return running
  },
}
