/*
 * Serves single bills through two hosts, standard and bank, which read the same stored bills but
 * differ in field names, ids and error codes. Bills are fetched through ownBill, which refuses
 * unknown, foreign and withdrawn ones; then a bill is shown, marked as paid or exchanged for the
 * address of its card page. Shared fields come from summaryOf and commonFields, and each host adds
 * its own. Marking changes the stored bill and notifies, but records no payment.
 */
import { Refusal, type Host, type Request } from '../../endpoint.ts'
import { dateText, type World } from '../../world/world.ts'
import { barcodesOf, billedOf, billsIn, dayText, notify, owedOf, paidOf, placeOf, wayNames } from './bills.ts'
import type { Bill, Way } from './bills.ts'

/**
 * The same way has another number on each host: atm is 2 on standard and 1 on bank. The Record
 * types make a new Way a type error until both tables have it.
 */
const wayIds: Record<Bill['host'], Record<Way, number>> = {
  standard: { cash: 1, atm: 2, store: 3, card: 4, counter: 5, wallet: 6, bankApp: 7 },
  bank: { atm: 1, store: 2, card: 3, counter: 4, wallet: 5, bankApp: 6, cash: 9 },
}

/**
 * Checks in a fixed order: the bill exists on this host, the device belongs to its household, the
 * bill is not withdrawn. The standard host answers the first two with the same code, 400002, while
 * the bank host tells them apart as 404002 and 403000.
 */
export function ownBill({ world, device, text }: Request, host: Bill['host']) {
  // The id is read as text, so the bill's own id is turned into text to compare.
  const bill = billsIn(world).find((bill) => bill.host === host && String(bill.id) === text('billId'))
  const isStandard = host === 'standard'
  if (!bill) throw new Refusal(isStandard ? 400002 : 404002, '找不到這張帳單')
  if (!device.households.includes(bill.household)) throw new Refusal(isStandard ? 400002 : 403000, '這不是您戶別的帳單')
  if (bill.refusesLoad) throw new Refusal(bill.refusesLoad, '這張帳單已作廢\n如有問題請洽管理室')
  return bill
}

/** The fields that a bill has in the lists and on its own host. */
export function summaryOf(world: World, bill: Bill) {
  // An open amount turns negative in BillDiffAmount: 700 owed gives -700.
  const { household, community } = placeOf(world, bill)
  return {
    BillId: bill.id,
    BillBulkName: bill.title,
    BillCommitteeName: `${community.name}管委會`,
    TabletNote: household.note,
    BillDiffAmount: -owedOf(bill),
    MarkPaid: bill.isMarked ?? false,
  }
}

/**
 * A fixed account wins. Otherwise bill 12 of household 7 on the standard host gives 987651200007;
 * the padding gives a short household number five digits, so that it does not run into the bill
 * id.
 */
export const accountOf = (bill: Bill) =>
  bill.fixedAccount ??
  `${bill.host === 'standard' ? '98765' : '81230'}${bill.id}${String(bill.household).padStart(5, '0')}`

/** The bank-collection host prints the full amount in the barcodes, also for a bill that is partly paid. */
function commonFields(world: World, bill: Bill) {
  // On the standard host an overpaid bill counts as 0, not as a negative amount. The store fee
  // goes on top: 700 owed and a fee of 15 make 715.
  const amount = (bill.host === 'standard' ? Math.max(owedOf(bill), 0) : billedOf(bill)) + (bill.ways.store ?? 0)
  const [BillBarcode1, second, BillBarcode3] = barcodesOf(bill.due, accountOf(bill), amount)
  return {
    ...summaryOf(world, bill),
    BillShouldAmount: billedOf(bill),
    BillActualAmount: paidOf(bill),
    ShowMarkPaid: !bill.forbidsMarking,
    BillTerms: Object.entries(bill.items).map(([Name, Amount]) => ({ Name, Amount })),
    BillBulkCommunicationBar: bill.notice ?? '',
    BillCommunicationBar: bill.ownNotice,
    BillVirtualAccount: accountOf(bill),
    BillBarcode1,
    BillBarcode2: bill.lacksSecondBarcode ? '' : second,
    BillBarcode3,
  }
}

const endOfDay = (days: number) => `${dayText(days)} 23:59:59`
/**
 * With ?? a markable of 0 still counts. Without one, a bill due on day 10 can be marked until day
 * 40.
 */
const markableUntil = (bill: Bill) => endOfDay(bill.markable ?? bill.due + 30)
const waysOf = (bill: Bill) => Object.entries(bill.ways) as [Way, number][]

const receiptFields = (bill: Bill, { amount, fee, at }: Bill['receipts'][number], position: number) => ({
  Sn: `R${bill.id}${bill.household}${position + 1}`,
  PayDate: dateText(at).replaceAll('-', '/'),
  Amount: amount,
  HandlingFee: fee,
})

function mark(request: Request, host: Bill['host'], isMarked: boolean) {
  // Throws before the change, so a refused bill is neither marked nor announced.
  const bill = ownBill(request, host)
  bill.isMarked = isMarked
  const message = isMarked ? `家人已將${bill.title}標註為已繳費。` : `家人已取消${bill.title}的繳費標註。`
  notify(request, bill, message, request.device.code)
}

function cardPageOf(request: Request, host: Bill['host']) {
  const bill = ownBill(request, host)
  // Zero or less covers overpaid bills as well.
  if (owedOf(bill) <= 0) throw new Refusal(400017, '這張帳單已經繳清')
  if (bill.refusesCard) throw new Refusal(bill.refusesCard, '這張帳單暫停信用卡繳費\n請改用其他繳費方式')
  return `http://${request.header('host')}/hosts/card-page/?bill=${bill.id}`
}

const path = '/Resident/Bill/{billId}'

export const standardHost: Host = {
  base: '/Api',
  patch: ['POST', 'PUT', 'DELETE'],
  routes: [
    {
      method: 'GET',
      path,
      scheme: 'Resident',
      answer(request) {
        const bill = ownBill(request, 'standard')
        const modeOf = (fee: number) => (fee ? 'Attach' : 'Include')
        return {
          ...commonFields(request.world, bill),
          DueDate: endOfDay(bill.due),
          BarcodeDate: markableUntil(bill),
          Receipts: bill.receipts.map((receipt, position) => ({
            ...receiptFields(bill, receipt, position),
            Way: wayNames[receipt.way],
            ConfigHandlingFeeModeId: modeOf(receipt.fee),
          })),
          ConfigPayWays: waysOf(bill).map(([way, fee]) => ({
            Id: wayIds.standard[way],
            ShowName: wayNames[way],
            HandlingFee: fee || 10, // the community bears a fee that is not attached
            ConfigHandlingFeeModeEnumName: modeOf(fee),
          })),
        }
      },
    },
    {
      method: 'PATCH',
      path,
      scheme: 'Resident',
      query: { markPaid: 'text' },
      // Any text other than true removes the mark.
      answer: (request) => mark(request, 'standard', request.text('markPaid') === 'true'),
    },
    {
      method: 'GET',
      path: `${path}/Payment`,
      scheme: 'Resident',
      answer: (request) => cardPageOf(request, 'standard'),
    },
  ],
}

const bankRoute = { scheme: 'ResidentAuthorization', bare: true } as const
const bulkIdOf = (billId: number) => billId + 70_000

export const bankHost: Host = {
  base: '/api',
  patch: ['POST', 'PUT', 'DELETE'],
  // The message is split at its line breaks, so the text for a withdrawn bill becomes two entries.
  refusal: ({ code, message }) => ({ ErrorCode: code, Messages: message.split('\n') }),
  routes: [
    {
      ...bankRoute,
      method: 'GET',
      path,
      answer(request) {
        const bill = ownBill(request, 'bank')
        const modeOf = (fee: number) => (fee ? 'Extra' : 'Include')
        return {
          ...commonFields(request.world, bill),
          BillBulkId: bulkIdOf(bill.id),
          BillDueDate: endOfDay(bill.due),
          BillBarcodeDate: markableUntil(bill),
          IsDynamicAccount: !bill.fixedAccount,
          Receipts: bill.receipts.map((receipt, position) => ({
            ...receiptFields(bill, receipt, position),
            ReceiptWayName: wayNames[receipt.way],
            HandlingFeeMode: modeOf(receipt.fee),
          })),
          ConfigPayWays: waysOf(bill).map(([way, fee]) => ({
            Id: wayIds.bank[way],
            ConfigPayWayName: wayNames[way],
            HandlingFee: fee || 10,
            HandlingFeeMode: modeOf(fee),
          })),
        }
      },
    },
    {
      ...bankRoute,
      method: 'POST',
      path: `${path}/MarkPaid`,
      body: { MarkPaid: 'flag' },
      answer: (request) => mark(request, 'bank', request.value('MarkPaid') === true),
    },
    {
      ...bankRoute,
      method: 'GET',
      path: '/Payment/BillBulk/{bulkId}/Bill/{billId}/Url',
      answer(request) {
        // Bill 12 needs bulk id 70012. A mismatch is refused with 404001 before the bill is looked
        // up.
        if (request.number('bulkId') !== bulkIdOf(request.number('billId'))) throw new Refusal(404001, '找不到這一期')
        return { Url: cardPageOf(request, 'bank') }
      },
    },
  ],
}
