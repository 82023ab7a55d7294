import { customCard, isSameTile, nameOf, type CardKey, type MemberCard } from '@/backend/cache/memberCards'
import type { CardTemplate, FamilyCard } from '@/backend/endpoints/cards'

export const codeTypes = { barcode: 1, qrCode: 2 }

/** One card number, with its personal record and the copies that households share. */
export type CardEntry = MemberCard & { cardList: FamilyCard[] }

export const isPersonal = ({ personal }: Pick<FamilyCard, 'personal'>) => personal === 1

/** The numbers of one tile: the preferred one, then the member's own. `cards` are newest first. */
export function entriesOf(cards: MemberCard[], tile: CardKey, preferredCode?: string): CardEntry[] {
  const rows = cards.filter((card) => isSameTile(card, tile)).sort((a, b) => b.personal - a.personal)
  return rows
    .map((row) => ({
      ...row,
      displayName: nameOf(row),
      cardList: rows.filter(({ member_code }) => member_code === row.member_code),
    }))
    .filter(({ cardList }, index) => cardList[0] === rows[index])
    .sort((a, b) => Number(b.member_code === preferredCode) - Number(a.member_code === preferredCode))
}

/** Without the spaces in which a long number is printed: a till would read them, too. */
export const cleanCode = (code: string) => (/^[\d\s]+$/.test(code) ? code.replace(/\s/g, '') : code.trim())

/** The characters of CODE39, and lower case. */
export const isValidCode = (code: string) => /^[\dA-Za-z .$/+%-]+$/.test(code)

/** Without a match, offers the custom card. */
export function searchTemplates(templates: CardTemplate[], text: string) {
  const matches = templates.filter(({ card_name }) => card_name.toUpperCase().includes(text.trim().toUpperCase()))
  return matches.length ? matches : templates.filter(({ card_id }) => card_id === customCard)
}

export const cardRouteParams = ({ card_id, member_code }: CardKey) => ({
  cardId: card_id,
  memberCode: card_id === customCard ? member_code : undefined,
})
