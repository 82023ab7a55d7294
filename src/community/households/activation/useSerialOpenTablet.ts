/*
 * Activates a household by a typed serial in two steps: `check` cleans the input and looks the
 * serial up, and `confirm` activates it once the sheet has named the household. A demo serial
 * skips the lookup and the sheet. A first household leads away from the page and on to the
 * notification check; a later one brings the offer of a home community before the page closes.
 */
import { ref, shallowRef } from 'vue'
import { $sleep } from '@/base/data'
import { EnvConfig } from '@/base/env'
import { useAppStore } from '@/backend/store/appStore'
import { offerHomeCommunity } from '@/navigation/flows/homeCommunity'
import { $alert, $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { keepDraft } from '@/shell/forms/keepDraft'
import { useAction } from '@/shell/page/useAction'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { serviceScreenClose } from '@/shell/router/screens'
import { goHome, openPage, transitionEnded } from '@/shell/router/views'
import { activateBySerial, activationErrors, householdOf, serialErrorCodes } from '../serialActivation'
import { t } from './texts'

const serialLength = 8

/**
 * ' ab12 cd345' becomes 'AB12CD34': spaces go first, so they don't use up any of the eight
 * characters.
 */
export const cleanSerial = (text: string) => text.replace(/\s/g, '').toUpperCase().slice(0, serialLength)

const isDemoSerial = (serial: string) => [EnvConfig.DemoSerial, EnvConfig.DemoSerial.repeat(2)].includes(serial)

export function useSerialOpenTablet() {
  const store = useAppStore()
  const { state: serialNumber } = keepDraft('serialActivation', () => ref(''))
  /** The serial that the sheet asks about, and the household that it opens. */
  const checked = shallowRef({ serial: '', tabletNote: '' })
  const isConfirming = ref(false)
  const { isInFront, view } = usePageEvents({ pageBeforeOut: () => (isConfirming.value = false) })

  const leave = () => (view.value === 'serviceScreen' ? serviceScreenClose() : goHome())

  /** The page says that the household is open, and offers to test the pushes. */
  async function welcome(tabletNote: string) {
    leave()
    await transitionEnded('main')
    void openPage('notificationCheck', {}, { query: { tabletNote } })
  }

  async function activate(serial: string) {
    // Read before the request, so that a change to `comInfo` during the activation can't make a
    // first household look like a later one.
    const isFirstHousehold = !store.comInfo?.length
    const { ComId, TabletNote } = await activateBySerial(serial)
    // Reached only on success; after a failure the typed serial stays for another try.
    serialNumber.value = ''
    if (isFirstHousehold) return () => welcome(TabletNote)
    return async () => {
      void offerHomeCommunity(ComId, TabletNote)
      await $sleep(1000)
      // The user may have moved on during the second of waiting, and then nothing must be closed.
      if (isInFront.value) leave()
    }
  }

  async function lookUp(serial: string) {
    const { TabletNote } = await householdOf(serial)
    checked.value = { serial, tabletNote: TabletNote }
    return () => (isConfirming.value = true)
  }

  const activation = useAction(activate, { spinner: true, errors: activationErrors })
  const preCheck = useAction(lookUp, {
    spinner: true,
    busy: activation.busy,
    errors: {
      [serialErrorCodes.wrong]: () => $alert(t('SerialOpenTablet.SerialNumberCodeError')),
      [serialErrorCodes.expired]: () => $alert(t('SerialOpenTablet.SerialNumberNoSn')),
    },
  })

  async function check() {
    const serial = cleanSerial(serialNumber.value)
    if (activation.busy.value) return
    if (!store.onLineType) return $disconnectionShowToast()
    if (!serial) return $alert(t('SerialOpenTablet.NoSerialNumber'))
    // Must precede the length check, which would turn away a demo serial of fewer than eight
    // characters.
    if (isDemoSerial(serial)) return activation.run(serial)
    if (serial.length < serialLength) return $alert(t('SerialOpenTablet.SerialNumberFormatError'))
    return preCheck.run(serial)
  }

  async function confirm() {
    // Lowering the flag before the activation makes a second tap return here. The serial comes
    // from `checked`, so the household activated is the one shown, even if the field has changed
    // since.
    if (!isConfirming.value) return
    isConfirming.value = false
    await activation.run(checked.value.serial)
  }

  return { serialNumber, checked, isConfirming, check, confirm }
}
