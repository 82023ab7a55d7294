/*
 * Describes how each payment way is presented: its icon and label in the list of ways and, if it
 * has a page of its own, that page's title, copyable values, introduction and notes. Labels and
 * titles are stored as text keys, while introductions and notes are functions, since they look up
 * their texts when called and some depend on the bill or the fee. Whether a way is offered at all
 * is decided by `offeredWays` and the host's rules, not here.
 */
import BuildingBank from '~icons/tabler/building-bank'
import BuildingStore from '~icons/tabler/building-store'
import CreditCard from '~icons/tabler/credit-card'
import DeviceMobile from '~icons/tabler/device-mobile'
import { EnvConfig } from '@/base/env'
import type { KeyOf } from '@/i18n/messages'
import { openWebPage } from '@/shell/webPages'
import type { Icon } from '@/ui/icons'
import { note, withLink, type Note } from '../parts/note'
import { t, tList } from '../texts'
import type { Bill, WayKind } from './bill'

type Text = KeyOf<typeof t>

interface PayWay {
  icon: Icon
  /** In the list of ways. */
  label: Text
  /** What its own page says; null if it has none. */
  page: {
    title: Text
    copyable: ('bank' | 'account')[]
    /** Below the barcodes or the account. */
    introduction: (bill: Bill) => Note
    /**
     * A fee of 0 leaves out the fee note of the store and ATM pages. The wallet and bank app pages
     * ignore the fee.
     */
    notes: (handlingFee: number) => Note[]
  } | null
}

/**
 * Puts the warning about a changing account after the text on its use. Without such a text the
 * separator is dropped too, but the first part stays in the list, so the warning keeps index 2.
 */
function accountNote({ isDynamicAccount }: Bill, use = ''): Note {
  const [separator = '', start = '', warning = ''] = tList('BillMode.TransferNote')
  return isDynamicAccount ? note([use && use + separator, start, warning], 2) : note(use)
}

const openPlusPayInstructions = () => openWebPage(`${EnvConfig.PlusPayUrl}Instructions/Member`)

/**
 * Typed by WayKind, so a new kind doesn't compile until it has an entry. A card has no page
 * because the detail page itself asks for consent and opens the bank's address.
 */
export const payWays: Record<WayKind, PayWay> = {
  card: { icon: CreditCard, label: 'BillDetail.PaymentMode.Card', page: null },
  store: {
    icon: BuildingStore,
    label: 'BillDetail.PaymentMode.Store',
    page: {
      title: 'BillMode.Title.Store',
      copyable: [],
      introduction: () => note(t('BillMode.BarcodeNote'), 0),
      notes: (handlingFee) => [
        note(t('BillMode.BarcodeNoteText2')),
        ...(handlingFee ? [note(t('BillMode.BarcodeNoteHandlingFeeText', { handlingFee }))] : []),
        note(t('BillMode.BarcodeNoteText3')),
      ],
    },
  },
  atm: {
    icon: BuildingBank,
    label: 'BillDetail.PaymentMode.Atm',
    page: {
      title: 'BillMode.Title.Atm',
      copyable: ['bank', 'account'],
      introduction: accountNote,
      notes: (handlingFee) => [
        note(t('BillMode.AtmNoteText1')),
        ...(handlingFee ? [note(t('BillMode.AtmNoteHandlingFeeText', { handlingFee }))] : []),
        note(t('BillMode.AtmNoteText2')),
        note(t('BillMode.AtmNoteText3')),
        note(t('BillMode.AtmNoteText4')),
      ],
    },
  },
  wallet: {
    icon: 'icon-wallet',
    label: 'BillDetail.PaymentMode.Wallet',
    page: {
      title: 'BillMode.Title.Wallet',
      copyable: ['account'],
      introduction: (bill) => accountNote(bill, t('BillMode.AtmNote')),
      notes: () => [
        note(tList('BillMode.PlusPayNoteText1'), 1, 3, 5),
        note(t('BillMode.PlusPayNoteText4')),
        note(t('BillMode.PlusPayNoteText2')),
        withLink(tList('BillMode.PlusPayNoteText3'), 0, openPlusPayInstructions),
      ],
    },
  },
  bankApp: {
    icon: DeviceMobile,
    label: 'BillDetail.PaymentMode.BankApp',
    page: {
      title: 'BillMode.Title.BankApp',
      copyable: [],
      introduction: (bill) => accountNote(bill, t('BillMode.EsunAppNote')),
      notes: () => [
        note(t('BillMode.EsunAppNoteText1'), 0),
        note(tList('BillMode.EsunAppNoteText2'), 1),
        note(t('BillMode.EsunAppNoteText3')),
        note(t('BillMode.EsunAppNoteText4'), 0),
        note(tList('BillMode.EsunAppNoteText5'), 1),
      ],
    },
  },
}
