import { recordsOf } from '@/base/data'
import { $isJson } from '@/base/validators'
import type { VoteDetailRecord } from '@/backend/endpoints/votes'
import type { Id } from '@/backend/http'
import { t } from './texts'

/** Reads a field that holds a list as JSON text. Anything else is an empty list. */
export function parseList(text: string | null | undefined): unknown[] {
  const value: unknown = text && $isJson(text) ? JSON.parse(text) : null
  return Array.isArray(value) ? value : []
}

/** The text of HTML, with its line breaks. The parsed document is inert: it runs and loads nothing. */
export function plainText(html: string | null) {
  const { body } = new DOMParser().parseFromString(html ?? '', 'text/html')
  for (const element of body.querySelectorAll('script, style')) element.remove()
  for (const element of body.querySelectorAll('br, p, div, li')) element.after('\n')
  return body.textContent.trim()
}

export const withLineBreaks = (html: string) => html.replaceAll('\n', '<br>')

export function attachmentsOf({ File, URL }: Pick<VoteDetailRecord, 'File' | 'URL'>) {
  const entries = recordsOf(parseList(File) as { type?: string; name?: unknown }[])
  const namesOf = (wanted: string) =>
    entries.flatMap(({ type, name }) => (type === wanted && typeof name === 'string' ? [name] : []))
  return {
    photos: namesOf('image').map((name) => URL + name),
    files: namesOf('file').map((name) => ({
      address: URL + name,
      name: t('VoteResult.FileName') + (/^[^?]*\.([^?]*)/.exec(name)?.[1] ?? ''),
    })),
  }
}

/** The address of the page `voting`. */
export const ballotPath = (id: Id, tabletId: Id) => `/vote/voting/${id}/${tabletId}`

/** An option's share of the votes cast, in percent with up to two decimals. */
export const shareOf = (count: number, voteCount: number) =>
  voteCount > 0 ? Math.round((count / voteCount) * 10_000) / 100 : 0
