/** Printers take Chinese text in GBK. A browser can only decode it, so the encoder is the decoder turned round. */

const FIRST_LEAD = 0x81
const LAST_LEAD = 0xfe
const FIRST_TRAIL = 0x40
const LAST_TRAIL = 0xfe
const DELETE = 0x7f
const QUESTION_MARK = 0x3f

let codes: Map<string, number[]> | undefined

function twoByteCodes(): Map<string, number[]> {
  const decoder = new TextDecoder('gb18030')
  const found = new Map<string, number[]>()
  for (let lead = FIRST_LEAD; lead <= LAST_LEAD; lead++) {
    for (let trail = FIRST_TRAIL; trail <= LAST_TRAIL; trail++)
      if (trail !== DELETE) found.set(decoder.decode(Uint8Array.of(lead, trail)), [lead, trail])
  }
  // The ideographic space decodes from two pairs, and printers know only the first.
  return found.set('\u3000', [0xa1, 0xa1])
}

/** A character that GBK lacks becomes "?". */
function encodeGbk(value: unknown): number[] {
  return Array.from(String(value)).flatMap((character) => {
    const code = character.charCodeAt(0)
    return code <= DELETE ? code : ((codes ??= twoByteCodes()).get(character) ?? QUESTION_MARK)
  })
}

export function toGbk(text: string | null | undefined): number[] {
  return text ? encodeGbk(text) : []
}
