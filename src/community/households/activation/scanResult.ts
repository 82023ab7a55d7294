import { connectorSnOf } from '@/navigation/links/chargerCode'

/** `oldApp` is the code of an outdated app version; `deviceCode` is another phone's barcode instead of its QR code. */
export type ScanResult =
  { kind: 'charger'; connectorSn: string } | { kind: 'link' | 'openCode' | 'oldApp' | 'deviceCode' | 'unknown' }

const lengths = { openCode: 172, oldApp: 42, deviceCode: 16 }

export function classifyScan(text: string): ScanResult {
  const isLink = text.includes('http')
  const connectorSn = connectorSnOf(text)
  if (connectorSn) return { kind: 'charger', connectorSn }
  if (text.length === lengths.openCode && !/^https?:/i.test(text)) return { kind: 'openCode' }
  if (isLink) return { kind: 'link' }
  if (text.length === lengths.oldApp) return { kind: 'oldApp' }
  return { kind: text.length === lengths.deviceCode ? 'deviceCode' : 'unknown' }
}
