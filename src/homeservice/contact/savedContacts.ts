/*
 * Reads and writes the member's saved contacts and converts between their field names and those of
 * a recipient. Writing takes the complete list, so adding one contact means reading the list first
 * and sending it back with the new entry.
 */
import { accountGetPersonalFrequentlyUsed, accountSetPersonalFrequentlyUsed } from '@/backend/endpoints/account'
import { listFrom } from '@/backend/http'
import type { Recipient } from '../parts/orderDraft'

/** The member's account keeps these as one list, without ids. */
export type SavedContact = Record<'Name' | 'Phone' | 'Address' | 'PostNumber' | 'City' | 'Area', string>

const settingsType = 'EC_OrderContacts'

export const getContactCommon = async () => listFrom(await accountGetPersonalFrequentlyUsed<SavedContact>(settingsType))

export const setContactCommon = (contacts: SavedContact[]) => accountSetPersonalFrequentlyUsed(settingsType, contacts)

export const asSavedContact = ({ name, phone, address, post_id, city, area }: Recipient): SavedContact => ({
  Name: name,
  Phone: phone,
  Address: address,
  PostNumber: post_id,
  City: city,
  Area: area,
})

/**
 * Missing fields become empty texts, so without an argument this gives a blank form, which
 * recipientFault reports as unfilled.
 */
export const asRecipient = (contact: Partial<SavedContact> = {}): Recipient => ({
  name: contact.Name ?? '',
  phone: contact.Phone ?? '',
  post_id: contact.PostNumber ?? '',
  city: contact.City ?? '',
  area: contact.Area ?? '',
  address: contact.Address ?? '',
})
