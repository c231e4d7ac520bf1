/** Fitting text to a poster. Lengths count whole characters, so that none is ever cut in two. */

const NARROW_SHARE = 0.6
const LAST_NARROW_CODE = 127

export function cutText(text: string, length: number): string {
  const characters = Array.from(text)
  return characters.length > length ? `${characters.slice(0, length).join('')}...` : text
}

/** Always at least one line, and a new one at each line break of the text. */
function wrap(text: string, limit: number, widthOf: (character: string) => number): string[] {
  return text.split(/\r?\n/).flatMap((paragraph) => {
    const lines = ['']
    let used = 0
    for (const character of paragraph) {
      const width = widthOf(character)
      if (used > 0 && used + width > limit) {
        lines.push('')
        used = 0
      }
      lines[lines.length - 1] += character
      used += width
    }
    return lines
  })
}

export function wrapText(text: string, length: number): string[] {
  return wrap(text, length, () => 1)
}

/** By an estimate: a Chinese character is as wide as it is high, and a Latin one narrower. */
export function estimateWidth(text: string, size: number): number {
  const shares = Array.from(text, (character) => (character.charCodeAt(0) > LAST_NARROW_CODE ? 1 : NARROW_SHARE))
  return shares.reduce((width, share) => width + share * size, 0)
}

export function wrapTextByWidth(text: string, width: number, size: number): string[] {
  return wrap(text, width, (character) => estimateWidth(character, size))
}
