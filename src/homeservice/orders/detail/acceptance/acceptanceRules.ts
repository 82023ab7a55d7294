/*
 * Turns an acceptance record into two sides ready for display, one for the check before the
 * service and one for the acceptance after it. The items of the forms are flattened into one list
 * per side, sorted by the record's type order, and then mapped to cards. Both lists come from the
 * same forms and go through the same sort, because the after side looks up its counterpart in the
 * before list by position. The order counts are taken from the before list and shared by both
 * sides.
 */
import { listOf } from '@/base/data'
import { formatDate } from '@/base/dates'
import type { Acceptance } from '@/backend/records/orders'
import { t } from './texts'

type Form = Acceptance['AcceptanceFormList'][number]
type Detail = Form['BeforeServiceDetail']
type Item = Detail['ItemList'][number]

/** "none": the staff haven't accepted the item yet. "noService": it couldn't be serviced, so there is nothing to accept. */
type CardResult = 'passed' | 'failed' | 'noService' | 'none'

export interface CheckCard {
  itemType: string
  /** Its name, or its number among the items of this type. */
  itemName: string
  staffName: string
  result: CardResult
  abnormalReason: string
  checks: { isPassed: boolean; content: string; abnormalReason: string }[]
}

export interface AcceptanceSide {
  serviceDate: string
  orderItems: { itemType: string; count: number }[]
  cards: CheckCard[]
  notes: { staffName: string; note: string }[]
  /** Null without such a list. */
  notices: string[] | null
  customerSignUrl: string
  vendorSignUrls: string[]
}

/**
 * Compared as a whole with both kinds of answer; a match drops the row from the card instead of
 * failing it.
 */
const notChecked = '不檢查此項目'

/**
 * A row fails only when its checkbox says '異常' and there is no typed answer. With a typed answer
 * it passes, and the answer is appended to the question after a colon.
 */
const checksOf = (item: Item) =>
  listOf(item.DetailList)
    .filter(({ CheckboxAnswer, InputAnswer }) => CheckboxAnswer !== notChecked && InputAnswer !== notChecked)
    .map(({ Question, CheckboxAnswer, InputAnswer, AbnormalReason }) => ({
      isPassed: CheckboxAnswer !== '異常' || Boolean(InputAnswer),
      content: InputAnswer ? Question + t('General.Colon') + InputAnswer : Question,
      abnormalReason: AbnormalReason,
    }))

interface StaffItem {
  item: Item
  staffName: string
  /** False for an item of a form whose acceptance isn't done yet. */
  isAccepted: boolean
}

/**
 * The staff name is kept once per detail, so each of its items gets a copy before the lists of
 * several forms are merged.
 */
const itemsOf = (detail: Detail, isAccepted = true): StaffItem[] =>
  listOf(detail.ItemList).map((item) => ({ item, staffName: detail.UpdateName, isAccepted }))

/** The cards of a side. Items without a name are numbered within their type. */
const cardsOf = (items: StaffItem[], describe: (entry: StaffItem, place: number) => Partial<CheckCard>) =>
  items.map((entry, place): CheckCard => {
    const { item, staffName } = entry
    // Numbering counts from the first item of the same type, so items of a type need to stand
    // together, which the sort by type does for listed types. Unnamed items of types A, A, B at
    // places 0, 1, 2 become 1, 2, 1. A named item uses up its number too.
    const first = items.findIndex(({ item: { ItemType } }) => ItemType === item.ItemType)
    // The result of `describe` is spread last, so whatever it returns replaces these defaults, and
    // what it leaves out keeps them.
    return {
      itemType: item.ItemType,
      itemName: item.ItemName || String(place - first + 1),
      staffName,
      result: 'none',
      abnormalReason: item.AbnormalReason,
      checks: checksOf(item),
      ...describe(entry, place),
    }
  })

/**
 * A null detail, as for a form without an acceptance, and an empty note both add nothing.
 */
const notesOf = (details: (Detail | null)[]) =>
  details.flatMap((detail) => (detail?.Note ? { staffName: detail.UpdateName, note: detail.Note } : []))

/**
 * Goes by truthiness, so null would count as failed; describeAccepted therefore handles null
 * before it calls this.
 */
const passedOrFailed = (isPassed: unknown) => (isPassed ? 'passed' : 'failed')

/** The two sides of an acceptance record: the check before the service and the acceptance after it. */
export function acceptanceSides(record: Acceptance): Record<'before' | 'after', AcceptanceSide> {
  const forms = listOf(record.AcceptanceFormList)
  // Copied first, because sort works in place and would reorder the record's own list.
  const types = [...listOf(record.OrderAcceptanceItemTypeSort.OrderAcceptanceItemTypeSorts)]
    .sort((a, b) => a.OrderAcceptanceFormItemTypeSort - b.OrderAcceptanceFormItemTypeSort)
    .map(({ OrderAcceptanceItemType }) => OrderAcceptanceItemType)
  // An unknown type is at -1, so it comes first.
  const inOrder = (items: StaffItem[]) =>
    [...items].sort((a, b) => types.indexOf(a.item.ItemType) - types.indexOf(b.item.ItemType))

  const before = inOrder(forms.flatMap(({ BeforeServiceDetail: detail }) => itemsOf(detail)))
  // A form that has no acceptance yet contributes its items from the check before, so that the
  // later forms' items keep the same places as in `before`.
  const after = inOrder(
    forms.flatMap(({ BeforeServiceDetail, AfterServiceDetail }) =>
      AfterServiceDetail ? itemsOf(AfterServiceDetail) : itemsOf(BeforeServiceDetail, false),
    ),
  )

  // Chooses between three cases: not accepted yet, accepted with a verdict, and a null verdict,
  // which means the service didn't take place.
  function describeAccepted({ item, isAccepted }: StaffItem, place: number): Partial<CheckCard> {
    // The checks are those made before the service, so they are cleared here; the result stays at
    // the 'none' of cardsOf.
    if (!isAccepted) return { checks: [] }
    if (item.AcceptancePass !== null) return { result: passedOrFailed(item.AcceptancePass) }
    // The reason is read from the card at the same place before the service. This relies on a form
    // listing the same items in the same order in both details.
    return { result: 'noService', checks: [], abnormalReason: before[place]?.item.AbnormalReason ?? '' }
  }

  // A Set keeps the order of first appearance, so the counts follow the sorted types: items of
  // types A, A, B give A 2 and B 1.
  const shared = {
    serviceDate: formatDate(record.ServiceAt, 'YYYY/MM/DD'),
    orderItems: [...new Set(before.map(({ item }) => item.ItemType))].map((itemType) => ({
      itemType,
      count: before.filter(({ item }) => item.ItemType === itemType).length,
    })),
  }
  // Null notices stay null instead of becoming an empty list. Vendor signatures belong to the
  // after side, one for each form that has a signature.
  return {
    before: {
      ...shared,
      cards: cardsOf(before, ({ item }) => ({ result: passedOrFailed(item.CanService) })),
      notes: notesOf(forms.map(({ BeforeServiceDetail }) => BeforeServiceDetail)),
      notices: record.BeforeServiceNotices && listOf(record.BeforeServiceNotices),
      customerSignUrl: record.BeforeServiceSignImageUrl,
      vendorSignUrls: [],
    },
    after: {
      ...shared,
      cards: cardsOf(after, describeAccepted),
      notes: notesOf(forms.map(({ AfterServiceDetail }) => AfterServiceDetail)),
      notices: null,
      customerSignUrl: record.AfterServiceSignImageUrl,
      vendorSignUrls: forms.flatMap(({ VendorSignImageUrl }) => VendorSignImageUrl || []),
    },
  }
}
