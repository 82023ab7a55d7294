import { listOf, type SentList } from '@/base/data'

interface BuilderFile {
  file_path: string | null
  pic_path: SentList<{ new_path: string }>
}

/** Sorts an announcement's files by the extension of their names. */
export function splitFiles(list: SentList<BuilderFile>) {
  const photos: string[] = []
  const files: string[] = []
  for (const { file_path: name, pic_path } of listOf(list)) {
    const address = listOf(pic_path)[0]?.new_path
    if (name && address) (/\.(png|jpe?g|gif)$/i.test(name) ? photos : files).push(address)
  }
  return { photos, files }
}

/** The host signs the files' URLs for an hour. */
export const haveLinksExpired = (fetchedAt: number, now: number) => now - fetchedAt > 60 * 60_000
