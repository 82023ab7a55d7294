/*
 * Hands a parcel out of a locker in one of three ways, chosen from the community's feature map: a
 * page with a fixed code, a scan at the locker, or a page with an expiring code. For the scan,
 * `pickUp` remembers the parcel and shows the scanner, and `codeRead` later takes the code through
 * question and check to the request. Both share `scannedFor` and `stored`, so `pickUp` has to come
 * first. A request without a clear answer ends in a warning that compartments may be open.
 */
import { reactive, ref } from 'vue'
import { logCrashMessage } from '@/base/crashLog'
import { day, hour } from '@/backend/cache/sent'
import { smartLockerPostalReceived } from '@/backend/endpoints/smartLockers'
import { dataOf, descriptionOf, LostWrite } from '@/backend/http'
import type { ScannedCode } from '@/device/camera/scanner'
import { $alert, $confirm, $errorAlert } from '@/shell/dialogs/dialogs'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import { sendOnce } from '@/shell/dialogs/sendOnce'
import { tellUntilRead } from '@/shell/dialogs/tellUntilRead'
import { useAction } from '@/shell/page/useAction'
import { reloadPages } from '@/shell/page/useLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { linkTo } from '@/shell/router/views'
import { ParcelTab } from '../parcelRules'
import { t } from '../texts'
import type { SmartLockerFunctionMap } from './functionMap'
import type { ParcelHandOver } from './parcelHandOver'
import { useSmartLockerStore } from './smartLocker'
import { describeResult, lineOf, readStoredParcels } from './storedParcels'

/**
 * Exactly six ASCII letters or digits: "A1b2C3" passes, "A1b2C" is turned down before any request
 * is sent.
 */
const isLockerCode = (text: string) => /^[a-zA-Z0-9]{6}$/.test(text)

const alertWrongCode = () =>
  $alert({
    alertTitle: t('SmartLockerScanner.AlertCodeErrorTitle2'),
    alertText: t('SmartLockerScanner.AlertCodeErrorText2'),
  })

const alertWrongQrCode = () =>
  $alert({
    alertTitle: t('SmartLockerScanner.AlertCodeErrorTitle'),
    alertText: t('SmartLockerScanner.AlertCodeErrorText'),
  })

/**
 * Starts the pick-up of a parcel in a locker, and opens the locker by its code. Bind `isScanning` and `codeRead` to a
 * `SmartLockerScanner`. With `confirmScan`, a code from the camera is sent only after a confirmation.
 */
export function useLockerPickUp({ confirmScan }: { confirmScan: boolean }) {
  const page = usePageNavigation()
  const isScanning = ref(false)
  const isHandlingCode = ref(false)
  // Set when the scanner opens. While it is undefined, a code closes the scanner and nothing is
  // sent.
  let scannedFor: ParcelHandOver | undefined
  /** Where the parcels are. Read before the locker opens: what has been handed out is no longer in the list. */
  let stored = ''

  /** Takes the first way that the community offers. */
  async function pickUp(
    parcel: ParcelHandOver,
    features: SmartLockerFunctionMap,
    { beforeExpiringCode }: { beforeExpiringCode?: () => Promise<boolean> } = {},
  ) {
    const { SmartLocker, PdId } = parcel.postal
    const options = { props: { ...parcel } }
    // The order of the branches is the priority. A caller that prefers another way changes the map
    // first, as `useStorageRequest` does with `GenerateQrPermanent`.
    if (features.GenerateQrPermanent) {
      page.open('smartLockerBarcode', { id: SmartLocker?.Counter.ReceiveQrCode?.Code }, options)
    } else if (features.ScanLockerQrToOpen) {
      logCrashMessage('[智慧櫃包裹] open the scanner')
      scannedFor = parcel
      // The parcel's own line stands in until the full list arrives, and stays if that read fails
      // or gives an empty text. Comparing `scannedFor` drops a late list that belongs to an
      // earlier parcel.
      stored = lineOf(parcel.postal)
      void readStoredParcels(parcel).then(
        (all) => scannedFor === parcel && (stored = all || stored),
        () => undefined,
      )
      isScanning.value = true
    } else if (features.GenerateQrWithExpiry) {
      // Only an explicit false stops here; without the callback the result is undefined and the
      // page opens.
      if ((await beforeExpiringCode?.()) !== false) page.open('smartLockerBarcodeV2', { id: PdId }, options)
    } else {
      void $errorAlert() // somebody stands before a closed locker
    }
  }

  /** The compartments may stand open: a second try would name only those that are still closed. */
  const openLockerText = () => t('SmartLockerScanner.MayBeOpen', { Parcels: stored })
  // Replaced once a warning has been stored, so that the handler for unknown outcomes can mark it
  // as read.
  let markWarningAsRead = () => {}

  const { run: onReceiveSmartLockerPostal } = useAction(
    async ({ postal, comId }: ParcelHandOver, DeviceNo: string, onWrongCode: () => void) => {
      if (!isLockerCode(DeviceNo)) return alertWrongCode
      const title = t('SmartLockerPostalList.Title')
      const received = linkTo('postal', { comId, tab: ParcelTab.received })
      const opening = {
        subject: `locker ${comId} ${postal.TabletId}`,
        title,
        interruptedText: openLockerText(),
        page: received,
        isRecognised: true, // a parcel is handed out only once
      }
      const open = () =>
        smartLockerPostalReceived({ TabletId: postal.TabletId, CommunityId: comId, DeviceNo }).then(dataOf)
      try {
        await sendOnce(opening, open, (result) => {
          const text = describeResult(result)
          const notice = { title, text, page: received }
          // After an hour, the parcels will have been taken.
          useSmartLockerStore().setPostalListFromLocker(result, text ? tellUntilRead(notice, hour) : undefined)
        })
        // Lists that still show the parcel as unclaimed, such as those of `useParcelLists`, have
        // to read again.
        reloadPages()
        return () => page.open('smartLockerPostalList', { comId })
      } catch (error) {
        logCrashMessage('[智慧櫃包裹] the pick-up brought no result')
        const isUnknown = error instanceof LostWrite
        // A `LostWrite` carries the underlying failure as its cause. If that says the code was
        // wrong, the outcome is known after all, and no warning about open compartments is stored.
        if (descriptionOf(isUnknown ? error.cause : error) === '代碼錯誤') return onWrongCode
        if (isUnknown) markWarningAsRead = tellUntilRead({ title, text: openLockerText(), page: received }, day)
        throw error
      }
    },
    {
      spinner: true,
      errors: { unknown: async () => (await reloadToCheck(openLockerText())) && markWarningAsRead() },
    },
  )

  // A typed code skips the question even with `confirmScan`. The QR alert is reserved for a
  // confirmed camera code that the host refuses; a text of the wrong shape gets the general alert
  // in both cases.
  async function handleCode({ text, format }: ScannedCode) {
    const close = () => (isScanning.value = false)
    function send(onWrongCode: () => void) {
      close()
      if (scannedFor) return onReceiveSmartLockerPostal(scannedFor, text, onWrongCode)
    }
    if (format === 'typed' || !confirmScan) return send(alertWrongCode)
    const question = { confirmTitle: t('Postal.ConfirmPickupTitle'), confirmText: t('Postal.ConfirmPickupMessage') }
    const isConfirmed = await $confirm(question)
    // True sends and false closes the scanner; any other answer leaves it open for another scan.
    if (isConfirmed) await send(alertWrongQrCode)
    else if (isConfirmed === false) close()
  }

  // The flag covers the question as well as the request, and is cleared after a failure too.
  // `useParcelActions` reads it to keep a push from replacing the page meanwhile.
  function codeRead(code: ScannedCode) {
    isHandlingCode.value = true
    return handleCode(code).finally(() => (isHandlingCode.value = false))
  }

  return reactive({ isScanning, isHandlingCode, pickUp, codeRead })
}
