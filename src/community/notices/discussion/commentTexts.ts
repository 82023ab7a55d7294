/*
 * Turns the data of comments into the texts of a discussion: authors, ages, reaction labels and
 * the pieces around mentions of floors. The functions keep no state, and the current time comes in
 * as an argument.
 */
import { listOf } from '@/base/data'
import { startOfDay, timeOf } from '@/base/dates'
import type { CommentAuthor, DiscussionComment, ReactType } from '@/backend/endpoints/discussion'
import { t } from './texts'

export function userName(user: CommentAuthor | null) {
  // The order matters: an admin is named as such even with hidden member information, and hiding
  // goes before name and city.
  if (user?.Type === 2) return t('Discussion.Admin')
  if (user?.ShareSettings?.HideMemberInformation) return t('Discussion.HideMemberName')
  const place = user?.Community?.City || t('Discussion.NoCommunityUserTitle')
  return user?.Name ? `${place} ${user.Name}` : place + t('Discussion.User')
}

const day = 86_400_000

/** "Today" and "yesterday" are calendar days; anything older counts periods of 24 hours. */
export function dateToDays(createdAt: string, now: number) {
  const time = timeOf(createdAt)
  // NaN would fail each comparison below and end up as "NaN" years.
  if (Number.isNaN(time)) return ''
  const midnight = startOfDay(now)
  if (time >= midnight) return t('Discussion.Today')
  if (time >= midnight - day) return t('Discussion.Yesterday')
  // Never 0 here. At 01:30 on 10 March, a comment from 23:00 on 8 March lies before yesterday's
  // midnight and is 26.5 hours old, which gives 1 day.
  const days = Math.floor((now - time) / day)
  if (days < 7) return `${days}${t('Discussion.Day')}`
  if (days < 365) return `${Math.floor(days / 7)}${t('Discussion.Week')}`
  return `${Math.floor(days / 365)}${t('Discussion.Year')}`
}

export function reactionLabel({ Reacts }: Pick<DiscussionComment, 'Reacts'>, type: ReactType) {
  const count = listOf(Reacts).find(({ Type }) => Type === type)?.Count ?? 0
  const name = type === 1 ? 'Like' : 'UnLike'
  return count > 0 ? { count, word: t(`Discussion.${name}Unit`, { count }) } : { word: t(`Discussion.${name}`) }
}

/** Splits a comment into plain pieces and mentions of floors ("@12F", "@12F-3"), which have a `floor`. */
export const textPieces = (content: string): { text: string; floor?: string }[] =>
  content
    .split(/(@0*[1-9]\d*F(?:-\d+)?(?=\s|$))/i)
    .map((text, index) => (index % 2 ? { text, floor: text.slice(1) } : { text }))
    .filter(({ text }) => text)
