/*
 * Reads and submits the ratings of an order. Existing scores come first, and the pictures of one
 * score are a separate request by its id. The tags to choose from depend on the service type and
 * arrive already split into positive and negative ones. A new rating is posted together with its
 * tags and pictures in one request, and the NPS survey has its own check and its own post.
 */
import { ecRequest } from '../hosts'
import type { Id } from '../http'

const { device } = ecRequest

export interface OrderScore {
  score_id: number
  score: number
  score_datetime: string
  note: string
  OrderScoreTagList: { TagName: string }[]
  reply_detail: { reply_time: string; reply_content: string }[]
}

/** The last entry is the current rating. */
export const orderGetOrderScore = (query: { order_id: Id }) => device.get<OrderScore[]>('/Order/GetOrderScore', query)

export interface ScorePicture {
  OrderScorePictureId: number
  Url: string
  CompressedUri: string
  IsAfter: boolean
}
export const orderGetOrderScorePicture = (query: { OrderScoreId: Id }) =>
  device.get<ScorePicture[]>('/Order/GetOrderScorePicture', query)

export interface ScoreTag {
  ScoreTagId: number
  TagName: string
  IsPositive: boolean
  IsPositiveName: string
  ScoreTagTypeName: string
}
export const orderGetScoreTag = (query: { ServiceTypeId: Id; AllData: boolean }) =>
  device.get<{ IsPositiveTag: ScoreTag[]; NotPositiveTag: ScoreTag[] }>('/Order/GetScoreTag', query)

interface Rating {
  order_id: Id
  /** 1 to 5 */
  score: number
  note?: string
  /**
   * A `ScoreTag` can't be passed on unchanged: its `IsPositiveName` is called `PositiveName` here,
   * and `OrderScoreId` has to be added.
   */
  order_score_tag_list?: { OrderScoreId: number; PositiveName: string; ScoreTagTypeName: string; TagName: string }[]
  order_picture_list?: { IsAfter: boolean; FilePath: string }[]
}
export const orderSetOrderScoreByTagAndPicture = (body: Rating) =>
  device.post('/Order/SetOrderScoreByTagAndPicture', body)

/** Whether to show the NPS survey. */
export const orderCheckOrderHasFullScoreAndRandomNPS = (query: { OrderId: Id }) =>
  device.get<boolean>('/Order/CheckOrderHasFullScoreAndRandomNPS', query)

/**
 * Marked `retryable`, unlike the post of the rating itself.
 */
export const orderUpdateOrderNpsScore = (body: { OrderId: Id; NpsScore: number }) =>
  device.post('/Order/UpdateOrderNpsScore', body, { retryable: true })
