import { t } from '@/i18n/messages'
import { element } from './element'
import { openModal } from './modal'
import { ownPlugin } from '../platform'

interface SpinnerPlugin {
  show(options: { label: string }): Promise<void>
  hide(): Promise<void>
}

let close = () => {}

const Spinner = ownPlugin<SpinnerPlugin>('Spinner', {
  show({ label }) {
    close()
    const sign = element('div', { class: 'device-spinner-sign', role: 'status', 'aria-label': label })
    close = openModal(element('dialog', { class: 'device-spinner', 'aria-label': label }, [sign]), () => {})
  },
  hide() {
    close()
  },
})

/** Shows a spinner that blocks all touches until `hideSpinner`. */
export const showSpinner = () => void Spinner.show({ label: t('General.Loading') })
export const hideSpinner = () => void Spinner.hide()
