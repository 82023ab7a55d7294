import type { CacheOptions } from '@/backend/cache/fileCache'

/** An address, or an address with a smaller picture for lists and a caption in plain text. */
export type Photo = string | { address: string; thumbnail?: string; caption?: string }

export const detailsOf = (photo: Photo): Exclude<Photo, string> =>
  typeof photo === 'string' ? { address: photo } : photo

/** The same settings as `CachedPicture` takes, so that both use one copy. */
export interface PhotoCache {
  subFolder: string
  expiryTime?: CacheOptions['expiryTime']
}

export interface ViewerOptions {
  /** The index of the photo shown first. */
  start?: number
  /** "2 / 5" in the top bar; shown by default when there are several photos. */
  counter?: boolean
  share?: boolean
  cache?: PhotoCache
}
