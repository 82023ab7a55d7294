import { EnvConfig } from '@/base/env'
import { openInSystem } from '@/device/openAddress'

const accountsByCategory = new Map([
  [5, EnvConfig.LineAccountOfCategory5],
  [199, EnvConfig.LineAccountOfCategory199],
])

/** Opens the add-friend page of the LINE account that answers a main category, or of the general one. */
export function goLineAdd(category = 0) {
  const account = accountsByCategory.get(category) ?? EnvConfig.LineAccount
  openInSystem(EnvConfig.LineAddFriendUrl + encodeURIComponent(account))
}
