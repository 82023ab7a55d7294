import { votingDetail } from '@/backend/endpoints/votes'
import { dataOf } from '@/backend/http'
import { useNoticeStore } from '../noticeStore'

/** The ballot gets its vote from the detail page. */
export async function handOverVote() {
  useNoticeStore().setVoteData({ detail: dataOf(await votingDetail({ vid: 301 })), tabletId: 1203 })
}
