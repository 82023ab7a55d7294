import type { InjectionKey } from 'vue'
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

/** How nested `SwipeTabs` pass a swipe on to the ones around them. */
export const outerSwipeKey: InjectionKey<Record<'onMove' | 'onEnd', (distance: number) => void>> = Symbol('outerSwipe')
