/*
 * Runs the contact form of an order: it starts from the draft, validates, settles the delivery
 * surcharges, stores the contact in the account if asked to, and opens the checkout.
 * confirmContactData drives these steps in that order, and a step that gives false ends the run.
 * The form lives in refs and is copied to the draft by save, whereas surcharges are written to the
 * draft directly. After a lookup the code checks that the page is still in front, so a late answer
 * changes nothing once the user has left.
 */
import { reactive, ref } from 'vue'
import { isSameContent } from '@/base/data'
import { openDataFind } from '@/backend/endpoints/cities'
import { dataOf } from '@/backend/http'
import type { Service } from '@/backend/records/services'
import { showToast } from '@/device/dialogs/toast'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { focusWarning } from '@/shell/forms/fields'
import { reportIfBug } from '@/shell/page/reportIfBug'
import { useAction } from '@/shell/page/useAction'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { showToptip } from '@/ui/topTip'
import { keepOrderOnExpiry } from '../options/keptOrder'
import { useOrderDraftStore, type OrderData, type Recipient } from '../parts/orderDraft'
import { carrierOf, saveToDraft, type Carrier } from '../parts/orderSteps'
import { withoutSurcharges, type Category } from '../parts/selection'
import { officialPlace, recipientFault, type ContactField, type surchargesOf } from './contactRules'
import { readSurcharges } from './readSurcharges'
import { asRecipient, asSavedContact, getContactCommon, setContactCommon } from './savedContacts'
import { t } from './texts'

const noWarnings = (): Record<ContactField, string> => ({ name: '', phone: '', cityarea: '', address: '' })

/** Resolves to null if the request fails. */
const attempt = <T>(request: Promise<T>) =>
  request.catch((error: unknown) => {
    reportIfBug(error)
    return null
  })

const get5Zipcode = async ({ city, area, address }: Recipient) =>
  dataOf(await openDataFind({ address: city + area + address })).result

/** Resolves to whether the user accepts the extra charge. */
function askToPay({ addPrice, isIsland, isFar }: ReturnType<typeof surchargesOf>) {
  const confirmText = t('ServiceContact.AddPriceText', {
    OutlyingIslandOption: isIsland ? t('ServiceContact.AddPriceOutlyingIslandOption') : '',
    FarSendOption: isFar ? t('ServiceContact.AddPriceFarSendOption') : '',
    addPrice,
  })
  return $confirm({ confirmTitle: t('ServiceContact.AddPriceTitle'), confirmText })
}

export function useContact(service: Service) {
  const draft = useOrderDraftStore()
  const { open } = usePageNavigation()
  const carrier = carrierOf(service)
  // A copy, so that typing doesn't reach the stored draft before save.
  const contactData = ref({ ...(draft.orderData?.order_contacts?.[0] ?? asRecipient()) })
  const warnings = ref(noWarnings())
  const isRememberCommon = ref(draft.orderData?.isRememberCommon ?? false)
  const isSavedListOpen = ref(false)

  const save = () =>
    saveToDraft(service, { order_contacts: [{ ...contactData.value }], isRememberCommon: isRememberCommon.value })
  const { isInFront, isCurrent } = usePageEvents({
    pageBeforeOut() {
      save()
      isSavedListOpen.value = false
    },
  })
  keepOrderOnExpiry(isCurrent, save)

  const hasLeft = () => !isInFront.value

  // The items without earlier surcharges, so that a second confirmation doesn't charge for
  // delivery twice.
  const ordered = () => withoutSurcharges(draft.orderData?.optionData?.category ?? [])

  function setSurcharges(categories: Category[], farAddData: OrderData['farAddData']) {
    const optionData = { ...draft.orderData?.optionData, category: [...ordered(), ...categories] }
    saveToDraft(service, { optionData, farAddData })
  }

  /** Asks the carrier about the address. Resolves to null, after a message, if it can't be delivered to. */
  async function findDelivery(carrier: Carrier) {
    const postalCode = await attempt(get5Zipcode(contactData.value))
    if (hasLeft()) return null
    if (!postalCode) {
      $showToast(t('ServiceContact.Get5ZipcodeFail'))
      return null
    }
    // A code of 3 to 5 characters replaces the one in the form, such as 10656 for 106. With
    // another length, the carrier is asked about the code that the form already has.
    if (postalCode.length >= 3 && postalCode.length <= 5) contactData.value.post_id = postalCode
    const answer = await attempt(readSurcharges(service.service_id, carrier, contactData.value.post_id, ordered()))
    if (hasLeft()) return null
    if (answer && answer !== 'notSent') return answer
    // Here 'notSent' is a refusal by the carrier, and null is a failed request.
    if (answer) showToptip(t('ServiceContact.AddressNotInRegion'))
    else $showToast(t('ServiceContact.DeliveryCheckFail'))
    return null
  }

  /** Surcharges join the order only once the user has accepted their sum. */
  async function checkFarAdd(carrier: Carrier) {
    // Earlier surcharges may belong to another address. Clearing them first means that a failed
    // lookup or a declined charge leaves none in the draft.
    setSurcharges([], null)
    const answer = await whileWaiting(findDelivery(carrier))
    if (!answer) return false
    const { delivery, surcharges } = answer
    if (surcharges.addPrice > 0 && !(await askToPay(surcharges))) return false
    // The user may have left while the question was open.
    if (hasLeft()) return false
    const { OutlyingIsland, FarSendOption, SendDays } = delivery
    setSurcharges(surcharges.categories, { OutlyingIsland, FarSend: Boolean(FarSendOption), SendDays })
    return true
  }

  async function setCommonContact() {
    const contacts = await attempt(getContactCommon())
    if (hasLeft()) return false
    // The list is written back whole, so a write without the present entries would lose them.
    if (!contacts) {
      void showToast(t('ServiceContact.GetCommonFail')).then(() => $showToast(t('ServiceContact.AddCommonFail')))
      return false
    }
    const added = asSavedContact(contactData.value)
    // After a lost response, it may be there already.
    if (!contacts.some((each) => isSameContent(each, added))) await setContactCommon([...contacts, added])
    // Unticked before confirmContactData saves the draft, so confirming again later doesn't store
    // the contact again.
    isRememberCommon.value = false
    $showToast(t('ServiceContact.AddCommonSuccess'))
    return true
  }

  function isValid() {
    const fault = recipientFault(contactData.value)
    if (!fault) return true
    const message = t(`ServiceContact.${fault.reason}`)
    // An empty field gets the general text beside it, while focusWarning receives the message for
    // the reason.
    for (const field of fault.fields) {
      warnings.value[field] = fault.reason === 'RequiredItemEmpty' ? t('General.DataValidEmpty') : message
    }
    void focusWarning(message)
    return false
  }

  // A failed write of the contact list isn't caught by attempt, so it rejects here and is left to
  // the error message given to useAction.
  const { run: confirmContactData } = useAction(
    async () => {
      if (!isValid()) return
      // Name, phone and postal code are kept, as officialPlace returns just city, area and
      // address.
      Object.assign(contactData.value, officialPlace(contactData.value))
      if (!isValid()) return // the address was only the city and district
      // A service without a carrier skips the delivery check. The check comes before the contact
      // is stored, because findDelivery may still change post_id.
      if (carrier && !(await checkFarAdd(carrier))) return
      if (isRememberCommon.value && !(await whileWaiting(setCommonContact()))) return
      save()
      open('serviceCheckout')
    },
    { errors: { default: () => $showToast(t('ServiceContact.AddCommonFail')) } },
  )

  function openSavedList() {
    warnings.value = noWarnings()
    isSavedListOpen.value = true
  }

  // The refs are unwrapped by reactive, so callers read contactData without .value.
  return reactive({
    isLogisticService: carrier !== null,
    contactData,
    warnings,
    isRememberCommon,
    isSavedListOpen,
    openSavedList,
    confirmContactData,
  })
}
