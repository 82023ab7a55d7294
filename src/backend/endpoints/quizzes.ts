/*
 * Reads quizzes page by page, loads a single quiz and posts an answer to it. To page through the
 * list, a caller passes `NextPageToken` from one reply as the `PageToken` of the next query for as
 * long as `HasNextPage` is true. Reading works with or without a sign-in, while answering goes
 * through `member`.
 */
import { apiRequest, bySignIn } from '../hosts'
import { url, type Id } from '../http'
import { useAppStore } from '../store/appStore'

const { member, memberOrAnonymous, open } = apiRequest

interface Comment {
  Content: string
  User?: {
    /** 2 for the app's editors */
    Type: number
    Name: string
    ProfileImageUrl: string
    ShareSettings?: { HideMemberInformation: boolean }
    Community?: { City: string }
  }
}

export interface QuizRecord {
  Id: Id
  Title?: string
  Due: string
  Contributor?: { City?: string; Area?: string; Name?: string }
  NumberOfAnswers?: number
  /** Whether this member has answered. */
  Answered: boolean
  Discussion?: { Enabled: boolean; NumberOfComments?: number; LastComment?: Comment }
}

interface QuizQuery {
  /** 1 all, 2 open, 3 closed */
  Status: number
  MaxCount: number
  /** From the previous response; empty for the first page. */
  PageToken: string
}

interface QuizPage {
  Quizzes: QuizRecord[]
  Pagination?: { NextPageToken: string; HasNextPage: boolean }
}

export const quizList = (query: QuizQuery, options?: { handleMs?: number }) =>
  bySignIn().get<QuizPage>('/v3.34/Quiz/List', query, options)
/**
 * The login status is read from the store on every call, so the same quiz can be requested with
 * different access after a sign-in. `Quiz` may be absent from the reply.
 */
export const getQuiz = (quizId: Id) =>
  (useAppStore().loginStatus ? memberOrAnonymous : open).get<{
    Quiz?: QuizRecord & { Options: { NumberOfAnswers: number }[] }
  }>(url`/v3.22/Quiz/${quizId}`)
export const quizAnswer = (quizId: Id, body: object) => member.post(url`/v3.22/Quiz/${quizId}/Answer`, body)
