/*
 * Lists rules grouped by type and loads one rule with its attachments, using a `StatuteId` from
 * the list. Read flags exist both on a rule and on its type.
 */
import { apiRequest } from '../hosts'
import type { Id } from '../http'

const { device } = apiRequest

interface Rule {
  StatuteId: Id
  Title: string
  IsRead: boolean
  CreateTime: string
  LastUpdateTime: string
}

export interface RuleType {
  TypeId: Id
  TypeName: string
  IsRead: boolean
  Statutes: Rule[]
}

export interface RuleDetail {
  Title: string
  TypeName: string
  CreateTime: string
  LastUpdateTime: string
  Attached: { url: string; fileName: string }[]
}

export const statuteGetList = (query: { ComId: string }) =>
  device.get<{ Statutelists: RuleType[] }>('/Statute/GetList', query)
export const statuteGetInfo = (query: { StatuteId: Id }) => device.get<RuleDetail>('/Statute/GetInfo', query)
/**
 * Takes no rule id: everything under the `ComId` is marked at once.
 */
export const statuteReadAll = (body: { ComId: string }) => device.put('/Statute/ReadAll', body, { retryable: true })
