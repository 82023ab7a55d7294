import { joinTexts, listOf, recordsOf } from '@/base/data'
import { formatSerial } from '@/base/formats'
import { postalReceivedPostals, postalUnclaimedPostals, type ParcelRecord } from '@/backend/endpoints/parcels'
import { smartLockerGetTabletStorageInfo, type LockerResult } from '@/backend/endpoints/smartLockers'
import { dataOf } from '@/backend/http'
import { formatPostalNumbers, isInSmartLocker } from '../parcelRules'
import { t } from '../texts'
import type { ParcelHandOver } from './parcelHandOver'

/** "大廳 A - 03號" */
export function placeOf({ SmartLocker }: ParcelRecord) {
  const { Name, Counter } = SmartLocker ?? {}
  return joinTexts([Name, Counter?.Name && `${Counter.Name}${t('Postal.CounterUnit')}`], ' - ')
}

/** "#403 大廳 A - 03號" */
export const lineOf = (parcel: ParcelRecord) => joinTexts([formatSerial(parcel.SerialNum), placeOf(parcel)])

/** The parcels that nobody has collected yet, and whether each is in a locker. */
export async function readUnclaimed(comId: string) {
  const [{ Postals }, { PostalStorageStatusDictionary: states }] = await Promise.all([
    postalUnclaimedPostals({ ComId: comId, Offset: 0, MaxCount: 50 }).then(dataOf),
    smartLockerGetTabletStorageInfo({ CommunityId: comId }).then(dataOf),
  ])
  return listOf(Postals).map((parcel) => ({ ...parcel, isStored: isInSmartLocker(parcel, states?.[parcel.PdId]) }))
}

/** Whether somebody has collected the parcel, from a locker or at the office. */
export async function readIsCollected({ postal, comId }: ParcelHandOver) {
  const latest = dataOf(await postalReceivedPostals({ ComId: comId, Offset: 0, MaxCount: 50 }))
  return listOf(latest.Postals).some(({ PdId }) => PdId === postal.PdId)
}

/** Where the parcels are that a locker hands out together with this one, a line for each. */
export const readStoredParcels = async ({ postal, comId }: ParcelHandOver) =>
  (await readUnclaimed(comId))
    .filter(({ isStored, TabletId }) => isStored && String(TabletId) === String(postal.TabletId))
    .map(lineOf)
    .join('\n')

/** Which compartments a locker has opened, and which not. */
export function describeResult({ Success, Fail }: LockerResult) {
  const describe = (title: string, compartments: LockerResult['Success'], advice: string) => {
    const lines = recordsOf(compartments).map(({ Name, PostalNumberList }) =>
      joinTexts([formatPostalNumbers(listOf(PostalNumberList)), Name]),
    )
    return lines.length ? [[title, ...lines, advice].join('\n')] : []
  }
  return [
    ...describe(t('SmartLockerPostalList.OpenTitle'), Success, t('SmartLockerPostalList.FinishedSubtitle')),
    ...describe(t('SmartLockerPostalList.ErrorTitle'), Fail, t('SmartLockerPostalList.ErrorDescription')),
  ].join('\n\n')
}
