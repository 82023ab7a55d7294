import { apiRequest } from '../hosts'
import type { Id, Page } from '../http'

const { device } = apiRequest

export interface FeedbackItem {
  Id: Id
  Content: string
  TypeId: number
  CreateAtStr: string
  /** Empty until the office has replied. */
  ReplyAtStr: string
  IsRead: boolean
}

/** Type 1 is a photo, 2 a document. */
interface Attachment {
  FileType: number
  Url: string
}

export interface FeedbackCase {
  Type: string
  Content: string
  CreateAtStr: string
  FileInfo: Attachment[]
  ReplyName: string
  ReplyContent: string
  ReplyAtStr: string
  ReplyFileInfo: Attachment[]
}

export const feedbackListRequest = (query: Page & { ComId: string }) =>
  device.get<FeedbackItem[]>('/v3.2/Feedback/List', query)
export const feedbackDetailRequest = (id: Id) => device.get<FeedbackCase>('/v3.2/Feedback/Detail', { id })
/** How many files of each type a case may have. */
export const feedbackFileLimited = (comId: string) =>
  device.get<{ FileType: number; Limited: number }[]>('/v3.2/Feedback/FileLimited', { comId })
/** Uploads the form fields `File` (with its file name) and `ComId`; returns the file's URL. */
export const feedbackUploadFile = (form: FormData) =>
  device.post<string>('/v3.2/Feedback/UploadFile', form, { retryable: true })
export const feedbackCreate = (body: { Type: number; Content: string; Files: Attachment[]; ComId: string }) =>
  device.post('/v3.2/Feedback/Create', body)
