/*
 * Builds the texts that go with a bill: the message for sharing it, the notes for the list and the
 * detail page, and the fact about its mark.
 */
import { launchLink } from '@/base/launchLink'
import { note } from '../parts/note'
import { t, tList } from '../texts'
import type { Bill } from './bill'

/**
 * A settled or overpaid bill, with 0 or less owed, gets the paid text with the amount paid.
 */
export function shareText(bill: Bill, pageCode: string) {
  const text =
    bill.owed > 0
      ? t('BillDetail.ShareUnPaidText', { billBulkName: bill.title, billDiffAmount: bill.owed })
      : t('BillDetail.SharePaidText', { billBulkName: bill.title, billActualAmount: bill.paid })
  // The page code has to go with the id, which both hosts may use.
  return text + launchLink(pageCode, { id: bill.id })
}

export const listNotes = () => [
  note(tList('BillList.NoteText1'), 1),
  note(tList('BillList.NoteText2'), 0, 2),
  note(t('BillList.NoteText3')),
]

/**
 * The third note depends on the bill; the standard host's bills have it in every case, as `read`
 * sets their flag to true.
 */
export const detailNotes = (bill: Bill) => [
  note(tList('BillDetail.V3NoteText1'), 1),
  note(tList('BillDetail.V3NoteText2'), 0, 2),
  ...(bill.isDynamicAccount ? [note(tList('BillDetail.V3NoteText3'), 1, 3)] : []),
  note(t('BillDetail.V3NoteText4')),
]

/** Somebody at home may have paid it, which the host doesn't list for days. */
export const markFact = ({ isMarked }: Bill) => ({
  label: t('BillDetail.MarkPaid'),
  value: t(isMarked ? 'General.Yes' : 'General.No'),
})
