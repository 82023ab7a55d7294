export interface Tab<Id> {
  id: Id
  label: string
  count?: number
  /** The real count is larger than `count`. */
  overLimit?: boolean
  /** Marks unread items without a number. */
  dot?: boolean
}
