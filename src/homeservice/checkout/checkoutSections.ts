/*
 * Ties each form field to the page section that shows it, for finding, clearing and scrolling to
 * errors. The types are derived from the one table, so a field added there becomes a valid key of
 * the warnings as well.
 */
import { prefersReducedMotion } from '@/ui/reducedMotion'

/** The sections that can be in error, by their element ids, each with its fields. */
const sections = {
  partArea_memberData: ['buyerName', 'buyerPhone'],
  partArea_basicData: ['receiverName', 'receiverPhone', 'receiverPlace', 'receiverDetailedAddress', 'household'],
  partArea_uploadImg: ['imageUpload'],
  partArea_paymentType: ['paymentType'],
  partArea_invoiceType: ['personalMail', 'companyMail', 'id_number', 'carrier_id'],
  partArea_contactMethod: ['contactMethod'],
  partArea_contactTime: ['contactTime'],
  partArea_channelType: ['channelType', 'channelOther'],
} as const

export type Section = keyof typeof sections
export type Field = (typeof sections)[Section][number]
/** The error messages at the fields. */
export type Warnings = Partial<Record<Field, string>>

/**
 * The declared return type widens the literal tuples; without it, `includes` would not accept an
 * arbitrary Field.
 */
const fieldsOf = (section: Section): readonly Field[] => sections[section]

export const sectionOf = (field: Field) =>
  (Object.keys(sections) as Section[]).find((id) => fieldsOf(id).includes(field))

export const hasWarning = (section: Section, warnings: Warnings) => fieldsOf(section).some((field) => warnings[field])

/**
 * An empty string is falsy, so hasWarning treats the field as fault-free although its key remains.
 */
export function clearWarnings(section: Section, warnings: Warnings) {
  for (const field of fieldsOf(section)) warnings[field] = ''
}

export function scrollToItem(id: Section | 'partArea_codeDiscountArea') {
  const section = document.getElementById(id)
  const content = section?.closest('.page-content')
  if (!section || !content) return
  // Both positions are relative to the viewport, so their difference is the distance still to
  // scroll. With the section at 500 and the content at 60, it scrolls by 410 and leaves 30 pixels
  // above the section.
  const top = section.getBoundingClientRect().top - content.getBoundingClientRect().top - 30
  content.scrollBy({ top, behavior: prefersReducedMotion() ? 'auto' : 'smooth' })
}
