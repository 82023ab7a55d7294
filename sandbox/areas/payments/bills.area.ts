/*
 * Serves a device its household fee bills, takes card payments for them and lets the bank's notice
 * of a payment be played. All of it works on the one list from `billsIn`. Nothing here stores a
 * status or a balance: `settle` adds a receipt to the bill, and lists, amounts and badge are
 * worked out from the receipts on the next call. The routes narrow the list to the device's
 * households or communities, while the card page and the action look a bill up by id.
 */
import type { Area, Sample } from '../../area.ts'
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { site } from '../../site.ts'
import { badgeCountersIn } from '../../world/badges.ts'
import { communitiesOf } from '../../world/devices.ts'
import type { World } from '../../world/world.ts'
import { accountOf, bankHost, ownBill, standardHost, summaryOf } from './billHosts.ts'
import { billsIn, dayText, owedOf, paidOf, placeOf, settle, wayNames, type Bill, type Way } from './bills.ts'

/**
 * Keeps the bills of all households that the device belongs to, across communities; `listRoute`
 * narrows them to one community afterwards.
 */
const billsOfDevice = ({ world, device }: Request) =>
  billsIn(world).filter(({ household }) => device.households.includes(household))

/**
 * The sign of what is owed decides. Bill 1003 has 1000 paid of 3000, so 2000 is owed and it is
 * partly paid; bill 1005 has 3200 paid of 3000, so -200 is owed and it is overpaid.
 */
function statusOf(bill: Bill) {
  if (owedOf(bill) > 0) return paidOf(bill) ? '部分繳費' : '未繳費'
  // Only zero or less gets here, so a truthy value is a negative one.
  return owedOf(bill) ? '溢繳' : '已繳費'
}

/**
 * The key under which `seed` registers the badge counter.
 */
const billToolId = 2

/** A bill is current until a month after its deadline. */
const isCurrent = (bill: Bill) => bill.due > -30
/**
 * Household 1203 starts with a count of 2: bills 1001 and 1003. Bill 1002 is marked as paid, and
 * 1004 to 1006 are no longer current.
 */
const countsInBadge = (bill: Bill) => isCurrent(bill) && owedOf(bill) > 0 && !bill.isMarked

/**
 * Both lists come from this one function and differ only in `listsCurrent`, so a bill is in
 * exactly one of them. Age alone decides: bill 1006 is still unpaid 105 days after its deadline
 * and is listed as expired. `field` is the key of the list in the answer.
 */
const listRoute = (path: string, field: string, listsCurrent: boolean): Route => ({
  method: 'GET',
  path,
  scheme: 'CommunityUser',
  query: { ComId: 'text' },
  answer: (request) => ({
    [field]: billsOfDevice(request)
      .filter((bill) => placeOf(request.world, bill).community.id === request.text('ComId'))
      .filter((bill) => isCurrent(bill) === listsCurrent)
      .map((bill) => ({
        ...summaryOf(request.world, bill),
        Origin: bill.host === 'bank' ? 'KGI' : 'Standard',
        BillDueDate: dayText(bill.due),
        BillSettlementStatus: statusOf(bill),
      })),
  }),
})

/**
 * Ids are compared as text, so one that isn't a number just finds nothing and is refused like an
 * unknown one.
 */
function findBill(world: World, id: string) {
  const bill = billsIn(world).find((bill) => String(bill.id) === id)
  if (!bill) throw new Refusal(404000, '找不到這張帳單')
  return bill
}

const cardPage = site(`${import.meta.dirname}/card-page.html`, '信用卡繳費', [
  {
    method: 'POST',
    path: '/Bill',
    body: { Id: 'text' },
    // The fee for paying by card comes on top of what is owed: bill 1002 shows 900 + 18 = 918. An
    // overpaid bill counts as owing 0, not a negative amount. `Amount` stands after the spread so
    // that it wins over a field of that name in the summary.
    answer({ world, text }) {
      const bill = findBill(world, text('Id'))
      return { ...summaryOf(world, bill), Amount: Math.max(owedOf(bill), 0) + (bill.ways.card ?? 0) }
    },
  },
  {
    method: 'POST',
    path: '/Pay',
    body: { Id: 'text' },
    // `settle` records the fee apart from the amount, so bill 1002 gets a receipt of 900 and owes
    // exactly 0 afterwards. Paying it again is refused with 400017.
    answer: (request) => settle(request, findBill(request.world, request.text('Id')), 'card'),
  },
])

/**
 * Makes one sample for each entry, with the number as a part of the path: 2 for bill 1001 gives
 * `/billMode/2?billId=1001`.
 */
const modeSamples = (page: string, billId: number, prepare: string, modes: Record<string, number>) =>
  Object.entries(modes).map(([title, mode]): Sample => ({
    title,
    address: `/${page}/${mode}?billId=${billId}`,
    as: 'yijun',
    prepare,
  }))

export default {
  title: '管理費',
  seed(world) {
    const countUnpaid = (households: number[]) =>
      billsIn(world).filter((bill) => households.includes(bill.household) && countsInBadge(bill)).length
    // The function itself is registered, not a number, so each call counts the bills as they are
    // at that moment.
    badgeCountersIn(world).set(billToolId, countUnpaid)
  },
  hosts: { bills: standardHost, 'bank-bills': bankHost, 'card-page': cardPage },
  routes: {
    core: [
      {
        method: 'GET',
        path: '/v3.22/Bill/Community',
        scheme: 'CommunityUser',
        // Starts from the bills, so a community without any is left out, but one where only other
        // households have bills is included. The set compares objects, so it relies on `placeOf`
        // giving the same community object for each of its bills.
        answer({ world, device }) {
          const own = communitiesOf(world, device)
          const communities = new Set(billsIn(world).map((bill) => placeOf(world, bill).community))
          return [...communities]
            .filter(({ id }) => own.includes(id))
            .map(({ id, name }) => ({ ComId: id, Community: name }))
        },
      },
      listRoute('/v3.51/Bill/Processing', 'ProcessingBillList', true),
      listRoute('/v3.51/Bill/Expired', 'ExpiredBillList', false),
      {
        method: 'GET',
        path: '/v3.22/Bill/Encryption/{billId}',
        scheme: 'CommunityUser',
        query: { Origin: 'number' },
        answer(request) {
          const bill = ownBill(request, request.number('Origin') === 2 ? 'bank' : 'standard')
          // Account and amount are joined by a colon and then written as base64. The amount
          // includes the fee for the bank's app: bill 1001 gives 3000 + 10 = 3010.
          const transfer = `${accountOf(bill)}:${owedOf(bill) + (bill.ways.bankApp ?? 0)}`
          return { Cyphertext: Buffer.from(transfer).toString('base64') }
        },
      },
    ],
  },
  actions: {
    settleBill: {
      title: '銀行通知管理費入帳',
      inputs: {
        bill: {
          label: '帳單',
          options: (world) => billsIn(world).map(({ id, title }) => ({ value: String(id), label: `${id} ${title}` })),
        },
        way: {
          label: '繳費方式',
          initial: 'atm',
          options: () => Object.entries(wayNames).map(([value, label]) => ({ value, label })),
        },
      },
      // Any way can be chosen, even one that the bill doesn't offer; its fee is then undefined and
      // the receipt takes 0. If nothing is owed, `settle` throws and the message isn't returned.
      run(request) {
        const bill = findBill(request.world, request.text('bill'))
        settle(request, bill, request.text('way') as Way)
        return `${bill.title}已經入帳。`
      },
    },
  },
  samples: [
    { title: '管理費', address: '/billList/', as: 'yijun' },
    { title: '管理費，前期', address: '/billList/?tab=2', as: 'yijun' },
    { title: '管理費，沒有帳單', address: '/billList/?comId=21090302', as: 'yijun' },
    { title: '管理費，各種特殊帳單', address: '/billList/', as: 'wenhua' },
    { title: '帳單，未繳', address: '/billDetail/1001', as: 'yijun' },
    { title: '帳單，逾期且部分繳費', address: '/billDetail/1003', as: 'yijun' },
    { title: '帳單，溢繳', address: '/billDetail/1005', as: 'yijun' },
    { title: '銀行代收帳單，已標註', address: '/billKGIDetail/2002', as: 'yijun' },
    { title: '銀行代收帳單，已繳', address: '/billKGIDetail/2003', as: 'yijun' },
    ...modeSamples('billMode', 1001, 'handOverStandardBill', { ATM繳費: 2, '全盈+PAY轉帳': 6 }),
    ...modeSamples('billKGIMode', 2001, 'handOverBankBill', { 超商繳費: 2, 銀行App轉帳: 6 }),
  ],
} satisfies Area
