import { nextTick, reactive } from 'vue'
import { $checkCNWord } from '@/base/validators'
import { repeatAtTop } from '@/ui/topTip'
import { frontRouter } from '../router/views'

/** A text field's text, and the reason why it is refused. */
export const createField = (text = '') => reactive({ text, warning: '' })
type Field = ReturnType<typeof createField>

const fieldInFront = (which: string) => frontRouter().view.el.querySelector<HTMLElement>(`.page-current form ${which}`)

/** Leads to the first field of the page in front, unless the person was quicker. */
export async function focusField() {
  await nextTick()
  if (!fieldInFront('input:focus')) fieldInFront('input:not([tabindex])')?.focus()
}

/** Says once more at the top what is wrong, and leads to the first field that says so. */
export async function focusWarning(reason: string) {
  repeatAtTop(reason)
  await nextTick()
  fieldInFront('[aria-invalid]')?.focus()
}

export function showFieldError(field: Field, reason: string) {
  field.warning = reason
  return focusWarning(reason)
}

/** As it is typed, pasted or filled in: "+886 912-345-678", "0912 345 678" and "912345678" are all the same. */
export const cleanPhone = (text: string) =>
  text
    .replace(/\D/g, '')
    .replace(/^886(?=0?9)/, '')
    .slice(0, 10)

/** Many leave out the first 0 after "+886". */
export const fullPhone = (phone: string) => (phone.length === 9 && phone.startsWith('9') ? `0${phone}` : phone)

/** Enough to recognise one's own number. */
export const maskedPhone = (phone: string) => `${phone.slice(0, 4)}***${phone.slice(7)}`

export const isPassword = (text: string) => text.length >= 8 && $checkCNWord(text)
