import { errorCode } from '@/backend/http'
import { $errorAlert } from '@/shell/dialogs/dialogs'
import { openPage, transitionEnded } from '@/shell/router/views'
import { createNewInviteFamily } from '../householdPopups'
import { householdOf, serialErrorCodes } from '../serialActivation'

/** Checks the serial of an invitation link, and opens the page that accepts it. */
export async function checkSerialNum(serialNum: string) {
  try {
    const { Community, TabletNote } = await householdOf(serialNum)
    await transitionEnded('main')
    void openPage('acceptInvite', { serialNum, community: Community, tablet: TabletNote }, { inPlace: true })
  } catch (error) {
    const code = errorCode(error)
    if (code === serialErrorCodes.wrong || code === serialErrorCodes.expired) createNewInviteFamily()
    else void $errorAlert()
  }
}
