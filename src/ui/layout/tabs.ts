import type { Icon } from '../icons'

export interface Tab<Id> {
  id: Id
  label: string
  icon?: Icon
  count?: number
  /** The real count is larger than `count`. */
  overLimit?: boolean
  /** Marks unread items without a number. */
  dot?: boolean
}
