import type { SavedAddress } from '@/backend/store/session'

export type AddressForm = Omit<SavedAddress, 'Id'>
export type AddressField = Exclude<keyof AddressForm, 'IsDefault'>

/** The error message of each field when it is empty, in the order of the form. */
const requiredFields = [
  ['Name', 'NofillName'],
  ['Phone', 'NofillPhone'],
  ['City', 'NofillCity'],
  ['Area', 'NofillArea'],
  ['PostNumber', 'NofillPostNumber'],
  ['Address', 'NofillAddress'],
] as const

export const emptyAddress: AddressForm = {
  Name: '',
  Phone: '',
  City: '',
  Area: '',
  PostNumber: '',
  Address: '',
  IsDefault: 0,
}

/** A mobile number, or a landline with its area code and perhaps an extension. */
export const isPhone = (phone: string) => /^(09\d{8}|(?!09)0[\d*#]{8,})$/.test(phone)

/** The first field that keeps the address from being saved, with the key of its error message. */
export function findAddressError(form: AddressForm) {
  for (const [field, message] of requiredFields) {
    if (!form[field]) return { field, message }
    if (field === 'Phone' && !isPhone(form.Phone)) return { field, message: 'PhoneError' as const }
  }
}

/** For a new address, only typed or chosen text counts as a change. */
export const isAddressChanged = (form: AddressForm, original?: AddressForm) =>
  requiredFields.some(([field]) => form[field] !== (original ?? emptyAddress)[field]) ||
  (original !== undefined && form.IsDefault !== original.IsDefault)
