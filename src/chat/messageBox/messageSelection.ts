import type { NotificationBoxMessage } from '@/backend/endpoints/notificationBox'
import type { Id } from '@/backend/http'

type Row = Pick<NotificationBoxMessage, 'Id' | 'PushingTime'>

/**
 * The messages chosen for reading or removing. "all" is the whole list, rows not yet loaded included; "partly" is what
 * is left of it after a row was taken out, and is treated like rows chosen one by one.
 */
export interface Selection {
  kind: 'rows' | 'all' | 'partly'
  ids: ReadonlySet<Id>
  /** With "all", the time of the newest message: one that comes later hasn't been chosen. */
  newest?: string
}

export const nothingSelected: Selection = { kind: 'rows', ids: new Set() }

export const isSelected = ({ kind, ids, newest = '' }: Selection, { Id, PushingTime }: Row) =>
  kind === 'all' ? PushingTime <= newest : ids.has(Id)

/** Adds a row or takes it out. `loaded` are the rows on the screen. */
export function toggleRow(selection: Selection, id: Id, loaded: readonly Row[]): Selection {
  const ids = new Set(loaded.filter((row) => isSelected(selection, row)).map(({ Id }) => Id))
  if (!ids.delete(id)) ids.add(id)
  return { kind: selection.kind === 'all' ? 'partly' : selection.kind, ids }
}

export const toggleAll = ({ kind }: Selection, [newest]: readonly Row[]): Selection =>
  kind === 'rows' ? { kind: 'all', ids: new Set(), newest: newest?.PushingTime } : nothingSelected
