/*
 * Looks up the household behind a serial and hands its names to the acceptInvite page, after the
 * transition of main has ended.
 */
import { errorCode } from '@/backend/http'
import { wantsRetry } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { whileOpening } from '@/shell/router/closing'
import { openPage, transitionEnded } from '@/shell/router/views'
import { createNewInviteFamily } from '../householdPopups'
import { householdOf, serialErrorCodes } from '../serialActivation'

/** Checks the serial of an invitation link, and opens the page that accepts it. */
export const checkSerialNum = (serialNum: string) => whileOpening(openInvitation(serialNum))

async function openInvitation(serialNum: string) {
  try {
    const { Community, TabletNote } = await whileWaiting(householdOf(serialNum))
    await transitionEnded('main')
    await openPage('acceptInvite', { serialNum, community: Community, tablet: TabletNote }, { inPlace: true })
  } catch (error) {
    const code = errorCode(error)
    // Asking again can't mend a wrong or expired serial, so only other failures offer a retry,
    // which repeats the whole lookup.
    if (code === serialErrorCodes.wrong || code === serialErrorCodes.expired) createNewInviteFamily()
    else if (await wantsRetry()) await openInvitation(serialNum)
  }
}
