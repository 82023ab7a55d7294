import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { parseRecord, storePlain } from '@/base/storage'
import { deviceFiles } from '@/device/storage/files'
import { parseAddress } from '@/device/openAddress'

type Lifetime = number | 'infinite'

interface FileCacheEntry {
  lastAccessTime: number
  /** "/image/vote", "/file" */
  subFolder?: string
  /** How long the file is kept after its last use, in milliseconds. */
  expiryTime: Lifetime
}

export interface CacheOptions {
  /** Returned if the file isn't cached and can't be downloaded. */
  fallback?: string
  subFolder?: string
  expiryTime?: Lifetime
}

const week = 604_800_000
const indexKey = 'fileCacheMap'

/** This tab's pending changes to the cache index, which all tabs share. */
let changes: Record<string, FileCacheEntry | undefined> = {}
let saving: ReturnType<typeof setTimeout> | undefined

const readIndex = () => ({ ...parseRecord<typeof changes>(localStorage.getItem(indexKey)), ...changes })

function note(name: string, entry?: FileCacheEntry) {
  changes[name] = entry
  clearTimeout(saving)
  saving = setTimeout(() => {
    storePlain(indexKey, readIndex())
    changes = {}
  }, 2000)
}

/** The cache key ignores the query string: versions and signatures change while the file stays the same. */
function nameOf(address: string) {
  const url = parseAddress(address)
  const path = url?.pathname ?? address.replace(/\?.*/s, '')
  const extension = /\.([a-z\d]+)$/i.exec(path)?.[1] ?? 'webp'
  return `${bytesToHex(sha256(utf8ToBytes((url?.origin ?? '') + path)))}.${extension}`
}

/** The cache folder for a feature's pictures. */
export const pictureFolder = (feature?: string) => (feature ? `/image/${feature}` : '/image')

const pathOf = (name: string, subFolder = '') => `Library/Cache${subFolder}/${name}`

/** Returns the URL of the cached copy of a file, downloading it on first use. */
export async function cacheFile(address: string, { fallback, subFolder, expiryTime = week }: CacheOptions = {}) {
  if (/^(data|blob):/.test(address)) return address
  const name = nameOf(address)
  const path = pathOf(name, subFolder)
  const copy = (await deviceFiles.find(path)) ?? (await deviceFiles.download(address, path).catch(() => undefined))
  if (!copy) return fallback
  note(name, { lastAccessTime: Date.now(), subFolder, expiryTime })
  return copy
}

/** A file that can't be deleted stays in the index, so that it is tried again next time. */
const removeFile = (name: string, subFolder?: string) =>
  deviceFiles.remove(pathOf(name, subFolder)).then(
    () => note(name),
    () => undefined,
  )

/** Drops a damaged copy, so that the next use downloads it again. */
export const removeCachedFile = (address: string, subFolder?: string) => removeFile(nameOf(address), subFolder)

const removeFiles = (isOver: (entry: FileCacheEntry) => boolean) =>
  Promise.all(
    Object.entries(readIndex()).map(async ([name, entry]) => {
      if (entry && isOver(entry)) await removeFile(name, entry.subFolder)
    }),
  )

export const clearExpireCache = () =>
  removeFiles(({ lastAccessTime, expiryTime }) => expiryTime !== 'infinite' && Date.now() - lastAccessTime > expiryTime)

/** Clears the features' cache folders, for "clear cache" in the settings. */
export const clearLocalCache = () => removeFiles(({ subFolder = '' }) => /\/\w+\/\w+/.test(subFolder))
