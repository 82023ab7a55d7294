/*
 * Lists games and the member's prizes, and reads or stores the receiver of a prize. The game list
 * picks its client by the login status at the moment of each call, whereas everything about prizes
 * goes through the member client. The `RecordId` of a listed prize is what the receiver calls
 * take.
 */
import { apiRequest } from '../hosts'
import { url, type Id, type Page } from '../http'
import { useAppStore } from '../store/appStore'
import type { CommunityEntry } from '../store/communities'

const { member, memberOrAnonymous, device } = apiRequest

export interface GameItem {
  GameId: Id
  /** 1 is a scratch card. */
  GameType: Id
  EntryImageUrl: string
  /** 1 coming soon, 2 open, 3 over */
  Status: number
  PlayCount: number | null
  IsPassKeyRequired: boolean
}

/** A prize. `GiftTypeId`: 1 coupon, 2 points, missing for prizes that are shipped. */
export interface GiftRecord {
  RecordId: Id
  GameId: Id
  GameTitle: string
  GiftName: string
  GiftTypeId?: number | null
  /** 2 if the prize needs the receiver's details. */
  Source: number
  HasReceiverInformation: boolean
  IsReceiverInformationRequired: boolean
  ExpireTime: string
  ReceivedTime: string
  GiftReceiveCaption: string
}

export interface Receiver {
  Name: string
  Phone: string
  Address: string
}

/** The games that the member can play. */
export const postGame = (body: Page & { CommunityTablets: CommunityEntry[] | null }) =>
  (useAppStore().loginStatus ? memberOrAnonymous : device).post<{ GameItems: GameItem[] }>('/v3.35/Game', body, {
    retryable: true,
  })

/**
 * Both arguments are plain numbers, so swapping page size and offset would still compile.
 */
export const gameGiftRecord = (MaxCount: number, Offset: number) =>
  member.get<{ Records: GiftRecord[]; AnyUnfilled: boolean }>('/v3.35/Game/GiftRecord', { MaxCount, Offset })
/**
 * Gives the same `AnyUnfilled` flag as the list above, without loading any records.
 */
export const gameGiftRecordUnfilledExists = () =>
  member.get<{ AnyUnfilled: boolean }>('/v4/Game/GiftRecord/Unfilled/Exists')
export const getGameGiftRecordReceiver = (recordId: Id) =>
  member.get<Receiver>(url`/v3.35/Game/GiftRecord/${recordId}/Receiver`)
export const postGameGiftRecordReceiver = (recordId: Id, body: Receiver) =>
  member.post(url`/v3.35/Game/GiftRecord/${recordId}/Receiver`, body)
