import { $setLocalStorage, readStored } from '@/base/storage'
import { loadAddedCommunities } from '@/backend/community/communityList'
import { validSerialSnLogin, validSerialSnLoginCheckTablet } from '@/backend/endpoints/households'
import { askHost, dataOf, descriptionOf, isRefusal, rethrow } from '@/backend/http'
import { notStored, writeOnce } from '@/backend/writeOnce'
import { $alert, $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import type { ErrorHandlers } from '@/shell/page/useAction'
import { readHouseholdsNow } from './phoneHouseholds'
import { t } from './texts'

export const serialErrorCodes = { wrong: 400017, expired: 400018, alreadyOnPhone: 400019, noMemberRights: 400020 }

interface Household {
  Community: string
  TabletNote: string
}

/**
 * The households of the serials whose activation has no answer yet. The host names them only until they are activated, so
 * they are stored: the app may end before the answer comes.
 */
const namedKey = 'unansweredActivations'
const named = new Map(Object.entries(readStored<Record<string, Household>>(namedKey) ?? {}))
const storeNamed = () => $setLocalStorage(namedKey, JSON.stringify(Object.fromEntries(named)))

function forgetNamed(serial: string) {
  named.delete(serial)
  storeNamed()
}

/** After a lost response, the phone's households tell. */
async function findActivated(serial: string) {
  const wanted = named.get(serial)
  const found = (await readHouseholdsNow()).find(
    ({ community, tablet_note }) => community === wanted?.Community && tablet_note === wanted.TabletNote,
  )
  return found ? { ComId: found.com_id, Community: found.community, TabletNote: found.tablet_note } : false
}

/** The household that this phone has opened with the serial, if the app ended before the answer came. */
const findUnanswered = async (serial: string) => named.has(serial) && findActivated(serial)

/** The household that the serial opens, or has just opened on this phone. */
export const householdOf = (serial: string) =>
  askHost(validSerialSnLoginCheckTablet(serial).then(dataOf), {
    yes: (household) => household,
    no: async (refusal) => (await findUnanswered(serial)) || rethrow(refusal),
    unknown: rethrow,
  })

async function activate(serial: string) {
  const activated = await askHost(validSerialSnLoginCheckTablet(serial).then(dataOf), {
    yes(household) {
      named.set(serial, household)
      storeNamed()
      return false as const
    },
    no: () => findUnanswered(serial), // without one, the activation tells why
    unknown(cause) {
      throw new Error('The serial could not be looked up', { cause }) // so nothing was activated
    },
  })
  return activated || dataOf(await validSerialSnLogin(serial))
}

const activateOnce = writeOnce(notStored, activate, findActivated)

/** Activates the serial's household on this phone, and starts reloading the community list. */
export async function activateBySerial(serial: string) {
  const household = await activateOnce(serial).catch((failure: unknown) => {
    if (isRefusal(failure)) forgetNamed(serial)
    throw failure
  })
  forgetNamed(serial)
  loadAddedCommunities().catch(() => undefined)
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
