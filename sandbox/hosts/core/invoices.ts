import type { Fields, Request, Route } from '../../endpoint.ts'

/** The ways of receiving e-invoices, each with its number and fields. */
const ways = {
  Personal: { type: 1, fields: { Email: 'text' } },
  Company: { type: 2, fields: { Email: 'text', TaxIDNumber: 'text' } },
  Donate: { type: 3, fields: { NPOBAN: 'text' } },
  Carrier: { type: 4, fields: { Code: 'text' } },
} satisfies Record<string, { type: number; fields: Fields }>

type Way = keyof typeof ways

const save = (way: Way) => (request: Request) => {
  const { invoices } = request.member.account
  invoices[way] = request.values(...Object.keys(ways[way].fields))
  if (request.value('IsDefault')) invoices.DefaultInvoiceType = ways[way].type
  return { Status: 1 }
}

const remove =
  (way: Way) =>
  ({ member }: Request) => {
    const { invoices } = member.account
    invoices[way] = null
    if (invoices.DefaultInvoiceType === ways[way].type) invoices.DefaultInvoiceType = null
  }

const scheme = 'CommunityUserToken'

const routesOf = (way: Way): Route[] => {
  const path = `/Invoice/${way}`
  const body = { ...ways[way].fields, IsDefault: 'flag' } as const
  return [
    { method: 'POST', path, scheme, body, answer: save(way) },
    { method: 'PUT', path, scheme, body, answer: save(way) },
    { method: 'DELETE', path, scheme, answer: remove(way) },
  ]
}

export const invoices: Route[] = [
  { method: 'GET', path: '/Invoice/List', scheme, answer: ({ member }) => member.account.invoices },
  ...(['Personal', 'Company', 'Donate', 'Carrier'] as const).flatMap(routesOf),
]
