import { parseAddress } from '@/device/openAddress'

/** The serial in a charger's QR code: a link such as `https://…?page=EVCharging&param=connectorSn:A1;other:2`. */
export function connectorSnOf(text: string) {
  const query = text.includes('http') ? parseAddress(text)?.searchParams : undefined
  if (query?.get('page') !== 'EVCharging') return undefined
  const items = (query.get('param') ?? '').split(';').filter((item) => item.includes(':'))
  return items.map((item) => item.split(':')).findLast(([key]) => key === 'connectorSn')?.[1]
}
