import type { Resource } from '@/backend/endpoints/dailyLife'

const shortcutType = '1'

export interface Section {
  typeId: string
  title: string
  /** Links name a section by this number, which counts the hidden shortcut section too. */
  position: number
  tools: Resource[]
}

/** The sections to show, in the server's order. Types without tools are left out. */
export const buildSections = (types: { id: number; name: string }[], tools: Resource[]): Section[] =>
  types
    .map(({ id, name }) => ({
      typeId: String(id),
      title: name,
      tools: tools.filter(({ type }) => String(type) === String(id)),
    }))
    .filter(({ typeId, tools }) => typeId === shortcutType || tools.length)
    .map((section, position) => ({ ...section, position }))
    .filter(({ typeId }) => typeId !== shortcutType)

/** The section that a link asks for. Its type wins over its position. */
export const findSection = (sections: Section[], link: { tabNum?: string; typeId?: string }) =>
  sections.find(({ typeId }) => typeId === link.typeId) ??
  sections.find(({ position }) => String(position) === link.tabNum)
