import { joinTexts } from '@/base/data'
import {
  bankFeeQueryCommunityBankFeeList,
  bankFeeQueryCommunityBankFeeMain,
  type BankFee,
  type BankFeeMain,
} from '@/backend/endpoints/bills'
import { listFrom, requireSuccess } from '@/backend/http'
import { deadlineOf } from '../deadline'

const isYes = (flag: number | string) => Number(flag) === 1

/** `main` is null if the community doesn't use the service. */
export async function readBankFees(comId: string) {
  const main = requireSuccess(await bankFeeQueryCommunityBankFeeMain(comId))
  if (!main || !isYes(main.is_mm_fee)) return { main: null, fees: [] }
  return { main, fees: listFrom(await bankFeeQueryCommunityBankFeeList(comId)) }
}

export function feeStatus({ is_payment, due_date }: Pick<BankFee, 'is_payment' | 'due_date'>, now: number) {
  if (isYes(is_payment)) return 'paid'
  return now > deadlineOf(due_date) ? 'overdue' : 'not-overdue'
}

export const feeHousehold = (main: BankFeeMain, fee: BankFee) => joinTexts([main.community, fee.tablet_note])
