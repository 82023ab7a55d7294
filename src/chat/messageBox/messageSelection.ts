import type { Id } from '@/backend/http'

/**
 * The messages chosen for reading or removing. "all" is the whole list, rows not yet loaded included; "partly" is what
 * is left of it after a row was taken out, and is treated like rows chosen one by one.
 */
export interface Selection {
  kind: 'rows' | 'all' | 'partly'
  ids: ReadonlySet<Id>
}

export const nothingSelected: Selection = { kind: 'rows', ids: new Set() }

export const isSelected = ({ kind, ids }: Selection, id: Id) => kind === 'all' || ids.has(id)

/** Adds a row or takes it out. `loaded` are the ids of the rows on the screen. */
export function toggleRow(selection: Selection, id: Id, loaded: readonly Id[]): Selection {
  const ids = new Set(selection.kind === 'all' ? loaded : selection.ids)
  if (!ids.delete(id)) ids.add(id)
  return { kind: selection.kind === 'all' ? 'partly' : selection.kind, ids }
}

export const toggleAll = ({ kind }: Selection): Selection =>
  kind === 'rows' ? { kind: 'all', ids: new Set() } : nothingSelected
