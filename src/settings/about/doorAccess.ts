/*
 * Opens a community's door for a code that names the community. The households kept in storage are
 * narrowed down to that community, the user picks one if there are several, and its TabletId goes
 * to the lock together with the whole code.
 */
import { listOf } from '@/base/data'
import { readStored } from '@/base/storage'
import { electricLock } from '@/backend/endpoints/facilities'
import type { Id } from '@/backend/http'
import { pickFromList } from '@/device/dialogs/pickers'
import { $alert } from '@/shell/dialogs/dialogs'
import { isJoinedCommunity } from '@/shell/router/guards'
import { t } from './texts'

interface Household {
  /** The community's id. */
  Id: Id
  TabletId: Id
  TabletNote: string
}

export const isDoorCode = (text: string) => text.startsWith('edge-')

async function chooseHousehold(households: Household[]) {
  if (households.length === 1) return households[0]
  const picked = await pickFromList({
    title: t('AppInfo.ChooseHousehold'),
    items: households.map(({ TabletId, TabletNote }) => ({ value: String(TabletId), text: TabletNote })),
    selected: String(households[0]?.TabletId),
    done: t('General.Choose'),
  })
  // Ids are compared as text because the picker's values are strings. Without a match the result
  // is undefined, and openDoor then sends nothing.
  return households.find(({ TabletId }) => String(TabletId) === picked)
}

/** Asks the lock to open for a code "edge-<community id>-…". The door itself shows the result, so no message follows. */
export async function openDoor(Qrcode: string) {
  const communityId = /^edge-(\d+)-/.exec(Qrcode)?.[1] ?? ''
  const households = listOf(readStored<Household[]>('communityInfo')).filter(({ Id }) => String(Id) === communityId)
  if (!isJoinedCommunity(communityId) || !households.length) return $alert(t('AppInfo.NotJoined'))
  const household = await chooseHousehold(households)
  // A failed request is swallowed here, so callers can't tell it from a successful one.
  if (household) await electricLock({ Qrcode, TabletId: household.TabletId }).catch(() => undefined)
}
