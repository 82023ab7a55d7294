import type { SentList } from '@/base/data'
import { assemblyRequest } from '../hosts'
import { url, type Id, type Page } from '../http'

export interface AssemblySummary {
  id: Id
  communityName: string
  title: string
  startAt?: string | null
  dueAt?: string | null
}

export interface Threshold {
  /** The required share, as a fraction of 1. */
  thresholdRatio: number
  /** What that share amounts to: households (possibly fractional) or square metres. */
  threshold: number
  total: number
}

/** At least one of the two is present. */
export interface ThresholdPair {
  tabletThreshold: Threshold | null
  areaThreshold: Threshold | null
}

export interface AssemblyRecord extends AssemblySummary {
  /** 1 regular, 2 temporary, 3 first meeting */
  categoryType: number
  /** 3 once the attendance threshold is met. */
  status: number
  isExpired: boolean
  attendanceThreshold?: ThresholdPair | null
  registeredNumber: number
  registeredArea: number
  textNumber: string
  place?: { name: string; address: string } | null
  /** The convener: 1 committee chair, 2 builder, 3 other. */
  host?: { name: string; role: number } | null
  /** 1 community manager, 2 administrator, 3 committee member, 4 other */
  contactPerson: { name: string; role: number } | null
  /** HTML */
  description: string
  note: string
}

export interface AssemblyFile {
  path: string
  name: string
  extension: string
}

export interface TopicSummary {
  id: Id
  title: string
  description: string | null
  /** 1 below the attendance threshold, 2 may be put to the vote, 3 voting, 4 voted */
  status: number
}

export interface VotingRow {
  /** "未投票", "同意", "反對" or "廢票" */
  content: string
  numberOfVotes: number
  /** A fraction of 1. */
  voteRate: number
  areaOfVotes?: number
}

export interface TopicRecord extends Omit<TopicSummary, 'id'> {
  isAnonymous: boolean
  attendanceThreshold?: ThresholdPair | null
  votingPassThreshold?: ThresholdPair | null
  decision?: { content: string } | null
  tabletVotingList: SentList<VotingRow>
  areaVotingList: SentList<VotingRow>
  /** The community's name. */
  community: string
}

const get = <T>(path: string, query?: object) => assemblyRequest.device.get<T>(path, query, { bare: true })

type Assemblies = { assemblies: SentList<AssemblySummary> }

export const getAssemblyPermission = () => get<{ hasPermission: boolean }>('/Permission')
export const getInProgressAssemblies = (query: Page & { ComId: string }) =>
  get<Assemblies>('/Assemblies/InProgressV2', query)
export const getExpiredAssemblies = (query: Page & { ComId: string }) => get<Assemblies>('/Assemblies/ExpiredV2', query)
export const getAssembly = (id: Id) => get<AssemblyRecord>(url`/Assembly/${id}`)
/** Unlike its neighbours, this path starts with the plural. */
export const checkAttendanceList = (id: Id) =>
  get<{ isInAttendanceList: boolean }>(url`/Assemblies/${id}/UnitOwner/IsInAttendanceList`)
export const getAssemblyFiles = (id: Id) => get<{ files: SentList<AssemblyFile> }>(url`/Assembly/${id}/Files`)
export const getAssemblyTopics = (id: Id) => get<{ topics: SentList<TopicSummary> }>(url`/Assembly/${id}/Topics`)
export const getAssemblyTopic = (id: Id, topicId: Id) => get<TopicRecord>(url`/Assembly/${id}/Topic/${topicId}`)
