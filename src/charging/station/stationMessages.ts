/*
 * Maps charge states, connector flags and error codes to the alerts of the charging station, as
 * text keys rather than translated text. Other modules look up a `Message` here and can pass it to
 * `tell`, which translates and shows it. The tables are partial: a state or code without an entry
 * has no refusal here, and the caller has to handle that.
 */
import type { ChargingConnectorInfo } from '@/backend/endpoints/charging'
import type { KeyOf } from '@/i18n/messages'
import { alertAndWait } from '@/shell/dialogs/dialogs'
import { t } from '../texts'
import type { ChargeState } from './chargeState'

type Key = KeyOf<typeof t>

/**
 * Without a `text` the alert has a title only, and without a `button` it gets the default of
 * `tell`.
 */
export interface Message {
  title: Key
  text?: Key
  button?: Key
}

/**
 * `values` fill in the text, not the title or the button. The result is that of `alertAndWait`, so
 * a caller can wait for the alert.
 */
export const tell = ({ title, text, button = 'ChargingStation.Confirm2' }: Message, values = {}) =>
  alertAndWait({ alertTitle: t(title), alertText: text && t(text, values), confirmButton: t(button) })

const isCharging: Message = {
  title: 'ChargingStation.AlertMemberInChargingTitle',
  text: 'ChargingStation.AlertMemberInChargingText',
}
/**
 * Differs from `isCharging` only in its button; the scan table uses this one, the private table
 * the other.
 */
export const alreadyCharging: Message = { ...isCharging, button: 'ChargingStation.Confirm1' }

export const notStarted: Message = { title: 'ChargingStation.NotStarted', text: 'ChargingStation.NotStartedText' }

/** Why a member can't scan in this state. */
export const scanRefusals: Partial<Record<ChargeState, Message>> = {
  charging: alreadyCharging,
  stopping: alreadyCharging,
  stopped: alreadyCharging,
  scheduled: {
    title: 'ChargingStation.AlertMemberInScheduleTitle',
    text: 'ChargingStation.AlertMemberInScheduleText',
    button: 'ChargingStation.Confirm1',
  },
  starting: {
    title: 'ChargingStation.WaitingForCharging',
    text: 'ChargingStation.WaitingForChargingDescription',
    button: 'ChargingStation.Confirm1',
  },
  connected: {
    title: 'ChargingStation.AlertMemberInConnectedConnectorTitle',
    text: 'ChargingStation.AlertMemberInConnectedConnectorText2',
    button: 'ChargingStation.Confirm1',
  },
  plugged: {
    title: 'ChargingStation.AlertMemberInConnectedConnectorTitle',
    text: 'ChargingStation.AlertMemberInConnectedConnectorText2',
    button: 'ChargingStation.Confirm1',
  },
}

const otherConnection: Message = {
  title: 'ChargingStation.AlertMemberInConnectedConnectorTitle',
  text: 'ChargingStation.AlertMemberInConnectedConnectorText1',
}

/** Why a member can't connect to a private charger in this state. */
export const privateRefusals: Partial<Record<ChargeState, Message>> = {
  charging: isCharging,
  stopping: isCharging,
  stopped: isCharging,
  connected: otherConnection,
  plugged: otherConnection,
}

/**
 * For a scanned code that the server doesn't know; `checkBeforeConnect` answers a typed one with
 * `unknownCode`.
 */
export const wrongQrCode: Message = {
  title: 'ChargingStation.AlertSnErrorTitle2',
  text: 'ChargingStation.AlertSnErrorText2',
}
export const unknownCode: Message = {
  title: 'ChargingStation.AlertSnErrorTitle3',
  text: 'ChargingStation.AlertSnErrorText3',
}
/**
 * Used before connecting, when the member has no household in the connector's community, and again
 * for error 403002 of a preparation.
 */
export const noHousehold: Message = {
  title: 'ChargingStation.AlertNonTabletTitle',
  text: 'ChargingStation.AlertNonTabletText',
}
export const noRateAlert: Message = {
  title: 'ChargingStation.NoSetRateAlertTitle',
  text: 'ChargingStation.NoSetRateAlertContent',
  button: 'ChargingStation.NoSetRateAlertConfirm',
}

/** Why nobody can use this connector now. */
export function connectorProblem(info: ChargingConnectorInfo): Message | undefined {
  // The order decides when several flags apply: a connector that is both in maintenance and
  // unavailable gives the maintenance alert.
  if (info.IsMaintenance)
    return { title: 'ChargingStation.AlertIsMaintenanceTitle', text: 'ChargingStation.AlertIsMaintenanceText' }
  if (!info.IsAvailableOrPreparing) return { title: 'ChargingStation.AlertConnectorInCharging' }
  if (info.IsExpired)
    return { title: 'ChargingStation.ContractExpiredTitle', text: 'ChargingStation.ContractExpiredText' }
  return undefined
}

/**
 * Error 404009 gives this alert during a preparation, whereas `checkBeforeConnect` turns the same
 * code into `wrongQrCode` or `unknownCode` for a scanned or typed serial.
 */
const noService: Message = {
  title: 'ChargingStation.AlertSnErrorTitle1',
  text: 'ChargingStation.AlertSnErrorText1',
}

/** Error codes of a connector that doesn't prepare a charge for this member. */
export const preparationRefusals: Partial<Record<number, Message>> = {
  400024: noService,
  404009: noService,
  403002: noHousehold,
  400025: { title: 'ChargingStation.AlertPlugInTitle', text: 'ChargingStation.AlertPlugInText' },
  400029: { title: 'ChargingStation.AlertConnectorInCharging' },
  400033: {
    title: 'ChargingStation.AlertMemberInScheduleTitle',
    text: 'ChargingStation.AlertMemberInScheduleText1',
  },
  400034: { title: 'ChargingStation.ScheduleAlreadyExists' },
}
/** Further codes, which do more than show an alert. */
export const preparationCodes = { expired: 400030, unpaid: 400028, alreadyCharging: 400027 }
