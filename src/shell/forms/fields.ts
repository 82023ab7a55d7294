import { nextTick, reactive } from 'vue'
import { $checkCNWord } from '@/base/validators'
import { repeatAtTop } from '@/ui/topTip'
import { frontRouter } from '../router/views'

/** A field's value and its error message. */
export const createField = (text = '') => reactive({ text, warning: '' })
type Field = ReturnType<typeof createField>

const fieldInFront = (which: string) => frontRouter().view.el.querySelector<HTMLElement>(`.page-current form ${which}`)

/** Focuses the first field of the current page, unless the user has already focused one. */
export async function focusField() {
  await nextTick()
  if (!fieldInFront('input:focus')) fieldInFront('input:not([tabindex])')?.focus()
}

/** Repeats the error message in a top tip and focuses the first invalid field. */
export async function focusWarning(reason: string) {
  repeatAtTop(reason)
  await nextTick()
  fieldInFront('[aria-invalid]')?.focus()
}

export function showFieldError(field: Field, reason: string) {
  field.warning = reason
  return focusWarning(reason)
}

/**
 * Phone numbers are often written with blanks and hyphens, which services refuse. In place of `maxlength`, which would cut
 * off digits first.
 */
export const joinPhone = (text: string) => text.replace(/[\s-]/g, '').slice(0, 15)

/** Normalises typed, pasted or autofilled phone numbers by dropping separators and the "+886" prefix. */
export const cleanPhone = (text: string) =>
  text
    .replace(/\D/g, '')
    .replace(/^886(?=0?9)/, '')
    .slice(0, 10)

/** Also takes a business tax id that was pasted with separators. */
export const cleanTaxId = (text: string) => text.replace(/\D/g, '').slice(0, 8)

/** Restores the leading 0, which many people leave out after "+886". */
export const fullPhone = (phone: string) => (phone.length === 9 && phone.startsWith('9') ? `0${phone}` : phone)

/** Masks the middle digits: 0912***678. */
export const maskedPhone = (phone: string) => `${phone.slice(0, 4)}***${phone.slice(7)}`

export const isPassword = (text: string) => text.length >= 8 && $checkCNWord(text)
