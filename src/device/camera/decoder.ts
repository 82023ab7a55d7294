import { BarcodeDetector, prepareZXingModule, purgeZXingModule, type BarcodeFormat } from 'barcode-detector/ponyfill'
import wasmAddress from 'zxing-wasm/reader/zxing_reader.wasm?url'

// By default the library fetches its WebAssembly file from a CDN.
const overrides = { locateFile: () => wasmAddress }

/** By default CODE39 is read in full ASCII mode, where "/Y" means "9". The format "code_39_standard" reads it as it is. */
export async function loadDecoder(formats?: BarcodeFormat[]) {
  try {
    await prepareZXingModule({ overrides, fireImmediately: true })
  } catch (error) {
    purgeZXingModule() // or the failed download would be cached
    throw error
  }
  return new BarcodeDetector({ formats })
}
