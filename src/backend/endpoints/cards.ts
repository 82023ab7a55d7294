import { apiRequest } from '../hosts'
import type { Id } from '../http'

const { member, device, open } = apiRequest

/** A store whose membership cards can be kept in the app. */
export interface CardTemplate {
  /** 999 is the card of any store that has no template. */
  card_id: number
  card_name: string
  card_icon: string
  card_color: string
}

export interface FamilyCard extends CardTemplate {
  /** 1 barcode, 2 QR code */
  code_type: number
  create_time: string
  /** Who added or shared it. */
  customize_name: string | null
  family_card_id: number
  favorite: number | null
  member_code: string
  /** 1 the member's own, 0 a copy that a household shares */
  personal: number
  tablet_id: Id | null
  tablet_note: string | null
}

/** Some servers send the template id as a string, or no name. */
type Sent<Card extends CardTemplate> = Omit<Card, 'card_id' | 'card_name'> & { card_id: Id; card_name: string | null }
export type SentCard = Sent<FamilyCard>

export const cardGetTemplate = () => open.get<Sent<CardTemplate>[]>('/Card/GetTemplate')
/** The member's cards, and those that their households share. */
export const requestCardList = () => device.get<{ CardList?: SentCard[] | null }>('/Card/GetCardList')

type CardFields = Pick<FamilyCard, 'card_id' | 'customize_name' | 'member_code' | 'code_type' | 'personal'>

/** `tablet_id` is empty for a personal card. */
export const cardInsertFamilyCard = (card: CardFields & { tablet_id: Id }) =>
  member.post('/Card/InsertFamilyCard', card)
/** `id` is the card's `family_card_id`. */
export const cardUpdateFamilyCard = (card: CardFields & { id: number }) => device.put('/Card/UpdateFamilyCard', card)
export const cardDeleteFamilyCard = (card: { id: number; personal: number }) =>
  device.delete('/Card/DeleteFamilyCard', card)
