import { nextTick, reactive } from 'vue'
import { $checkCNWord } from '@/base/validators'
import { frontRouter } from '@/shell/views'
import { showToptip } from '@/shell/showToptip'

/** A text field's text, and the reason why it is refused. */
export const createField = (text = '') => reactive({ text, warning: '' })
type Field = ReturnType<typeof createField>

/** Leads to the first field of the page in front, or to the first wrong one. */
export async function focusField(which = 'input:not([tabindex])') {
  await nextTick()
  frontRouter().view.el.querySelector<HTMLElement>(`.page-current form ${which}`)?.focus()
}

/** Tells what is wrong, at the top and under the field, and leads back to it. */
export function refuse(field: Field, reason: string, tell: (reason: string) => unknown = showToptip) {
  field.warning = reason
  tell(reason)
  return focusField('[aria-invalid]')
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
