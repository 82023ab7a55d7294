/*
 * Asks the back end which functions a community's lockers have, and keeps the answer in local
 * storage to spare repeated requests. There is a single record, so asking about another community
 * replaces it. An answer without a list clears that record, while a failed request leaves it alone
 * and reaches the caller.
 */
import { recordsOf } from '@/base/data'
import { timeOf } from '@/base/dates'
import { parseRecord, storePlain } from '@/base/storage'
import { smartLockerGetCommunityFunctionMenu } from '@/backend/endpoints/smartLockers'

/** What a community's lockers can do. A missing flag is off. */
export interface SmartLockerFunctionMap {
  ApplyStorageRequest?: boolean
  DisplayPickupResult?: boolean
  GenerateQrPermanent?: boolean
  ScanLockerQrToOpen?: boolean
  GenerateQrWithExpiry?: boolean
  ConfirmPickupComplete?: boolean
}

type FunctionList = { MenuName: string; Enable: boolean }[]

interface SmartLockerFunctionMapRecord {
  comId: string
  timestamp: string
  functionList?: FunctionList
  functionMap?: SmartLockerFunctionMap
}

const key = 'SmartLockerCommunityFunctionMap'
const maxAge = 30 * 60_000

/**
 * Names that the interface doesn't list are kept as well. If a name comes twice, the last entry
 * wins.
 */
const toSmartLockerFunctionMap = (list?: FunctionList): SmartLockerFunctionMap =>
  Object.fromEntries(recordsOf(list).map(({ MenuName, Enable }) => [MenuName, Enable]))

/** Caches the last community's flags for 30 minutes. Rejects if the host can't tell: the parcel still lies there. */
export async function getSmartLockerFunctionMap(comId: string): Promise<SmartLockerFunctionMap> {
  const cached = parseRecord<SmartLockerFunctionMapRecord>(localStorage.getItem(key))
  // The age may be exactly 30 minutes. A record without a `functionMap` has it rebuilt from its
  // list.
  if (cached?.comId === comId && Date.now() - timeOf(cached.timestamp) <= maxAge)
    return cached.functionMap ?? toSmartLockerFunctionMap(cached.functionList)
  const answer = (await smartLockerGetCommunityFunctionMenu({ CommunityId: comId })).Data
  const functionList = answer?.CommunityFunctionMenuList
  if (!Array.isArray(functionList)) {
    localStorage.removeItem(key)
    // This isn't stored, so the next call asks again.
    return {}
  }
  const functionMap = toSmartLockerFunctionMap(functionList)
  storePlain(key, { comId, timestamp: new Date().toISOString(), functionList, functionMap })
  return functionMap
}
