import { BarcodeDetector, prepareZXingModule, purgeZXingModule, type BarcodeFormat } from 'barcode-detector/ponyfill'
import wasmAddress from 'zxing-wasm/reader/zxing_reader.wasm?url'

// By default the library fetches its WebAssembly file from a CDN.
const overrides = { locateFile: () => wasmAddress }

// Listed to leave out CODE39's full ASCII mode, which reads the e-invoice barcode "/YJ5.178" as "9J5.178".
const formats: BarcodeFormat[] = [
  'matrix_codes',
  'code_39_standard',
  'code_93',
  'code_128',
  'codabar',
  'databar',
  'ean_upc',
  'itf',
]

export async function loadDecoder() {
  try {
    await prepareZXingModule({ overrides, fireImmediately: true })
  } catch (error) {
    purgeZXingModule() // or the failed download would be cached
    throw error
  }
  return new BarcodeDetector({ formats })
}
