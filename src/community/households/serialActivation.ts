import { loadCommunityList } from '@/backend/community/communityList'
import { validSerialSnLogin } from '@/backend/endpoints/households'
import { dataOf, LostWrite, isRefusal } from '@/backend/http'
import { $alert, $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import type { ErrorHandlers } from '@/shell/page/useAction'
import { t } from './texts'

export const serialErrorCodes = { wrong: 400017, expired: 400018, alreadyOnPhone: 400019, noMemberRights: 400020 }

const reloadCommunities = () => void loadCommunityList().catch(() => undefined)

/** Activates the serial's household on this phone, and starts reloading the community list. */
export async function activateBySerial(serial: string) {
  try {
    const household = dataOf(await validSerialSnLogin(serial))
    reloadCommunities()
    return household
  } catch (error) {
    // If only the response was lost, the serial is spent and the household is on this phone.
    if (error instanceof LostWrite) reloadCommunities()
    throw error
  }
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
