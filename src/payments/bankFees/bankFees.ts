/*
 * Reads a community's bank fees in two steps, the summary first and the list only if the service
 * is in use, and turns a fee's raw fields into a status and a household name.
 */
import { joinTexts } from '@/base/data'
import { dueTimeOf } from '@/base/dates'
import {
  bankFeeQueryCommunityBankFeeList,
  bankFeeQueryCommunityBankFeeMain,
  type BankFee,
  type BankFeeMain,
} from '@/backend/endpoints/bills'
import { listFrom } from '@/backend/http'
import { billStatus } from '../billStatus'

/**
 * The flags arrive as numbers or as text, so 1 and '1' both count as yes.
 */
const isYes = (flag: number | string) => Number(flag) === 1

/** `main` is null if the community doesn't use the service. */
export async function readBankFees(comId: string) {
  const main = (await bankFeeQueryCommunityBankFeeMain(comId)).Data
  if (!main || !isYes(main.is_mm_fee)) return { main: null, fees: [] }
  return { main, fees: listFrom(await bankFeeQueryCommunityBankFeeList(comId)) }
}

export const feeStatus = ({ is_payment, due_date }: Pick<BankFee, 'is_payment' | 'due_date'>, now: number) =>
  billStatus({ isPaid: isYes(is_payment), dueAt: dueTimeOf(due_date) }, now)

export const feeHousehold = (main: BankFeeMain, fee: BankFee) => joinTexts([main.community, fee.tablet_note])
