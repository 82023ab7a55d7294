import { parseAddress } from '@/device/openAddress'

/** `oldApp` is the code of an outdated app version; `deviceCode` is another phone's barcode instead of its QR code. */
export type ScanResult =
  { kind: 'charger'; connectorSn: string } | { kind: 'link' | 'openCode' | 'oldApp' | 'deviceCode' | 'unknown' }

const lengths = { openCode: 172, oldApp: 42, deviceCode: 16 }

/** The connector of a link such as `…?page=EVCharging&param=connectorSn:A1;other:2`. */
function connectorOf(text: string) {
  const query = parseAddress(text)?.searchParams
  if (query?.get('page') !== 'EVCharging') return undefined
  const items = (query.get('param') ?? '').split(';').filter((item) => item.includes(':'))
  return items.map((item) => item.split(':')).findLast(([key]) => key === 'connectorSn')?.[1]
}

export function classifyScan(text: string): ScanResult {
  const isLink = text.includes('http')
  const connectorSn = isLink && connectorOf(text)
  if (connectorSn) return { kind: 'charger', connectorSn }
  if (text.length === lengths.openCode) return { kind: 'openCode' }
  if (isLink) return { kind: 'link' }
  if (text.length === lengths.oldApp) return { kind: 'oldApp' }
  return { kind: text.length === lengths.deviceCode ? 'deviceCode' : 'unknown' }
}
