import { BarcodeDetector, prepareZXingModule } from 'barcode-detector/ponyfill'
import decoderAddress from 'zxing-wasm/reader/zxing_reader.wasm?url'

/** Left alone, the library would fetch its decoder from another host, and never ask again for one that was lost. */
const prepare = () => prepareZXingModule({ overrides: { locateFile: () => decoderAddress } })
prepare()

const detector = new BarcodeDetector()

/** The text of the first code in a camera frame or a picture. */
export async function readCode(image: HTMLVideoElement | Blob): Promise<string | undefined> {
  const [code] = await detector.detect(image).catch((error: unknown) => {
    prepare()
    throw error
  })
  return code?.rawValue
}
