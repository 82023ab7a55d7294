import { loadCommunityList } from '@/backend/community/communityList'
import { validSerialSnLogin } from '@/backend/endpoints/households'
import { dataOf, descriptionOf, isRefusal, unlessRefused, writeOnce } from '@/backend/http'
import { $alert, $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import type { ErrorHandlers } from '@/shell/page/useAction'
import { isAmong, readHouseholds } from './phoneHouseholds'
import { t } from './texts'

export const serialErrorCodes = { wrong: 400017, expired: 400018, alreadyOnPhone: 400019, noMemberRights: 400020 }

/** The serial that was sent last, and the phone's households from before. The stored profile could be outdated. */
let sent: { serial: string; before: Awaited<ReturnType<typeof readHouseholds>> } | undefined

async function activate(serial: string) {
  sent = { serial, before: (await unlessRefused(readHouseholds())) || [] }
  return dataOf(await validSerialSnLogin(serial))
}

/** After a lost response, a household that the phone didn't have before is the serial's. */
async function findActivated(serial: string) {
  if (sent?.serial !== serial) return false
  const { before } = sent
  const added = (await readHouseholds()).find((household) => !isAmong(before, household))
  return added ? { ComId: added.com_id, Community: added.community, TabletNote: added.tablet_note } : false
}

const activateOnce = writeOnce(activate, findActivated)

/** Activates the serial's household on this phone, and starts reloading the community list. */
export async function activateBySerial(serial: string) {
  const household = await activateOnce(serial)
  loadCommunityList().catch(() => undefined)
  return household
}

/** The error messages of `activateBySerial`, for `useAction`. */
export const activationErrors: ErrorHandlers = {
  [serialErrorCodes.alreadyOnPhone](error) {
    const tabletNote = descriptionOf(error)
    $alert(t('SerialOpenTablet.RepeatOpen', { tabletNote }))
  },
  [serialErrorCodes.noMemberRights]: () =>
    $alert({ alertTitle: t('SerialOpenTablet.OpenFailTitle'), alertText: t('SerialOpenTablet.OpenFailSeniorClub') }),
  default: (error) => (isRefusal(error) ? $alert(t('General.ValidFail')) : $disconnectionShowToast()),
}
