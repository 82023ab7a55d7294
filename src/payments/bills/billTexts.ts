import { EnvConfig } from '@/base/env'
import { launchLink } from '@/base/launchLink'
import { openWebPage } from '@/shell/webPages'
import { note, withLink, type Note } from '../parts/note'
import { t, tList } from '../texts'
import type { Bill, WayKind } from './bill'

export function shareText(bill: Bill, pageCode: string) {
  const text =
    bill.owed > 0
      ? t('BillDetail.ShareUnPaidText', { billBulkName: bill.title, billDiffAmount: bill.owed })
      : t('BillDetail.SharePaidText', { billBulkName: bill.title, billActualAmount: bill.paid })
  return text + launchLink(pageCode, { id: bill.id })
}

export const listNotes = () => [
  note(tList('BillList.NoteText1'), 1),
  note(tList('BillList.NoteText2'), 0, 2),
  note(t('BillList.NoteText3')),
]

export const detailNotes = (bill: Bill) => [
  note(tList('BillDetail.V3NoteText1'), 1),
  note(tList('BillDetail.V3NoteText2'), 0, 2),
  ...(bill.isDynamicAccount ? [note(tList('BillDetail.V3NoteText3'), 1, 3)] : []),
  note(t('BillDetail.V3NoteText4')),
]

/** The ways that have a page of their own. */
export type Mode = Exclude<WayKind, 'card'>

/** The line below the bank code and the account. */
export function transferNote(mode: Mode, bill: Bill): Note {
  const [separator = '', start = '', warning = ''] = tList('BillMode.TransferNote')
  if (mode === 'atm') return bill.isDynamicAccount ? note([start, warning], 1) : []
  const intro = t(mode === 'wallet' ? 'BillMode.AtmNote' : 'BillMode.EsunAppNote')
  return bill.isDynamicAccount ? note([intro + separator + start, warning], 1) : note(intro)
}

const openPlusPayInstructions = () => openWebPage(`${EnvConfig.PlusPayUrl}Instructions/Member`)

const notesByMode: Record<Mode, (handlingFee: number) => Note[]> = {
  atm: (handlingFee) => [
    note(t('BillMode.AtmNoteText1')),
    ...(handlingFee ? [note(t('BillMode.AtmNoteHandlingFeeText', { handlingFee }))] : []),
    note(t('BillMode.AtmNoteText2')),
    note(t('BillMode.AtmNoteText3')),
    note(t('BillMode.AtmNoteText4')),
  ],
  store: (handlingFee) => [
    note(t('BillMode.BarcodeNoteText2')),
    ...(handlingFee ? [note(t('BillMode.BarcodeNoteHandlingFeeText', { handlingFee }))] : []),
    note(t('BillMode.BarcodeNoteText3')),
  ],
  wallet: () => [
    note(tList('BillMode.PlusPayNoteText1'), 1, 3, 5),
    note(t('BillMode.PlusPayNoteText4')),
    note(t('BillMode.PlusPayNoteText2')),
    withLink(tList('BillMode.PlusPayNoteText3'), 0, openPlusPayInstructions),
  ],
  bankApp: () => [
    note(t('BillMode.EsunAppNoteText1'), 0),
    note(tList('BillMode.EsunAppNoteText2'), 1),
    note(t('BillMode.EsunAppNoteText3')),
    note(t('BillMode.EsunAppNoteText4'), 0),
    note(tList('BillMode.EsunAppNoteText5'), 1),
  ],
}

export const modeNotes = (mode: Mode, bill: Bill, fee: number) => [
  ...notesByMode[mode](fee),
  ...bill.notices.map((notice) => note(notice)),
]

/** Somebody at home may have paid it, which the host doesn't list for days. */
export const markFact = ({ isMarked }: Bill) => ({
  label: t('BillDetail.MarkPaid'),
  value: t(isMarked ? 'General.Yes' : 'General.No'),
})
