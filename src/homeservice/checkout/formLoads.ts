/*
 * Fills the checkout form with data from the servers and the device: households, pickup fee,
 * default address, invoice settings, contact choices and channels. Each exported function takes
 * the checkout, returns early if its data doesn't apply, and writes its result straight into the
 * checkout's state. Values that may already be there, from a restored form or from input during a
 * request, are checked before they are replaced. Most failures reach the caller; the exceptions
 * are a refused household request and the default community, which is only a convenience.
 */
import { listOf } from '@/base/data'
import { readStored } from '@/base/storage'
import { readCommunityInfo } from '@/backend/community/communityList'
import { accountRegisterAddress } from '@/backend/endpoints/account'
import { consumerGetAddress, consumerGetCommunityInfo } from '@/backend/endpoints/buyers'
import {
  platformConsultationGetContactMethodList,
  platformConsultationGetContactTimeList,
} from '@/backend/endpoints/consultations'
import { invoiceList } from '@/backend/endpoints/invoices'
import { orderGetChannelTypes } from '@/backend/endpoints/orders'
import { mainContactPickupFee } from '@/backend/endpoints/services'
import { dataOf, isRefusal, listFrom } from '@/backend/http'
import type { CommunityInfo } from '@/backend/records/households'
import { useAppStore } from '@/backend/store/appStore'
import type { SavedAddress } from '@/backend/store/session'
import { emptyInvoiceFields, withSavedSettings } from '../invoice/invoiceRules'
import type { Checkout } from './checkoutState'
import { householdAddress, householdsFor, type Household } from './households'

// What the form needs from the servers. Each load does nothing where it isn't needed, and keeps what the user entered.

/** After a refusal, the list of an earlier load is used. */
export async function loadHouseholds(checkout: Checkout) {
  if (!checkout.isHouseholdMode || checkout.isConsultationService) return
  // Only a refusal is swallowed. Other failures, such as a lost connection, are thrown again, so
  // an old list isn't used for them.
  await consumerGetCommunityInfo().catch((failure: unknown) => {
    if (!isRefusal(failure)) throw failure
  })
  // The list is taken from storage, not from the response, which is why a refused request can
  // still end well. Without a stored list there is nothing to choose from, and the load fails.
  const stored = readStored<CommunityInfo[]>('communityInfo')
  if (!stored) throw new Error('No households')
  checkout.communityInfo = householdsFor(checkout.introData, listOf(stored))
  // A tablet that is already selected, for example in a restored form, is left alone.
  if (!checkout.orderTempData.selectTabletId) chooseUsualHome(checkout, checkout.communityInfo)
}

/**
 * The store keeps the id as text, so the household's Id is converted before the strict comparison.
 * Without a default community, no household matches.
 */
const isInDefaultCommunity = ({ Id }: Household) => String(Id) === useAppStore().defaultCommunity?.id

/** Where the order that is repeated went, or else the user's home in the default community. */
function chooseUsualHome({ orderData, selectCommunity }: Checkout, households: Household[]) {
  const served = households.filter(({ able }) => able)
  // The null stands for the home's own address and is tried before its streets, so a home with two
  // streets is compared three times. The first match wins.
  for (const home of served)
    for (const street of [null, ...home.CommunityAddressList])
      if (householdAddress(home, street) === orderData.formerReceiver?.Address) return selectCommunity(home, street)
  // Taking two entries shows whether the match is the only one: with a second home, nothing is
  // selected.
  const [home, another] = served.filter(isInDefaultCommunity)
  if (home && !another && !home.CommunityAddressList.length) selectCommunity(home) // else only the user knows which
}

export async function loadPickupFee(checkout: Checkout) {
  if (!checkout.introData.IsNeedCheckContactPickUpFee || checkout.isConsultationService) return
  checkout.pickupFee = (await mainContactPickupFee({ serviceId: checkout.serviceId })).Data
}

/**
 * A service without an address mode passes this test too, so hasAddressBook checks that mode
 * separately.
 */
const asksForReceiver = (checkout: Checkout) => !checkout.isHouseholdMode && !checkout.isConsultationService

/** The user's home in the default community, for a user whose address book has no default. */
async function loadDefaultCommunity(checkout: Checkout) {
  const households = householdsFor(checkout.introData, await readCommunityInfo())
  const [home, another] = households.filter(isInDefaultCommunity)
  if (!home) return
  const { PostalCode: post_id, City: city, Area: area, CommunityAddressList: streets } = home
  // With several homes in the community the unit is left out, because it would name just one of
  // them; the road is the same text either way.
  const address = householdAddress({ ...home, TabletNote: another ? '' : home.TabletNote }, null)
  // Of several homes or streets, only the user knows which.
  checkout.currentComInfo = { post_id, city, area, detailedAddress: streets.length ? '' : address }
}

const loadAddressBook = async () => listOf(dataOf(await consumerGetAddress()).ServiceAccountAddressReply)

const hasAddressBook = (checkout: Checkout) =>
  useAppStore().loginStatus && checkout.isAddressMode && asksForReceiver(checkout)

async function loadDefaultAddress(checkout: Checkout) {
  if (!hasAddressBook(checkout)) return
  const { formerReceiver } = checkout.orderData
  // The receiver of a repeated order takes precedence, and the address book is then not requested
  // at all.
  const preset = formerReceiver ?? (await loadAddressBook()).find(({ IsDefault }) => IsDefault === 1)
  // The assignment happens only if the field is still empty, so an address picked while the book
  // was loading stays.
  checkout.orderTempData.selectedAddress ??= preset ?? null
}

export async function loadReceiverDefaults(checkout: Checkout) {
  if (!asksForReceiver(checkout) || checkout.orderTempData.selectedAddress) return
  // Both loads run at once. A failure of the address book is passed on, but one of the community
  // is dropped, so the user just types the address.
  await Promise.all([loadDefaultAddress(checkout), loadDefaultCommunity(checkout).catch(() => undefined)])
}

/** Adds the address that the visitor typed to the book of the member that they signed in as. */
export async function keepTypedAddress(checkout: Checkout) {
  const typed = checkout.receiver
  const fields = Object.keys(typed) as (keyof typeof typed)[]
  // A single blank field is enough to skip this, so no partial address gets into the book.
  if (!hasAddressBook(checkout) || fields.some((field) => !typed[field].trim())) return
  const isTyped = (entry: SavedAddress) => fields.every((field) => entry[field] === typed[field])
  // An entry equal in every typed field is reused, so signing in again doesn't add the address
  // twice.
  let entry = (await loadAddressBook()).find(isTyped)
  if (!entry) {
    await accountRegisterAddress({ ...typed, IsDefault: 0 })
    // The selection needs the entry as the book holds it, so the book is loaded again and its last
    // entry is taken as the new one.
    entry = (await loadAddressBook()).at(-1)
  }
  checkout.orderTempData.selectedAddress = entry ?? null
}

export async function loadInvoiceDefaults(checkout: Checkout) {
  const store = useAppStore()
  const sendsInvoice = checkout.platformIssuesInvoice && !checkout.isPlatformConsultation
  if (!store.loginStatus || !sendsInvoice || checkout.orderTempData.hasInvoiceDefaults) return
  // The text form is compared after the request, to notice anything that the user entered in the
  // meantime.
  const before = JSON.stringify(checkout.invoice)
  const saved = (await invoiceList()).Data
  // Set only after the request has succeeded, so a failed load can be repeated. It is set even if
  // the settings go unused below, and it is saved with the snapshot, so returning to the page
  // doesn't ask again.
  checkout.orderTempData.hasInvoiceDefaults = true
  const isUntouched = JSON.stringify(checkout.invoice) === before
  if (isUntouched && emptyInvoiceFields(checkout.invoice).length)
    checkout.invoice = withSavedSettings(checkout.invoice, saved, store.personalInfo?.Email)
}

const unticked = <T>(list: T[]) => listOf(list).map((entry) => ({ ...entry, isCheck: false }))

export async function loadContactChoices({ isPlatformConsultation, orderConfirmData }: Checkout) {
  if (!isPlatformConsultation || orderConfirmData.contactTimeList.length) return
  // Both lists are assigned only after both have arrived. If one request fails, the time list
  // stays empty and the next call asks for both again.
  const [methods, times] = await Promise.all([
    platformConsultationGetContactMethodList().then(dataOf),
    platformConsultationGetContactTimeList().then(dataOf),
  ])
  orderConfirmData.contactMethodList = unticked(methods.ContactMethodList)
  orderConfirmData.contactTimeList = unticked(times.ContactTimeList)
}

export async function loadChannels(checkout: Checkout) {
  if (!checkout.channelTypeList.length) checkout.channelTypeList = listFrom(await orderGetChannelTypes())
}
