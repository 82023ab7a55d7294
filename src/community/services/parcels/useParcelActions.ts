/*
 * Carries out what the user taps on a parcel's card: a pick-up, the barcode, a storage request or
 * the removal of a privacy tag. It works on the state of `useParcelLists` and asks there where a
 * parcel lies before it chooses a way. The actions on a parcel share `busy`, which together with
 * the locker's own flag keeps a push from replacing the page in the middle of a step.
 */
import { ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { formatSerial } from '@/base/formats'
import { appCancelPrivacyPostalTag } from '@/backend/endpoints/communityTools'
import { dataOf } from '@/backend/http'
import { showChoices } from '@/device/dialogs/dialogs'
import { openLogistics } from '@/navigation/flows/homeServices'
import { onPushAbout } from '@/navigation/push/pushedChanges'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { getSmartLockerFunctionMap } from './lockers/functionMap'
import { useLockerPickUp } from './lockers/useLockerPickUp'
import { isInSmartLocker, StorageState } from './parcelRules'
import { t } from './texts'
import type { Parcel, useParcelLists } from './useParcelLists'

/** Resolves to whether to go on. */
const warnOfSeveralParcels = async () => {
  const goOn = t('General.Confirm')
  const title = t('Postal.MorePostalInSmartLockerTitle')
  // The choice comes back as the button's text, so any other result counts as a no.
  return (await showChoices({ title, message: t('Postal.MorePostalInSmartLockerBody'), buttons: [goOn] })) === goOn
}

export function useParcelActions({
  communityId,
  tab,
  storageStateOf,
  storedCountOf,
  storageFailure,
  reloadStorage,
  getData,
  isOutdated,
}: ReturnType<typeof useParcelLists>) {
  const page = usePageNavigation()
  const locker = useLockerPickUp({ confirmScan: true })
  // The community is read at the tap, because the ref may have changed since this was set up.
  const handOver = (postal: Parcel) => ({ postal, comId: communityId.value })
  const busy = ref(false)

  // A push without a `ComId` counts as one about the community on show, and so changes nothing
  // here.
  onPushAbout(['postal'], ({ ComId = communityId.value }) => {
    // A parcel for another home leads to its list, but not away from what is being done here.
    if (ComId === communityId.value || busy.value || locker.isHandlingCode) return
    // The mark concerns the lists of the community that is being left.
    isOutdated.value = false
    page.open('postal', { comId: ComId, tab: tab.value }, { inPlace: true })
  })

  const { run: handlePostal } = useAction(
    async (parcel: Parcel) => {
      // A failed read of the lockers gets one more try at the tap. If that fails too, the next
      // line stops: a stored parcel would otherwise pass for one at the office and lead to the
      // barcode. Parcels without a `SmartLocker` skip both steps.
      if (parcel.SmartLocker && storageFailure.value) await whileWaiting(reloadStorage())
      if (parcel.SmartLocker && storageFailure.value) throw new Error('The locker could not be read')
      const storageState = storageStateOf(parcel)
      if (isInSmartLocker(parcel, storageState))
        return locker.pickUp(handOver(parcel), await whileWaiting(getSmartLockerFunctionMap(communityId.value)), {
          beforeExpiringCode: storedCountOf(parcel) > 1 ? warnOfSeveralParcels : undefined,
        })
      // With a `SmartLocker`, state 2 has gone to the pick-up above. State 1 asks first, as the
      // parcel still waits for a locker, and no state at all opens the barcode directly.
      if (storageState !== StorageState.waiting) return page.open('barcode')
      const question = t('Postal.ApplyUndoneReceive', { number: formatSerial(parcel.SerialNum) })
      if (await $confirm(question)) page.open('barcode')
    },
    { busy },
  )

  const { run: toSmartLockerSchedule } = useAction(
    async (parcel: Parcel) => {
      // A count of 1 goes straight on; from 2 the user has to agree first.
      if (parcel.SmartLockerStoreCount > 1 && !(await warnOfSeveralParcels())) return
      page.open('smartLockerSchedule', { id: parcel.PdId }, { props: handOver(parcel) })
    },
    { busy },
  )

  // A refusal throws before the lists are read again, and `cancelPostalPrivacy` then shows its
  // alert.
  async function removePrivacy({ PostalId, PrivacyUserId }: Parcel) {
    const answer = await appCancelPrivacyPostalTag({
      code: $getLocalStorageControl('code'),
      com_id: communityId.value,
      PostalId: String(PostalId),
      user_id: String(PrivacyUserId),
    })
    // This legacy endpoint has no envelope; a `Status` of 0 is the server's general refusal.
    if (['fail', '0'].includes(String(dataOf(answer).Status))) throw new Error('The privacy tag was not removed')
    await getData()
  }

  const { run: cancelPostalPrivacy } = useAction(
    async (parcel: Parcel) => {
      const question = {
        confirmTitle: t('Postal.CancelPostalPrivacyConfirmTitle'),
        confirmText: `${t('Postal.CancelPostalPrivacyConfirmText1')}\n\n${t('Postal.CancelPostalPrivacyConfirmText2')}`,
      }
      // The wait covers the new read of the lists too, so it ends when the card is up to date.
      if (await $confirm(question)) await whileWaiting(removePrivacy(parcel))
    },
    { busy, errors: { default: () => $alert(t('Postal.CancelPostalPrivacyFailAlert')) } },
  )

  // Logging isn't awaited, so it can't delay the way to the delivery service.
  const { run: goToDelivery } = useAction(async () => {
    void $firebaseLogEvent('postal', 'postal_寄包裹')
    await openLogistics({ from: 'content' })
  })

  return { locker, handlePostal, toSmartLockerSchedule, cancelPostalPrivacy, goToDelivery }
}
