import type { Id } from '@/backend/http'
import type { SavedAddress } from '@/backend/store/session'
import type { DiscountSnapshot } from '../discounts/couponData'
import { emptyInvoice, type Invoice } from '../invoice/invoiceRules'
import type { Street } from './households'

export type Place = Record<'post_id' | 'city' | 'area', string>
export type TextInput = 'buyerName' | 'receiverName' | 'receiverPhone' | 'receiverDetailedAddress'

/** What the user has entered and chosen on the checkout. */
export interface CheckoutForm {
  orderConfirmData: {
    /** How the user heard of the service. The id is text when it came with a link, and 0 for none. */
    channel: { channel_type_id: Id; other: string }
    referrer: string
    note: string
    contactMethodList: { Id: number; ContactMethod: string; isCheck: boolean }[]
    contactTimeList: { Id: number; ContactTime: string; isCheck: boolean }[]
  }
  orderTempData: {
    /** What was typed about the buyer and the receiver. Holds only the fields that were edited. */
    userInput: Partial<Record<TextInput, string> & Place>
    /** The entry of the address book that fills the receiver's fields. */
    selectedAddress: SavedAddress | null
    /** The receiver whom the user doesn't want in the address book. */
    unsavedAddress?: Partial<SavedAddress>
    /** The chosen household; 0 for none. */
    selectTabletId: Id
    selectedStreet: Street | null
    /** The user wants to meet the courier, although the management office could hold the parcel. */
    contactService: boolean
    /** The same for a laundry pick-up. */
    contactPickupChecked: boolean
    /** URLs of the uploaded photos. */
    updateOrderImg: string[]
    /** The chosen `PaymentTypeId`, which may no longer be offered. The way in effect is `paymentSelectObject`. */
    paymentSelect: number
    /** The saved card that the user picked; null for a card that is typed in. */
    cardGuid?: string | null
    /** The member's invoice settings have been loaded, and are not applied again. */
    hasInvoiceDefaults: boolean
  }
  invoice: Invoice
}

/** What the checkout restores when the user comes back to it. */
export type CheckoutSnapshot = CheckoutForm & DiscountSnapshot

export const newForm = (referral: { channel: Id; referrer: string }): CheckoutForm => ({
  orderConfirmData: {
    channel: { channel_type_id: Number(referral.channel) ? referral.channel : 1, other: '' }, // a link can name any
    referrer: referral.referrer,
    note: '',
    contactMethodList: [],
    contactTimeList: [],
  },
  orderTempData: {
    userInput: {},
    selectedAddress: null,
    selectTabletId: 0,
    selectedStreet: null,
    contactService: false,
    contactPickupChecked: false,
    updateOrderImg: [],
    paymentSelect: 0,
    hasInvoiceDefaults: false,
  },
  invoice: emptyInvoice(),
})
