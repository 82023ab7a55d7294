/*
 * Exercises the checkout state together with the loaders and validation that work on it, without
 * rendering a page. Nearly every test starts from `checkOut`, which builds an order that passes
 * validation, and then changes the one thing under test. Expectations are read from the derived
 * values: the order to be sent, the total, the receiver and the faults. The app store is shared by
 * all tests, so it is reset and given a logged-in member before each one.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { $setLocalStorage } from '@/base/storage'
import type { CodeDiscountInfo } from '@/backend/endpoints/discounts'
import { consumerGetAddress, consumerGetCommunityInfo } from '@/backend/endpoints/buyers'
import { invoiceList } from '@/backend/endpoints/invoices'
import { fakeBackEnd, responseWith, success } from '@/backend/fakeBackEnd'
import type { CommunityInfo } from '@/backend/records/households'
import type { Service } from '@/backend/records/services'
import { useAppStore } from '@/backend/store/appStore'
import type { SavedAddress } from '@/backend/store/session'
import { clearMemberState } from '@/backend/store/state'
import { aCategory, anItem, aProduct, aSku } from '../parts/itemFixtures'
import type { OrderData } from '../parts/orderDraft'
import { createCheckout, type Checkout } from './checkoutState'
import { loadHouseholds, loadInvoiceDefaults, loadReceiverDefaults } from './formLoads'
import { householdsFor } from './households'
import { getReservationTime } from './summary/reservationTime'
import { findFaults } from './validation'

// Vitest hoists these calls above the imports, so the code under test gets the mocked endpoints
// too. An automocked function returns undefined until a test gives it an answer.
vi.mock('@/backend/endpoints/buyers')
vi.mock('@/backend/endpoints/invoices')

const home: SavedAddress = {
  Id: 1,
  Name: '林怡君',
  Phone: '0912345678',
  PostNumber: '220',
  City: '新北市',
  Area: '板橋區',
  Address: '文化路 88 號',
  IsDefault: 1,
}

/**
 * The order comes to 200 for two pieces, the base for the totals below. The saved address lies in
 * the only district that the service covers, and the e-mail satisfies the invoice form, so a fault
 * found later stems from what the test changed. Properties in `service` replace the usual ones
 * whole; they are not merged deeply.
 */
function checkOut(service: Partial<Service> = {}, order: Partial<OrderData> = {}) {
  const usual = {
    service_id: 1,
    type_id: 1,
    order_mode_id: 1,
    serviceTimeType: { id: 9 },
    serviceAddressMode: { id: 1 },
    serviceMultipContact: { id: 1 },
    InvoiceSetting: { InvoiceResponsibilityId: 1 },
    CityAreaList: [{ MainName: '新北市', AreaList: [{ ParentName: '板橋區' }] }],
  }
  const category = [aCategory({ price_option: [anItem({ num: 2 })] })]
  const checkout = createCheckout({ ...usual, ...service } as Service, {
    serviceId: 1,
    optionData: { category },
    ...order,
  })
  checkout.orderTempData.selectedAddress = home
  checkout.invoice.personalMail = 'me@example.com'
  return checkout
}

beforeEach(() => {
  clearMemberState()
  const personalInfo = { Name: '張志豪', Phone: '0912345679', HasValidationPhone: true }
  Object.assign(useAppStore(), { loginStatus: true, personalInfo })
})

describe('the order', () => {
  // A known channel is passed on as the string from the link, while an unknown or empty one gives
  // way to the number 1.
  it.each([
    ['3', '3'],
    ['news', 1],
    ['', 1],
  ])('names a way by which the buyer has heard of the service, also after a link with "%s"', (channel, expected) => {
    useAppStore().serviceReferral.channel = channel
    expect(checkOut().orderConfirmData.channel.channel_type_id).toBe(expected)
    useAppStore().serviceReferral.channel = ''
  })

  const at = (selectHour: string, selectMinute: string) => ({ showHour: [], showMinute: [], selectHour, selectMinute })

  // The chosen hour 24 is sent as 23:59:59 of the same day, not as midnight of the next, and the
  // minutes chosen with it are ignored: 24 and 30 still give 23:59:59. Types 1, 10 and 9 send no
  // order_reservation; the first two only have a text, made from the date or the kind of day.
  it.each([
    [1, '09', undefined, '2027/03/04 週四 晚上'],
    [10, '09', undefined, '假日 晚上'],
    [9, '09', undefined, ''],
    [3, '24', { start_time: '2027/03/04 23:59:59' }, '2027/03/04 週四 23:59'],
    [6, '09', { start_time: '2027/03/04 09:30:00', due_time: '2027/03/04 23:59:59' }, '2027/03/04 週四 09:30 - 23:59'],
  ])('of time type %d has its own booked time', (id, hour, reservation, text) => {
    const times = { selectDateTime_start: at(hour, '30'), selectDateTime_due: at('24', '00') }
    const booking = { selectDate: '2027/03/04', reservation: 4, weekdayReservation: 2, ...times }
    const { composition, orderData } = checkOut({ serviceTimeType: { id } }, booking)
    expect(composition.order_reservation).toEqual(reservation)
    expect(getReservationTime(id, orderData, composition)).toBe(text)
  })

  // The mobile number goes to `phone` and the landline to `tel`, with the other one sent as an
  // empty string. City and district are joined in front of the street.
  it.each([
    [2, '0922135790', { phone: '0922135790', tel: '' }],
    [3, '062221111', { phone: '', tel: '062221111' }],
  ])('of contact mode %d carries its recipient', (id, phone, phones) => {
    const order_contacts = [{ name: '志遠', phone, post_id: '700', city: '臺南市', area: '中西區', address: '府前路' }]
    expect(checkOut({ serviceMultipContact: { id } }, { order_contacts }).composition.order_contacts).toEqual([
      { name: '志遠', post_id: '700', address: '臺南市中西區府前路', ...phones },
    ])
  })

  // The settings are null here rather than absent, so reading an id from them without a guard
  // would throw.
  it('needs no settings for addresses, recipients or invoices', () => {
    const { priceTotal, composition } = checkOut({
      serviceAddressMode: null,
      serviceMultipContact: null,
      InvoiceSetting: null,
    })
    expect([priceTotal, composition.order_contacts]).toEqual([200, undefined])
  })

  it('has a line for each chosen SKU, with the versions that the buyer saw', () => {
    const product = aProduct([aSku([11, 21], 300, 2), aSku([11, 22], 400, 0), aSku([12, 21], 500, 1)])
    // The variant versions are moved away from the option version, 1, so that mixing up the two
    // would show. Variants 1 and 2 get versions 5 and 6.
    for (const variant of product.ProductInfo?.Variants ?? []) variant.Version = variant.ProductVariantId + 4
    const checkout = checkOut({}, { optionData: { category: [aCategory({ price_option: [product] })] } })
    const versions = [5, 6].map((ProductVariantVersion) => ({ ProductVariantVersion, ProductVariantOptionVersion: 1 }))
    // Two pieces at 300 and one at 500 make 1100; the SKU with quantity 0 adds neither a price nor
    // a line.
    expect(checkout.priceTotal).toBe(1100)
    expect(checkout.composition.details).toMatchObject([
      { price_count: 2, ProductInfo: { Sku: { SkuId: 1121, VariantsAndOptions: versions } } },
      { price_count: 1, ProductInfo: { Sku: { SkuId: 1221 } } },
    ])
  })
})

const fee = { PriceId: 9, PriceName: '電聯服務費', Price: 50 }
/**
 * The street's own name begins with the district's name, which therefore appears twice in Address.
 * Only the leading city and district may be removed: the tests expect 板橋區公所路 1 號, and removing
 * every occurrence would damage the street.
 */
const household = (TabletId: number, HasContactFlag: boolean, PayForContactFlag: boolean): CommunityInfo => ({
  Id: '1',
  Community: '晴川苑',
  TabletId,
  TabletNote: '8 樓',
  PostalCode: '220',
  City: '新北市',
  Area: '板橋區',
  Address: '新北市板橋區板橋區公所路 1 號',
  HasContactFlag,
  PayForContactFlag,
  ContactFlagPriceOptionList: [fee],
  CommunityAddressList: null,
})

describe('the home', () => {
  // `upstairs` is a second flat in the same community, and `onTwoStreets` is the same flat with a
  // further entrance. `elsewhere` belongs to another community and inherits the second street.
  const here = household(1, false, false)
  const upstairs = { ...here, TabletId: 2, TabletNote: '9 樓' }
  const onTwoStreets = { ...here, CommunityAddressList: [{ City: '', Area: '', Road: '河岸路 2 號' }] }
  const elsewhere = { ...onTwoStreets, Id: '2', TabletId: 3 }

  const at = (address: string): unknown => expect.objectContaining({ address })

  // An empty object as the contact means that the buyer still has to choose. In the last row the
  // repeated order's address matches only the second street of `elsewhere`, and it outweighs the
  // home in the default community.
  it.each([
    ['is the only one in the default community', [here, elsewhere], '', at('板橋區公所路 1 號 (8 樓)')],
    ['is asked for among several there', [here, upstairs], '', {}],
    ['is asked for if none is there', [elsewhere], '', {}],
    ['is asked for if it has entrances on several streets', [onTwoStreets], '', {}],
    ['is that of the order that is repeated', [here, elsewhere], '河岸路 2 號 (8 樓)', at('河岸路 2 號 (8 樓)')],
  ])('%s', async (_, households, Address, expected) => {
    vi.mocked(consumerGetCommunityInfo).mockResolvedValue(responseWith(households))
    // The same households are both answered by the endpoint and stored locally, so the outcome
    // doesn't depend on which source is read.
    $setLocalStorage('communityInfo', JSON.stringify(households))
    useAppStore().comInfo = [{ id: '1', default_community: true }] as never
    // The service covers both communities, so coverage rules out neither household.
    const covered = { serviceAddressMode: { id: 2 }, ServiceOpenCommunity: ['1', '2'].map((ComId) => ({ ComId })) }
    const checkout = checkOut(covered, { formerReceiver: { ...home, Address } })
    await loadHouseholds(checkout)
    expect(checkout.serviceContact).toEqual(expected)
  })

  // Whatever is unambiguous is filled in and the rest is left out: two flats drop the flat number,
  // and two streets drop the whole address line. Postcode, city and district are filled in each
  // time.
  it.each([
    ['is complete', [here, elsewhere], '板橋區公所路 1 號 (8 樓)'],
    ['has no flat where there are several', [here, upstairs], '板橋區公所路 1 號'],
    ['has no street where there are several', [onTwoStreets], ''],
  ])('fills in for an empty address book, and %s', async (_, households, Address) => {
    // An earlier test may have left households in storage, which must not stand in for those of
    // this row.
    localStorage.removeItem('communityInfo')
    fakeBackEnd({ GetCommunityInfo: () => success(households) })
    vi.mocked(consumerGetAddress).mockResolvedValue(responseWith({ ServiceAccountAddressReply: [] }))
    useAppStore().comInfo = [{ id: '1', default_community: true }] as never
    const checkout = checkOut()
    // This undoes the address that `checkOut` selects, so that the empty address book matters.
    checkout.orderTempData.selectedAddress = null
    await loadReceiverDefaults(checkout)
    expect(checkout.receiver).toMatchObject({ PostNumber: '220', City: '新北市', Area: '板橋區', Address })
  })
})

describe('fees', () => {
  function atHome(Mode: string) {
    const checkout = checkOut({ serviceAddressMode: { id: 2 }, ServiceProcessMode: { Mode } })
    // The first household pays for contact but hasn't got it yet, the second pays and has it, and
    // the third has it without paying.
    const sent = [household(1, false, true), household(2, true, true), household(3, true, false)]
    const households = (checkout.communityInfo = householdsFor(checkout.introData, sent))
    function totalAt(index: number) {
      checkout.selectCommunity(households[index] ?? expect.fail('No such household'))
      return checkout.priceTotal
    }
    return { checkout, totalAt }
  }

  it("count a household's contact fee once, and forget the tick with the household", () => {
    const { checkout, totalAt } = atHome('KTJLogistic')
    expect(totalAt(0)).toBe(200)
    checkout.orderTempData.contactService = true
    // Selecting the first household again keeps its tick, hence 250. The second owes the fee
    // without a tick, still 250 when it is selected twice, and the third owes nothing. Back at the
    // first, the tick is gone and the total is 200.
    expect([0, 1, 1, 2, 0, 1].map(totalAt)).toEqual([250, 250, 250, 200, 200, 250])
    expect(checkout.feeLines).toEqual([{ price_id: 9, price_count: 1, ProductInfo: {} }])
    expect(checkout.serviceContact).toMatchObject({ name: '張志豪', address: '板橋區公所路 1 號 (8 樓)' })
  })

  it('count the pick-up fee once, and no contact fee, for a laundry', () => {
    const { checkout, totalAt } = atHome('Laundry')
    checkout.pickupFee = { ...fee, Price: 60 }
    // Household 1 has the contact flag and owes the 60 at once, while household 0 owes it only
    // after the tick. Adding the contact fee as well would give 310 instead of 260.
    expect([0, 1].map(totalAt)).toEqual([200, 260])
    // Unlike the contact tick above, this one is set while household 1 is selected and still
    // counts after the change to household 0.
    checkout.orderTempData.contactPickupChecked = true
    expect([0, 1].map(totalAt)).toEqual([260, 260])
  })
})

describe('the way of paying', () => {
  const way = (PaymentTypeId: number, MinimumOrderAmountOfEnablePaymentType = 0, PaymentTimingName = 'None') => ({
    PaymentTypeId,
    PaymentTypeName: `付款方式${PaymentTypeId}`,
    MinimumOrderAmountOfEnablePaymentType,
    PaymentTimingName,
  })
  const inApp = 'AfterOrderEstablished'

  // The minimum is compared with the total after the discount: 200 less 51 is 149 and falls short
  // of 150, while 200 less 50 just reaches it. A free order needs no way of paying and so has no
  // fault. Way 8 is passed over in favour of way 1, and if it is the only one, the buyer is told
  // to update the app.
  it.each([
    ['below the chosen minimum', [way(1), way(2, 150)], 51, undefined, '無法使用「付款方式2」'],
    ['at the chosen minimum', [way(1), way(2, 150)], 50, 2, ''],
    ['below every minimum', [way(2, 150)], 51, undefined, '未滿 $150，無法使用「付款方式2」'],
    ['free', [way(2, 150)], 200, undefined, ''],
    ['of a service without ways', null, 0, undefined, ''],
    ['with a way that the app lacks', [way(8, 0, inApp), way(1, 0, inApp)], 0, 1, ''],
    ['with only such a way', [way(8, 0, inApp)], 0, undefined, '請更新App'],
  ])('of an order %s', (_, ways, DiscountAmount, type, obstacle) => {
    const checkout = checkOut({ PaymentTypeWithPaymentTiming: ways as never })
    // Way 2 is chosen beforehand only in the rows that list it second of two; the other rows start
    // without a choice.
    checkout.orderTempData.paymentSelect = ways?.length === 2 && ways[1]?.PaymentTypeId === 2 ? 2 : 0
    const detail = { DiscountAmount } as CodeDiscountInfo
    checkout.discounts.serviceCouponData.discount = { state: true, input: 'CODE', detail }
    expect(checkout.paymentSelectObject?.PaymentTypeId).toBe(type)
    const faults = findFaults(checkout).map(({ field, message }) => [field, message])
    expect(faults).toEqual(obstacle ? [['paymentType', expect.stringContaining(obstacle)]] : [])
  })

  // The minimum of 1000 is far above the total of 200, yet it raises no fault before the quote.
  it('of a service that is quoted first can wait', () => {
    const checkout = checkOut({ NegotiateModeId: 2, PaymentTypeWithPaymentTiming: [way(1, 1000)] })
    expect(findFaults(checkout)).toEqual([])
  })
})

it("the member's invoice settings don't replace what was typed while they loaded", async () => {
  const checkout = checkOut()
  // The mock edits the invoice at the moment of the request, as a buyer typing during the wait
  // would. The default type 4 in the answer must then give way.
  vi.mocked(invoiceList).mockImplementation(() => {
    Object.assign(checkout.invoice, { invoiceSelect: 2, companyMail: 'acc' })
    return Promise.resolve(responseWith({ DefaultInvoiceType: 4 }) as never)
  })
  await loadInvoiceDefaults(checkout)
  expect(checkout.invoice).toMatchObject({ invoiceSelect: 2, companyMail: 'acc' })
})

describe('the receiver', () => {
  it('is what was typed for this order, else the address book', () => {
    const store = useAppStore()
    store.setServiceDataIntroData({ service_id: 1, type_id: 1 })
    // The service is taken back out of the store, so both checkouts are made for the one that the
    // store holds as current.
    const service = store.serviceData.introData as Service
    const first = checkOut(service)
    first.userInput.receiverName = '王媽媽'
    first.saveSnapshot()

    // A new checkout for the same service picks up the saved name, and validating the field
    // doesn't discard it. The phone was not typed, so it still comes from the address book.
    const second = checkOut(service)
    second.validateInput('receiverName')
    expect(second.receiver).toMatchObject({ Name: '王媽媽', Phone: home.Phone })
    store.clearServiceDataAllData()
    // The service data is already cleared when the outgoing checkout saves, and this late snapshot
    // must not bring the typed name back into the next order.
    second.saveSnapshot() // it slides out
    expect(checkOut().receiver.Name).toBe('林怡君')
    // An emptied field stays empty while it is being edited, so the old name doesn't reappear
    // under the buyer's fingers. Validating the field is what restores the address book's name.
    second.userInput.receiverName = ''
    expect(second.receiver.Name).toBe('')
    second.validateInput('receiverName')
    expect(second.receiver.Name).toBe('林怡君')
  })

  it('of an earlier order without its district is not placed in the default community', () => {
    const checkout = checkOut()
    checkout.currentComInfo = { post_id: '320', city: '桃園市', area: '中壢區', detailedAddress: '領航北路 36 號' }
    // The blank district stays blank even though a community is known, because combining this
    // street with that city would make a false address. The community fills in only when no
    // address is selected, and then with all its parts.
    checkout.orderTempData.selectedAddress = { ...home, PostNumber: '', City: '', Area: '' }
    expect(checkout.receiver).toMatchObject({ PostNumber: '', City: '', Area: '', Address: home.Address })
    checkout.orderTempData.selectedAddress = null
    expect(checkout.receiver).toMatchObject({ PostNumber: '320', Area: '中壢區', Address: '領航北路 36 號' })
  })

  it('is the same as the buyer only until it is edited', async () => {
    const checkout = checkOut()
    checkout.syncBuyerInfo = true
    // The copying takes effect in a watcher, so the test waits a tick before reading the receiver,
    // and again after the edit that ends it.
    await nextTick()
    expect(checkout).toMatchObject({ syncBuyerInfo: true, receiver: { Name: '張志豪', Phone: '0912345679' } })
    checkout.userInput.receiverPhone = '0222550088'
    await nextTick()
    expect(checkout.syncBuyerInfo).toBe(false)
    // The typed landline goes to `tel`, while `phone` still carries the buyer's mobile number.
    expect(checkout.serviceContact).toMatchObject({ phone: '0912345679', tel: '0222550088' })
  })
})

describe('validation', () => {
  const tainan = { post_id: '700', city: '臺南市', area: '中西區' }
  // The helpers return functions that make the edit later, because the table is built before a
  // checkout exists.
  const type = (input: Checkout['userInput']) => (checkout: Checkout) => Object.assign(checkout.userInput, input)
  const invoice = (values: Partial<Checkout['invoice']>) => (checkout: Checkout) =>
    Object.assign(checkout.invoice, values)
  const channel = (channel_type_id: number, other: string) => (checkout: Checkout) =>
    (checkout.orderConfirmData.channel = { channel_type_id, other })
  const faultsOf = (checkout: Checkout) => findFaults(checkout).map(({ field, reason }) => `${field} ${reason}`)

  // A name of one space counts as empty, and that fault hides the address outside the region,
  // which is reported only when it stands alone. An empty tax id and a malformed e-mail are
  // reported together. The donation needs no e-mail, and channel 99 is incomplete without a
  // description.
  it.each([
    ['a landline', type({ receiverPhone: '032870036' }), []],
    ['a landline with an extension', type({ receiverPhone: '0225550011#12' }), []],
    ['a short mobile number', type({ receiverPhone: '091234567' }), ['receiverPhone invalid']],
    ['a hyphen', type({ receiverPhone: '02-2255008' }), ['receiverPhone invalid']],
    ['another city', type(tainan), ['receiverPlace outOfRegion']],
    ['another city and no buyer', type({ ...tainan, buyerName: ' ' }), ['buyerName empty']],
    [
      'an empty tax id and a bad e-mail',
      invoice({ invoiceSelect: 2, companyMail: 'a@b' }),
      ['id_number empty', 'companyMail invalid'],
    ],
    [
      'a wrong check digit',
      invoice({ invoiceSelect: 2, companyMail: 'a@b.tw', id_number: '12345678' }),
      ['id_number invalid'],
    ],
    ['a donation', invoice({ invoiceSelect: 3, personalMail: '' }), []],
    ['no channel', channel(0, ''), ['channelType empty']],
    ['another channel, not described', channel(99, ''), ['channelOther empty']],
  ])('of %s', (_, edit, faults) => {
    const checkout = checkOut()
    edit(checkout)
    expect(faultsOf(checkout)).toEqual(faults)
  })

  // The e-mail is blank in each row, but only the usual service reports it. The last line ties the
  // fault to the form's visibility, so the buyer isn't stopped by a field that isn't shown.
  it.each([
    [{}, ['personalMail empty']],
    [{ ServiceProcessMode: { Mode: 'FamiLogistic' } }, []],
    [{ InvoiceSetting: { InvoiceResponsibilityId: 2 } }, []],
    [{ order_mode_id: 3 }, []],
  ])('asks for an invoice only where the form shows one: %j', (service, faults) => {
    const checkout = checkOut(service)
    checkout.invoice.personalMail = ''
    expect(faultsOf(checkout)).toEqual(faults)
    expect(checkout.showInvoice && checkout.platformIssuesInvoice).toBe(faults.length > 0)
  })

  // The service demands a photo, yet imageUpload is missing from the faults because the
  // consultation overrides that demand.
  it('of a platform consultation wants a way and a time, but no photo', () => {
    const checkout = checkOut({ CanUploadImage: true, ImageIsRequired: true }, { isPlatformConsultation: true })
    expect(faultsOf(checkout)).toEqual(['contactMethod empty', 'contactTime empty'])
  })
})
