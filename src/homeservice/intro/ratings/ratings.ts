/*
 * Loads a range of a service's scores and turns each record into the flat `Rating` for display.
 * `toRating` masks the member's name and puts empty values in place of missing lists and replies.
 */
import { listOf } from '@/base/data'
import { formatDate } from '@/base/dates'
import { mainGetScores } from '@/backend/endpoints/services'
import type { Id } from '@/backend/http'
import type { ServiceScore } from '@/backend/records/services'

export type Rating = ReturnType<typeof toRating>

export function maskMemberName(name?: string | null) {
  // Destructuring splits the text by code points, so a surrogate pair counts as one character.
  const [first = '', ...rest] = name ?? ''
  if (rest.length < 2) return first + '*'.repeat(rest.length)
  // At most four stars, so longer names don't show their length: the 11 letters of 'Christopher'
  // become 'C****r'.
  return `${first}${'*'.repeat(Math.min(rest.length - 1, 4))}${rest.at(-1)}`
}

export function toRating(score: ServiceScore) {
  // False counts as 0 and true as 1, so pictures with `IsAfter` come last.
  const pictures = listOf(score.ScorePictureList).sort((a, b) => Number(a.IsAfter) - Number(b.IsAfter))
  const reply = listOf(score.reply_detail).at(-1)
  return {
    orderId: score.order_id,
    score: score.score,
    note: score.note,
    anonymousName: maskMemberName(score.name),
    place: score.Community?.Name ? `${score.Community.Name} 社區` : [score.city, score.area].join(''),
    time: formatDate(score.score_time, 'YYYY/MM/DD'),
    pictureList: pictures.map(({ FilePath }) => FilePath),
    tags: listOf(score.ScoreTagList).map(({ TagName }) => TagName),
    replyContent: reply?.reply_content ?? '',
    replyTime: reply ? formatDate(reply.reply_time, 'YYYY/MM/DD') : '',
  }
}

export const fetchRatingData = async (service_id: Id, Offset: number, MaxCount: number) =>
  listOf((await mainGetScores({ service_id, Offset, MaxCount })).Data?.scores).map(toRating)
