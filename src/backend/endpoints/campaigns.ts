/*
 * Fetches campaign banners grouped by page, and reads or adds a reaction to a group-wish campaign,
 * all through the device client.
 */
import { apiRequest } from '../hosts'
import { url } from '../http'

const { device } = apiRequest

interface CampaignSubpage {
  ImageUrl: string
  Title: string
  RedirectUrl: string
  GaCgy: string
  Sort: number
}

export interface CampaignBanner {
  Id: number
  ImageUrl: string
  Name: string
  /** The tap target, in the format of `Reaction.Path`. */
  RedirectUrl: string
  SubpageGaCgy: string
  /**
   * Can be null as well as empty, so guard before iterating.
   */
  Subpages: CampaignSubpage[] | null
}

export interface CampaignPage {
  PageId: number
  Name: string
  Banners: CampaignBanner[]
}

export const getCampaignBanner = () => device.get<{ Pages: CampaignPage[] }>('/v4/CampaignBanner')

/** Whether the member has joined this group-wish campaign. */
export const gathrinCampaignReactionExistence = (campaignId: number) =>
  device.get<{ Existed: boolean }>(url`/v3.0/Gathrin/Campaign/${campaignId}/ReactionExistence`)
/**
 * The campaign id is sent twice, in the path and as the bare request body, not wrapped in an
 * object.
 */
export const gathrinCampaignReaction = (campaignId: number) =>
  device.post<{ ReactionNumber: number; TargetNumber: number }>(
    url`/v3.0/Gathrin/Campaign/${campaignId}/Reaction`,
    campaignId,
  )
