import { listOf } from '@/base/data'
import { loadCommunityList, storedProfile } from '@/backend/community/communityList'
import { validSerialSnLogin } from '@/backend/endpoints/households'
import { dataOf, isRefusal, writeOnce } from '@/backend/http'
import { $alert, $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import type { ErrorHandlers } from '@/shell/page/useAction'
import { isAmong, readHouseholds } from './phoneHouseholds'
import { t } from './texts'

export const serialErrorCodes = { wrong: 400017, expired: 400018, alreadyOnPhone: 400019, noMemberRights: 400020 }

/** The serial that was sent last, and the profile from before. */
let sent: { serial: string; profile: ReturnType<typeof storedProfile> } | undefined

async function activate(serial: string) {
  sent = { serial, profile: storedProfile() }
  return dataOf(await validSerialSnLogin(serial))
}

/** After a lost response, a household that the phone didn't have before is the serial's. */
async function findActivated(serial: string) {
  if (sent?.serial !== serial || !sent.profile) return false
  const before = listOf(sent.profile.plist)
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
    const tabletNote = (isRefusal(error) && error.data.ErrorMessage?.Description) || ''
    $alert(t('SerialOpenTablet.RepeatOpen', { tabletNote }))
  },
  [serialErrorCodes.noMemberRights]: () =>
    $alert({ alertTitle: t('SerialOpenTablet.OpenFailTitle'), alertText: t('SerialOpenTablet.OpenFailSeniorClub') }),
  default: (error) => (isRefusal(error) ? $alert(t('General.ValidFail')) : $disconnectionShowToast()),
}
