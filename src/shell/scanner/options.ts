import type { ScannedCode } from '@/device/camera/scanner'

export interface ScannerOptions {
  /** The line under the viewfinder. */
  hint?: string
  /** The camera skips codes whose text fails this test. Typed codes are not tested. */
  accepts?: (text: string) => boolean
  /** Texts and the input filter for manual entry. `clean` also limits the length. */
  entry?: { label?: string; placeholder?: string; scanButton?: string; clean?: (text: string) => string }
  /**
   * Gets each code; a typed one has the format "typed". The scanner pauses until the returned promise settles, so await
   * alerts and requests in it.
   */
  onRead: (code: ScannedCode) => unknown
}
