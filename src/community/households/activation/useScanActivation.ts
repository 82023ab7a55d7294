import { computed, ref, shallowRef } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { listOf } from '@/base/data'
import { validScanValidMobile } from '@/backend/endpoints/households'
import { LostWrite } from '@/backend/http'
import type { RestorableHousehold } from '@/backend/records/households'
import { useAppStore } from '@/backend/store/appStore'
import { playHaptic } from '@/device/haptics'
import { openExternalLink } from '@/navigation/browser/outsideLinks'
import { $alert, $disconnectionShowToast, $errorAlert } from '@/shell/dialogs/dialogs'
import { findCommunity } from '@/shell/dialogs/invitations'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import { useAction } from '@/shell/page/useAction'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { householdIds, useHouseholdChoice } from '../householdChoice'
import { readHouseholdsNow } from '../phoneHouseholds'
import { isShareable } from '../restorable'
import { classifyScan } from './scanResult'
import { t } from './texts'

type Step = 'intro' | 'scanner' | 'choice' | 'result'

const scanFailures = {
  oldApp: 'Barcode.ScanResultFail1',
  deviceCode: 'Barcode.ScanResultFail2',
  unknown: 'Barcode.ScanResultFail3',
} as const

/** Resolves to what the other phone had already. */
const activateOn = async (openCode: string, rows: RestorableHousehold[]) =>
  listOf((await validScanValidMobile({ openCode, tabletInfo: rows.map(householdIds) })).Data?.tabletInfo)

/** Activates this phone's households on another phone: scan its QR code, choose the households, see the result. */
export function useScanActivation() {
  const store = useAppStore()
  const page = usePageNavigation()
  const step = ref<Step>()
  /** The code of the scanned phone. */
  let openCode = ''
  const households = shallowRef<RestorableHousehold[]>([])
  const { communities, chosen, selection } = useHouseholdChoice(households)
  /** The chosen households that the other phone had already. */
  const repeatTablet = shallowRef<RestorableHousehold[]>([])

  /** The `opened` model of a step's modal. A modal that closes for the next step doesn't end the flow. */
  const opened = (own: Step) =>
    computed({
      get: () => step.value === own,
      set(isOpen) {
        if (!isOpen && step.value === own) step.value = undefined
      },
    })

  async function showIntro() {
    const hasCommunity = await findCommunity(showIntro)
    if (hasCommunity === false) $alert(t('Barcode.UnOpenAlertText'))
    if (!hasCommunity) return
    step.value = 'intro'
    void $firebaseLogEvent('戶別開通', '同戶開通_button_掃描開通')
  }

  /** Counts the scanner's starts, so that a slow response can't offer the phone of an earlier scan. */
  let scans = 0

  function startScanner() {
    scans++
    step.value = store.onLineType ? 'scanner' : undefined
    if (!store.onLineType) $disconnectionShowToast()
  }

  async function offerHouseholds(code: string) {
    const scan = scans
    const rows = await readHouseholdsNow().catch(() => null)
    if (scan !== scans || step.value !== 'scanner') return
    playHaptic(rows ? 'success' : 'fail')
    step.value = rows ? 'choice' : undefined
    if (!rows) return void $errorAlert(startScanner)
    openCode = code
    households.value = rows.filter(isShareable)
    chosen.value = []
  }

  async function onRead({ text }: { text: string }) {
    const result = classifyScan(text)
    if (result.kind === 'openCode') return offerHouseholds(text)
    step.value = undefined
    if (result.kind === 'charger') {
      page.open('chargingStation', {}, { query: { connectorSn: result.connectorSn } })
    } else if (result.kind === 'link') {
      const confirmText = `${t('Barcode.ScanResultConfirmTitle')} ${text}\n${t('General.OpenExternalBrowserConfirmText')}`
      void openExternalLink(text, { confirmText })
    } else {
      playHaptic('fail')
      $alert(t(scanFailures[result.kind]))
    }
  }

  async function activate() {
    const sent = selection.value
    if (step.value !== 'choice' || !sent.length) return // the button still takes taps while the popup slides away
    const repeats = await activateOn(openCode, sent).catch(async (error: unknown) => {
      if (!(error instanceof LostWrite)) throw error
      await activateOn(openCode, sent) // does no harm, but now counts all of them as known
      return []
    })
    const known = repeats.map(({ comId, tabletId }) => `${comId}/${tabletId}`)
    repeatTablet.value = sent.filter(({ com_id, tablet_id }) => known.includes(`${com_id}/${tablet_id}`))
    playHaptic('success')
    step.value = 'result'
  }

  function onFailure() {
    step.value = undefined
    $alert(t('Barcode.OpenTabletFail'))
  }

  const unknown = () => reloadToCheck(t('Barcode.OpenTabletUnconfirmed'))
  const { run: submit } = useAction(activate, { spinner: true, errors: { unknown, default: onFailure } })

  return { opened, showIntro, startScanner, onRead, communities, chosen, submit, repeatTablet }
}
