import type { Id } from '@/backend/http'

export type FilterKind = 'area' | 'category' | 'sort'

export interface Choice {
  /** "" for "All". */
  id: Id
  name: string
}

/** What is in force while nothing is chosen. */
export const defaults: Record<FilterKind, Id> = { area: '', category: '', sort: 1 }

/** Whether an entry changes the list. Choosing "All" categories reloads it even if none was chosen. */
export function isChange(kind: FilterKind, chosen: Choice | null, next: Choice) {
  if (!chosen) return kind === 'category' || next.id !== defaults[kind]
  return chosen.id !== next.id
}
