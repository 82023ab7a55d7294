import { BarcodeDetector, prepareZXingModule, purgeZXingModule } from 'barcode-detector/ponyfill'
import wasmAddress from 'zxing-wasm/reader/zxing_reader.wasm?url'

// By default the library fetches its WebAssembly file from a CDN.
const overrides = { locateFile: () => wasmAddress }

export async function loadDecoder() {
  try {
    await prepareZXingModule({ overrides, fireImmediately: true })
  } catch (error) {
    purgeZXingModule() // or the failed download would be cached
    throw error
  }
  return new BarcodeDetector()
}
