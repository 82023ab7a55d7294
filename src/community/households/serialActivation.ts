import { loadCommunityList } from '@/backend/community/communityList'
import { validSerialSnLogin, validSerialSnLoginCheckTablet } from '@/backend/endpoints/households'
import { askHost, dataOf, descriptionOf, isRefusal, rethrow } from '@/backend/http'
import { notStored, writeOnce } from '@/backend/writeOnce'
import { $alert, $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import type { ErrorHandlers } from '@/shell/page/useAction'
import { readHouseholds } from './phoneHouseholds'
import { t } from './texts'

export const serialErrorCodes = { wrong: 400017, expired: 400018, alreadyOnPhone: 400019, noMemberRights: 400020 }

/** The households of the serials that were sent. The host names them only until they are activated. */
const named = new Map<string, { Community: string; TabletNote: string }>()

async function activate(serial: string) {
  await askHost(validSerialSnLoginCheckTablet(serial).then(dataOf), {
    yes: (household) => named.set(serial, household),
    no: () => {}, // the activation tells why
    unknown: rethrow,
  })
  return dataOf(await validSerialSnLogin(serial))
}

/** After a lost response, the phone's households tell. */
async function findActivated(serial: string) {
  const wanted = named.get(serial)
  const found = (await readHouseholds()).find(
    ({ community, tablet_note }) => community === wanted?.Community && tablet_note === wanted.TabletNote,
  )
  return found ? { ComId: found.com_id, Community: found.community, TabletNote: found.tablet_note } : false
}

const activateOnce = writeOnce(notStored, activate, findActivated)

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
