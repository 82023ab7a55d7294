import { votingDetail } from '@/backend/endpoints/votes'
import { dataOf } from '@/backend/http'
import { useNoticeStore } from '../noticeStore'
import { ballotPath } from './voteRecords'

/** The ballot gets its vote from the detail page. */
export async function handOverVote() {
  useNoticeStore().ballotVotes[ballotPath(301, 1203)] = dataOf(await votingDetail({ vid: 301 }))
}
