/*
 * Turns a quiz record into the localized lines of its card: the deadline, the contributor, the
 * latest commenter and the note that shows without a comment. The functions keep no state; the
 * caller passes `now` in milliseconds, and `isDue` decides between open and closed for both the
 * deadline and the note.
 */
import { timeOf } from '@/base/dates'
import type { QuizRecord } from '@/backend/endpoints/quizzes'
import { t } from '../texts'
import editor from './editor.svg'
import snorkeler from './snorkeler.svg'

/** The home page's records carry the comment count and switch at their top level. */
export type Quiz = QuizRecord & { NumberOfComments?: number; CommentEnabled?: boolean }

type Commenter = NonNullable<NonNullable<QuizRecord['Discussion']>['LastComment']>['User']

const day = 86_400_000
const editorType = 2

export const isDue = ({ Due }: Quiz, now: number) => now > timeOf(Due)

export function deadlineOf(quiz: Quiz, now: number) {
  if (isDue(quiz, now)) return t('InformationStation.Quiz.Due')
  // Whole days left, rounded down: 53 hours give 2, and 10 hours give 0, which reads as ending
  // today.
  const days = Math.floor((timeOf(quiz.Due) - now) / day)
  // A due time that is no number also fails the comparison in `isDue`, so it gets this far and
  // shows no deadline.
  if (Number.isNaN(days)) return ''
  return days ? t('InformationStation.Quiz.LimitDays', { days }) : t('InformationStation.Quiz.LimitToady')
}

const residentOf = (city: string, name?: string) =>
  name ? `${city} ${name}` : t('InformationStation.Quiz.User', { city })

export function contributorOf({ Contributor }: Quiz) {
  // The area counts only together with a city; with an area and a name alone, just the name shows.
  if (Contributor?.City) return residentOf(Contributor.City + (Contributor.Area ?? ''), Contributor.Name)
  return Contributor?.Name || t('InformationStation.Quiz.DovrinUser')
}

/** Without a picture, the default avatar shows. */
export function commenterOf(user?: Commenter): { name: string; picture?: string } {
  // Comes before the privacy check, so an editor who hides their information still shows as the
  // editor.
  if (user?.Type === editorType) return { name: t('InformationStation.Quiz.AdminName'), picture: editor }
  if (user?.ShareSettings?.HideMemberInformation)
    return { name: t('InformationStation.Quiz.SnorkelingUser'), picture: snorkeler }
  const picture = user?.ProfileImageUrl
  if (user?.Community?.City) return { name: residentOf(user.Community.City, user.Name), picture }
  if (user?.Name) return { name: t('InformationStation.Quiz.Leisurely', { name: user.Name }), picture }
  return { name: t('InformationStation.Quiz.LeisurelyUser'), picture }
}

/** What stands in place of the latest comment when there is none. */
export function noCommentNoteOf(quiz: Quiz, now: number) {
  if (!quiz.Discussion?.Enabled) return t('InformationStation.Quiz.DisableComment')
  return t(`InformationStation.Quiz.${isDue(quiz, now) ? 'NoCommentFinish' : 'NoCommentInProgress'}`)
}
