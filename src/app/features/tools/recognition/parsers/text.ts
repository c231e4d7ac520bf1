/** Searching recognised text, where spaces come and go at random. */

export const withoutWhitespace = (text: string) => text.replace(/\s/g, '')

export const containsAny = (text: string, words: readonly string[]) => words.some((word) => text.includes(word))

/** The pattern's first group, or empty text. */
export const captured = (text: string, pattern: RegExp) => pattern.exec(text)?.[1] ?? ''

/** The first non-empty text that `read` makes of an item, or empty text. */
export function firstFound<Item>(items: readonly Item[], read: (item: Item, index: number) => string | undefined) {
  for (const [index, item] of items.entries()) {
    const found = read(item, index)
    if (found) return found
  }
  return ''
}
