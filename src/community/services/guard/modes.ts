import Moon from '~icons/tabler/moon'
import HomeShield from '~icons/tabler/home-shield'
import Walk from '~icons/tabler/walk'
import { tabletGuardStatus, type GuardMode } from '@/backend/endpoints/households'
import { dataOf } from '@/backend/http'
import type { PhoneHousehold } from '../../households/phoneHouseholds'
import { t } from './texts'

/** Without a push, the family may change the mode at the indoor unit, and the guard may close the alarms. */
export const timeToReadAgain = 15_000

/** The armed modes; 0 is off. */
export const security = {
  1: { name: 'Guard.AtHome', icon: HomeShield, record: 'GuardRecord.TurnOnAtHome' },
  2: { name: 'Guard.Outside', icon: Walk, record: 'GuardRecord.TurnOnOutside' },
  3: { name: 'Guard.Sleep', icon: Moon, record: 'GuardRecord.TurnOnSleep' },
} as const

export type ArmedMode = keyof typeof security
export const armedModes = [1, 2, 3] as const

const isMode = (value: unknown): value is GuardMode => [0, ...armedModes].some((mode) => mode === value)

export const modeName = (mode: ArmedMode) => t('Guard.DisplayGuardType', { guardName: t(security[mode].name) })

/** What a log entry did; empty for a mode that the app doesn't know. */
export const changeText = (mode: unknown) =>
  isMode(mode) ? t(mode ? security[mode].record : 'GuardRecord.TurnOffGuard') : ''

/** Rejects for an unknown mode, which must not show as armed or as off. */
export async function readGuardMode({ comId, tabletId }: PhoneHousehold) {
  const { Mode } = dataOf(await tabletGuardStatus({ ComId: comId, TabletId: tabletId }))
  if (!isMode(Mode)) throw new Error('The guard mode is unknown')
  return Mode
}

/** The mode that a tap on a switch asks for, and the question that confirms it. */
export function modeChange(active: GuardMode, tapped: ArmedMode) {
  const guardName = t(security[tapped].name)
  const kind = !active ? 'TurnOn' : active === tapped ? 'TurnOff' : 'Change'
  const names = { guardNameBefore: active ? t(security[active].name) : '', guardNameAfter: guardName }
  const mode: GuardMode = active === tapped ? 0 : tapped
  return {
    mode,
    confirmTitle: t(`Guard.${kind}GuardAlertTitle`, { guardName }),
    confirmText: t(`Guard.${kind}GuardAlertText`, names),
  }
}
