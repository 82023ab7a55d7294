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
  /** How long after its last use the file may go, in milliseconds. */
  expiryTime: Lifetime
}

export interface CacheOptions {
  /** The answer when there is no copy and none can be made. */
  fallback?: string
  subFolder?: string
  expiryTime?: Lifetime
}

const week = 604_800_000
const indexKey = 'fileCacheMap'

/** What this tab has used or removed since it last wrote the index, which all tabs share. */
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

/** A file keeps its name whatever the query says: versions and signatures change, the picture doesn't. */
function nameOf(address: string) {
  const url = parseAddress(address)
  const path = url?.pathname ?? address.replace(/\?.*/s, '')
  const extension = /\.([a-z\d]+)$/i.exec(path)?.[1] ?? 'webp'
  return `${bytesToHex(sha256(utf8ToBytes((url?.origin ?? '') + path)))}.${extension}`
}

const pathOf = (name: string, subFolder = '') => `Library/Cache${subFolder}/${name}`

/** The address of this phone's own copy of a file, which is downloaded the first time. */
export async function cacheFile(address: string, { fallback, subFolder, expiryTime = week }: CacheOptions = {}) {
  if (/^(data|blob):/.test(address)) return address
  const name = nameOf(address)
  const path = pathOf(name, subFolder)
  const copy = (await deviceFiles.find(path)) ?? (await deviceFiles.download(address, path).catch(() => undefined))
  if (!copy) return fallback
  note(name, { lastAccessTime: Date.now(), subFolder, expiryTime })
  return copy
}

/** A file that can't be removed stays in the index, for the next time. */
const removeFiles = (isOver: (entry: FileCacheEntry) => boolean) =>
  Promise.all(
    Object.entries(readIndex()).map(async ([name, entry]) => {
      if (!entry || !isOver(entry)) return
      await deviceFiles.remove(pathOf(name, entry.subFolder)).then(
        () => note(name),
        () => undefined,
      )
    }),
  )

export const clearExpireCache = () =>
  removeFiles(({ lastAccessTime, expiryTime }) => expiryTime !== 'infinite' && Date.now() - lastAccessTime > expiryTime)

/** Removes what belongs to single features, as the member may ask for in the settings. */
export const clearLocalCache = () => removeFiles(({ subFolder = '' }) => /\/\w+\/\w+/.test(subFolder))
