import { apiRequest } from '../hosts'
import { url, type Id, type Page } from '../http'

const { member, device } = apiRequest

export interface VoteSummary {
  VotingID: number
  Title: string
  /** HTML */
  Content: string
  Important: boolean
  DueDate: string
  CommunityName: string
  /** The member's households that take part. */
  VoteInfo: { TabletID: Id; TabletName: string; IsVote: boolean }[]
}

export interface VoteCandidate {
  CandidateID: Id
  /** HTML */
  Content: string
  /** Image file name, to append to the vote's `URL`; or empty. */
  File: string
  /** Label of the note that this choice asks for, or empty. */
  Note: string
}

export interface VoteQuestion<Candidate = VoteCandidate> {
  QuestionID: Id
  Topic: string
  /** HTML */
  Description: string
  /** 0 one choice, 1 several */
  Type: number
  CandidateList: Candidate[]
}

export interface VoteDetailRecord<Candidate = VoteCandidate> {
  VotingID: number
  Title: string
  /** HTML */
  Content: string
  Important: boolean
  DueDate: string
  /** Who votes: 0 each household, 1 each person, 2 the committee. */
  Type: number
  /** 1 when residents may comment. */
  Comments: number
  /** JSON text: [{ type: 'image' or 'file', name }] */
  File: string
  /** Base URL of the vote's images and files. */
  URL: string
  /** JSON text: the personal details that voters are asked for. */
  View: string
  QuestionList: VoteQuestion<Candidate>[]
}

export interface VoteResultRecord extends VoteDetailRecord<
  VoteCandidate & { Vote: boolean; Count: number; NoteContent: string }
> {
  VoteCount: number
  TotalCount: number
  VoteName: string
  Revote: number
  IsCheck: number
}

export interface VoteComment {
  CommentsID: Id
  Date: string
  TabletName: string
  Name: string
  Content: string
  /** Written by this member. */
  Owner: boolean
}

export interface VotingRecordRequest {
  TabletID: Id
  Name: string
  Phone: string
  Email: string
  Expansion: string
  Detail: {
    VotingID: Id
    QuestionList: { QuestionID: Id; CandidateList: { CandidateID: Id; Note: string }[] }[]
  }
}

interface Ballot {
  vid: Id
  tabletID: Id
}

interface Household {
  VotingID: Id
  TabletID: Id
}

type Votes = { Votes: VoteSummary[] }

export const votingOfficialInProgressV2 = (query: { ComId: string }) =>
  device.get<Votes>('/v4/Voting/Official/InProgressV2', query)
export const votingCommunityInProgressV2 = (query: Page & { ComId: string }) =>
  device.get<Votes>('/v4/Voting/Community/InProgressV2', query)
export const votingCommunityIsOverdueV2 = (query: Page & { ComId: string }) =>
  device.get<Votes>('/v4/Voting/Community/IsOverdueV2', query)

export const votingDetail = (query: { vid: Id }) => device.get<VoteDetailRecord>('/v4/Voting/Detail', query)
export const votingResult = (query: Ballot) => device.get<VoteResultRecord>('/v4/Voting/Result', query)
export const votingInsertVotingRecord = (body: VotingRecordRequest) => device.post('/Voting/InsertVotingRecord', body)
/** The communities that hold the vote. */
export const votingVotingCommunities = (query: { VotingId: Id }) =>
  device.get<{ ComIds: string[] }>('/v4/Voting/VotingCommunities', query)

/** 0 while the vote's reminders are on. */
export const votingGetVotingDropNotify = (query: { sn: Id }) => device.get<number>('/Voting/GetVotingDropNotify', query)
/** Turns off the vote's reminders. Returns "success" unless they were already off. */
export const postVoting = (votingId: number) =>
  device.post<string>(url`/v3.33/Voting/${votingId}`, votingId, { bare: 'text' })

export const votingGetVotingCommentsCount = (query: Ballot) =>
  device.get<number>('/Voting/GetVotingCommentsCount', query)
export const votingGetVotingComments = (query: Ballot & { deviceCode: string; 'pp.page': number; 'pp.row': number }) =>
  device.get<VoteComment[]>('/Voting/GetVotingComments', query)
export const votingInsertVotingComment = (body: Household & { UserName: string; Message: string }) =>
  member.post('/Voting/InsertVotingComment', body)
export const votingUpdateVotingComment = (body: Household & { CommentID: Id; Message: string }) =>
  member.put('/Voting/UpdateVotingComment', body, { resends: true })
export const votingDeleteVotingComment = (body: Household & { CommentID: Id }) =>
  member.delete('/Voting/DeleteVotingComment', body)
