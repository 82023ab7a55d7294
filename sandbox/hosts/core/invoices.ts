/*
 * Keeps a member's e-invoice settings, at most one for each way of receiving them, and the number
 * of the default way. The table `ways` drives the rest: routesOf builds three routes per way from
 * it, and save takes from it which fields to store. Both save and remove work on
 * member.account.invoices, which the list route returns as it is.
 */
import { Refusal, type Fields, type Request, type Route } from '../../endpoint.ts'

/** The ways of receiving e-invoices, each with its number and fields. */
const ways = {
  Personal: { type: 1, fields: { Email: 'text' } },
  Company: { type: 2, fields: { Email: 'text', TaxIDNumber: 'text' } },
  Donate: { type: 3, fields: { NPOBAN: 'text' } },
  Carrier: { type: 4, fields: { Code: 'text' } },
} satisfies Record<string, { type: number; fields: Fields }>

type Way = keyof typeof ways

/** Values with which the national platform doesn't confirm a setting. */
export const invoiceSamples = { unknownBarcode: '/INVALID', uncheckedBarcode: '/NOCHECK', failingDonation: '5218' }

/**
 * POST creates and PUT replaces, so each refuses the state that belongs to the other. All refusals
 * come before the first change, which leaves the old setting intact on failure.
 */
const save = (way: Way, method: 'POST' | 'PUT') => (request: Request) => {
  const { invoices } = request.member.account
  if (method === 'POST' && invoices[way]) throw new Refusal(400000, '此發票設定已存在')
  if (method === 'PUT' && !invoices[way]) throw new Refusal(404000, '找不到此發票設定')
  // Ways other than Carrier get an empty barcode, which equals neither sample, so they pass the
  // barcode check and end with status 1.
  const barcode = way === 'Carrier' ? request.text('Code') : ''
  if (barcode === invoiceSamples.unknownBarcode) throw new Refusal(400007, '無效的手機條碼')
  if (way === 'Donate' && request.text('NPOBAN') === invoiceSamples.failingDonation)
    throw new Refusal(500004, '財政部系統異常')
  invoices[way] = request.values(...Object.keys(ways[way].fields))
  // A flag that isn't set leaves the default as it was; it doesn't clear it.
  if (request.value('IsDefault')) invoices.DefaultInvoiceType = ways[way].type
  return { Status: barcode === invoiceSamples.uncheckedBarcode ? 2 : 1 }
}

const remove =
  (way: Way) =>
  ({ member }: Request) => {
    const { invoices } = member.account
    invoices[way] = null
    // Deleting Donate, number 3, clears a default of 3 but leaves a default of 1 alone. Without
    // this step the default could point to a setting that is gone.
    if (invoices.DefaultInvoiceType === ways[way].type) invoices.DefaultInvoiceType = null
  }

const scheme = 'CommunityUserToken'

const routesOf = (way: Way): Route[] => {
  const path = `/Invoice/${way}`
  const body = { ...ways[way].fields, IsDefault: 'flag' } as const
  return [
    { method: 'POST', path, scheme, body, answer: save(way, 'POST') },
    { method: 'PUT', path, scheme, body, answer: save(way, 'PUT') },
    { method: 'DELETE', path, scheme, answer: remove(way) },
  ]
}

export const invoices: Route[] = [
  { method: 'GET', path: '/Invoice/List', scheme, answer: ({ member }) => member.account.invoices },
  ...(['Personal', 'Company', 'Donate', 'Carrier'] as const).flatMap(routesOf),
]
