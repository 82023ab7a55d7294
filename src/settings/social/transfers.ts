import Apple from '~icons/tabler/brand-apple'
import Facebook from '~icons/tabler/brand-facebook'
import Google from '~icons/tabler/brand-google'
import { $findTargetValueInData, listOf } from '@/base/data'
import type { TransferRecord } from '@/backend/endpoints/memberAccounts'
import zhTW from './zhTW.json'

/** `type` identifies the provider in a link, `typeName` in a transfer. */
export const providers = {
  Google: { type: 1, typeName: 'Google', icon: Google },
  Facebook: { type: 2, typeName: 'FaceBook', icon: Facebook },
  Apple: { type: 4, typeName: 'Apple', icon: Apple },
}

const statusesIn = (data: unknown) => $findTargetValueInData(data, 'TransferStatus')

export const hasFailedStep = (records: TransferRecord[]) => statusesIn(records).includes(-1)
export const hasOpenStep = (data: unknown) => statusesIn(data).some((status) => status === 0 || status === -1)

/** The two groups of a transfer, which the server names in Chinese. A group without steps isn't complete. */
export const groupsOf = ({ TransferData }: TransferRecord) =>
  (['Priority', 'Other'] as const).map((name) => {
    const group = listOf(TransferData).find((entry) => entry.TransferTitleName === zhTW.DataTransferProgress[name])
    const steps = listOf(group?.TransferDataList)
    return { name, steps, isComplete: steps.length > 0 && !hasOpenStep(steps) }
  })

/** One card for each known provider that has a transfer. */
export const cardsOf = (records: TransferRecord[]) =>
  Object.entries(providers).flatMap(([title, { typeName, icon }]) => {
    const record = records.find((entry) => entry.ServiceAccountTypeName === typeName)
    return record ? [{ title, icon, record }] : []
  })
